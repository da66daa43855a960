import type { GamePage } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { readRefusalsInPage } from './startAnswer.page.ts';

const ANSWER_POLL = { timeoutMs: 2_000, pauseMs: [80, 150] } as const;

/** Before a start. Answers what tells afterwards whether the game turned it away; in doubt it didn't. */
export async function watchStartAnswer(page: GamePage): Promise<() => Promise<boolean>> {
  const read = () => page.evaluate(readRefusalsInPage).catch(() => []);
  const before = (await read()).length;
  return async () =>
    (await pollUntil(read, ({ length }) => length !== before, ANSWER_POLL)).slice(before).includes(true);
}
