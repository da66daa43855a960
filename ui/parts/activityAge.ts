import { translate } from '../i18n/translate.ts';

/** How long ago, in the largest unit that fits; null for a time that is none. */
export function describeActivityAge(at: string | null | undefined, nowMs: number): string | null {
  const seconds = Math.max(0, Math.floor((nowMs - Date.parse(at ?? '')) / 1000));
  if (Number.isNaN(seconds)) return null;
  if (seconds < 60) return translate('activity.age.justNow');
  if (seconds < 3_600) return translate('activity.age.minutes', { value: Math.floor(seconds / 60) });
  if (seconds < 86_400) return translate('activity.age.hours', { value: Math.floor(seconds / 3_600) });
  return translate('activity.age.days', { value: Math.floor(seconds / 86_400) });
}
