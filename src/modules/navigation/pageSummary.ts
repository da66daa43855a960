/**
 * What is told of an element in log lines and stored reasons passes here, so that no page text gets into them.
 */
const SUMMARY_CLASS_TOKEN = /^[\w-]{1,40}$/;
const SUMMARY_MAX_CLASS_TOKENS = 8;
const SUMMARY_TAG = /^[a-z][a-z\d-]{0,20}$/;

export function safeClassTokens(classes: readonly string[]): string[] {
  return classes.filter((token) => SUMMARY_CLASS_TOKEN.test(token)).slice(0, SUMMARY_MAX_CLASS_TOKENS);
}

export function safeTag(tag: string): string {
  return SUMMARY_TAG.test(tag) ? tag : 'other';
}

export function numericAttributeOrMarker(value: string | null): string | null {
  return value === null || /^\d{1,6}$/.test(value) ? value : 'non-numeric';
}
