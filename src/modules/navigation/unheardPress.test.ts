/*
 * Checks when createPressUntilHeard presses a second time, with an event emitter in place of the
 * page and a recovery that simply retries. Each row sets which address a press asks for and
 * whether it arrives.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import type { LostPageRecovery } from '../pageSafety/lostPage.ts';
import { createPressUntilHeard } from './unheardPress.ts';

test.each([
  { what: 'never arrives', asksFor: null, arrives: false, presses: 2 },
  { what: 'leads to a slow page', asksFor: '/dorf2.php', arrives: false, presses: 1 },
  { what: 'meets only a background request', asksFor: '/api/v1/time', arrives: false, presses: 2 },
  { what: 'needs no new page', asksFor: null, arrives: true, presses: 1 },
])('a press that $what is made $presses time(s)', async ({ asksFor, arrives, presses }) => {
  const page = new EventEmitter() as unknown as GamePage & EventEmitter;
  let recoveries = 0;
  // Runs the retry once without looking at succeeded, so a second press can come only from here.
  const recoverLostPage: LostPageRecovery['recoverLostPage'] = async (_page, { retry }) => {
    recoveries += 1;
    return { recovered: true, outcome: 'recovered', reloads: 1, result: await retry() };
  };
  const pressUntilHeard = createPressUntilHeard({ detectSessionLoss: async () => null, lostPage: { recoverLostPage } });
  const press = vi.fn(async () => {
    // The request is emitted during the press, while the listener is attached. The background
    // address holds no .php and so does not count as heard.
    if (asksFor) page.emit('request', { url: () => `https://ts1.test${asksFor}` });
    return arrives;
  });
  await pressUntilHeard(page, '.php', press, (hasArrived) => !hasArrived);
  // Each press after the first needs one recovery: 2 presses go with 1 recovery, and 1 press with
  // none.
  expect([press.mock.calls.length, recoveries]).toEqual([presses, presses - 1]);
  expect(page.listenerCount('request')).toBe(0);
});
