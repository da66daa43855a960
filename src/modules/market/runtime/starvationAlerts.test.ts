/*
 * Runs real market decisions over a series of looks at a hungry village and checks which alert, if
 * any, leaves after each. All looks of a case share one alerter, so its memory of what was told is
 * tested too.
 */
import { expect, test, vi } from 'vitest';
import { decideMarketCycle } from '../decide/decideMarketCycle.ts';
import type { MarketDecisionInput } from '../decide/decisionTypes.ts';
import { decisionInput, goods, HOUR, NOW, STARVING, village } from '../market.fixture.ts';
import { createStarvationAlerts } from './starvationAlerts.ts';

const NO_DONOR = 'немає донора';
const TOO_LATE = 'не встигає';
/**
 * The other village is the one possible donor, and this entry keeps it resting for an hour.
 */
const REST: Partial<MarketDecisionInput> = { journal: [{ donorId: '2', donorNextAllowedAt: NOW + HOUR }] };
const PACED: Partial<MarketDecisionInput> = { needState: new Map() };

type Look = { crop: number; changes?: Partial<MarketDecisionInput>; told: string | null };

// In the long case 100 is no news after 500, but 99 crosses into urgent and is told again. At 400
// the village has recovered enough to be forgotten, so 90 speaks once more.
test.each<{ looks: Look[]; why: string }>([
  { looks: [{ crop: 500, told: null }], why: 'it can be fed' },
  { looks: [{ crop: 99, told: TOO_LATE }], why: 'nothing has left' },
  { looks: [{ crop: 99, changes: PACED, told: null }], why: 'it is served in a moment' },
  {
    looks: [
      { crop: 500, changes: REST, told: NO_DONOR },
      { crop: 100, changes: REST, told: null },
      { crop: 99, changes: REST, told: NO_DONOR },
      { crop: 0, changes: REST, told: null },
      { crop: 0, told: null },
      { crop: 400, told: null },
      { crop: 90, told: TOO_LATE },
    ],
    why: 'only what has got worse or come back is news',
  },
])('the owner hears of a hunger, as $why: $looks', ({ looks }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const sendAlert = vi.fn<(text: string) => void>();
  const alertStarvation = createStarvationAlerts(sendAlert);
  for (const { crop, changes, told } of looks) {
    // Clears the calls but not the alerter's memory, so the check below sees this look alone.
    sendAlert.mockClear();
    const villages = [village('1', { ...STARVING, stock: goods({ crop }) }), village('2')];
    const input = decisionInput({ villages, ...changes });
    alertStarvation(decideMarketCycle(input), villages, input.journal, { nowMs: NOW, mode: 'live' });
    expect(sendAlert.mock.calls).toEqual(told ? [[expect.stringContaining(told)]] : []);
  }
});
