import type { DevTools } from './directLine.ts';

const BEAT_MS = 15_000;
/** Longer than any page may take to load: until then nobody gets an answer either. */
const BEATS_WITHOUT_ANSWER = 6;

/**
 * Tells when the page has stopped answering: a script of it hangs, and whoever works on the page would wait for good.
 * Unlike a date, the beats stand still while the computer sleeps.
 */
export function listenForHang({ send }: DevTools, onHang: () => void): () => void {
  let unanswered = 0;
  const forgive = () => {
    unanswered = 0;
  };
  const beat = setInterval(() => {
    if (unanswered === BEATS_WITHOUT_ANSWER) onHang();
    unanswered += 1;
    send('Runtime.evaluate', { expression: '0' }).then(forgive, forgive);
  }, BEAT_MS).unref();
  return () => clearInterval(beat);
}
