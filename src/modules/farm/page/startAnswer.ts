import type { GamePage } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { FARM_LIST_HEADER_START_SELECTOR, FARM_START_ALL_BUTTON_SELECTOR } from './selectors.ts';
import { readRefusalsInPage } from './startAnswer.page.ts';

const START_SELECTOR = `:is(${FARM_LIST_HEADER_START_SELECTOR}, ${FARM_START_ALL_BUTTON_SELECTOR})`;
const READY_START_SELECTOR = `${START_SELECTOR}:not(:disabled, .disabled, [aria-disabled="true"])`;

const ANSWER_POLL = { timeoutMs: 2_000, pauseMs: [80, 150] } as const;
/** All start buttons rest after a start, for 4 s at most. */
const REST_POLL = { timeoutMs: 5_000, pauseMs: [200, 400] } as const;

/**
 * Before a start. Answers what tells afterwards whether the game turned it away; in doubt it didn't. The request that was
 * turned away may have been another: after a start that the game took, the buttons come back.
 */
export async function watchStartAnswer(page: GamePage): Promise<() => Promise<boolean>> {
  const read = () => page.evaluate(readRefusalsInPage).catch(() => []);
  const before = (await read()).length;
  const canStart = async () => (await page.locator(READY_START_SELECTOR).count()) > 0;
  return async () => {
    const answers = await pollUntil(read, ({ length }) => length !== before, ANSWER_POLL);
    return answers.slice(before).includes(true) && !(await pollUntil(canStart, Boolean, REST_POLL).catch(() => false));
  };
}
