/** Why the guard became suspicious, and what its last look at the page found. */
export type PageCoverSignal = {
  code: string;
  context: string | null;
  probe: string | null;
  cover: string | null;
};

const CODE = /^[a-z][a-z0-9-]{0,47}$/;
const LONGEST_TEXT = 80;

/** Keeps what can be shown anywhere: no text of the page gets through. */
export function describeSuspicion(code: string, context?: string): PageCoverSignal {
  return { code: CODE.test(code) ? code : 'unknown', context: plainText(context), probe: null, cover: null };
}

export function plainText(text: string | null | undefined): string | null {
  const plain = (text ?? '').replace(/[^A-Za-z0-9 _.:=|/#(),-]/g, '').trim();
  return plain.slice(0, LONGEST_TEXT) || null;
}
