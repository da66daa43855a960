/*
 * Runs whole scout sends against a page that answers as it should, with one thing changed in each
 * row. The helper returns the final code followed by the buttons pressed, so a row shows both why
 * a send ended and how far it got. That matters most at Confirm: a row that ends without it proves
 * that no scouts could have left. The page is a set of plain functions, with readings from the
 * shared fixture.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { VillageRecord } from '../../../config/village.ts';
import type { ScoutPageAdapter } from './scoutPageAdapter.ts';
import { confirm, EXPECTED, form, scout } from './scoutPages.fixture.ts';
import { executeScoutSend, type ScoutSendDeps } from './scoutSend.ts';

const VILLAGE: VillageRecord = {
  id: '11',
  name: 'Oakford',
  x: 0,
  y: 0,
  enabled: true,
  strategy: '',
  maxFieldLevel: null,
  isFarmEnabled: false,
  farmListCount: 0,
  isCapital: false,
};
/**
 * What the page shows once the send has gone through; together with a departure of 'left' it makes
 * the send count as done.
 */
const LEFT = { confirmFormGone: true, overviewPresent: true, sendFormPresent: false, confirmButtons: 0 };

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

/** Sends on pages that do as they should, but for the change; answers how it ended and which buttons went down. */
async function send(deps: Partial<ScoutSendDeps> = {}, pages: Partial<ScoutPageAdapter> = {}) {
  const pressed: string[] = [];
  const { code } = await executeScoutSend(EXPECTED, {
    checkStop: () => null,
    shouldYield: () => false,
    ensureSession: async () => true,
    resolveScoutUnit: () => EXPECTED,
    resolveSourceVillage: () => VILLAGE,
    activateVillage: async () => true,
    openSendTroops: async () => true,
    ...deps,
    adapter: {
      waitForSendForm: async () => true,
      readSendForm: async () => form(),
      enterCoordinates: async () => true,
      enterUnitCount: async () => true,
      selectRaid: async () => true,
      // push answers the new length, so this notes the button and reports success in one step.
      clickSend: async () => pressed.push('Send') > 0,
      waitForConfirmPage: async () => true,
      readConfirmPage: async () => confirm(),
      selectScoutMission: async () => true,
      async clickConfirmOnce(isStillRight) {
        // The check is asked right before the press. When it says no, the throw keeps Confirm out
        // of the list, and the send must still end with the reason for the stop.
        if (!isStillRight()) throw new Error('nothing was pressed');
        return pressed.push('Confirm') > 0;
      },
      readPostConfirm: async () => LEFT,
      readDeparture: async () => 'left',
      ...pages,
    },
  });
  return [code, ...pressed];
}

/** The stop comes as it is looked for the nth time. */
function stopAt(look: number): Partial<ScoutSendDeps> {
  let looks = 0;
  // stopAt(2) answers null at the first look and stops from the second on. The numbers used below
  // depend on how often a send looks, so a stop check added to or taken from it shifts them.
  return { checkStop: () => (++looks >= look ? 'scout-bot-stopped' : null) };
}

/**
 * Gives `first` to the first call and `then` to all later ones, which lets a page change between
 * two readings. A `first` of null or undefined would be skipped.
 */
const changing = <T>(first: T, then: T) => {
  const answers = [first];
  return async () => answers.shift() ?? then;
};

// A fault found before Send leaves just the code, and one found on the confirmation page leaves
// Send alone. Once Confirm is pressed, a form that stays or scouts still at home end as an unknown
// result, not as a yield, so the runtime does not send them again.
test.each<{ why: string; deps?: Partial<ScoutSendDeps>; pages?: Partial<ScoutPageAdapter>; end: unknown[] }>([
  { why: 'all is right', end: [null, 'Send', 'Confirm'] },
  {
    why: 'the village is not shown',
    deps: { activateVillage: async () => false },
    end: ['scout-village-switch-failed'],
  },
  { why: 'the tab is not proven', deps: { openSendTroops: async () => false }, end: ['scout-rally-point-failed'] },
  { why: 'a dodge waits', deps: { shouldYield: () => true }, end: ['scout-yielded'] },
  { why: 'the bot stops before Send', deps: stopAt(2), end: ['scout-bot-stopped'] },
  {
    why: 'too few scouts are at home',
    pages: { readSendForm: async () => form({ units: [scout({ available: '1' })] }) },
    end: ['scout-not-enough-scouts'],
  },
  {
    why: 'the form changed as it was filled',
    pages: { readSendForm: changing(form(), form({}, { x: '4' })) },
    end: ['scout-form-mismatch'],
  },
  {
    why: 'the mission is not chosen',
    pages: { selectScoutMission: async () => false },
    end: ['scout-mission-unconfirmed', 'Send'],
  },
  {
    why: 'the page changed with the mission',
    pages: { readConfirmPage: changing(confirm(), confirm({ 'troops[0][t1]': '5' })) },
    end: ['scout-confirm-mismatch', 'Send'],
  },
  { why: 'the bot stops with the pointer on Confirm', deps: stopAt(4), end: ['scout-bot-stopped', 'Send'] },
  {
    why: 'the form stays',
    pages: { readPostConfirm: async () => ({ ...LEFT, confirmFormGone: false }) },
    end: ['scout-confirm-result-unknown', 'Send', 'Confirm'],
  },
  {
    why: 'the scouts are still at home',
    pages: { readDeparture: async () => 'stayed' },
    end: ['scout-confirm-result-unknown', 'Send', 'Confirm'],
  },
])('when $why, a send ends with $end', async ({ deps, pages, end }) => {
  expect(await send(deps, pages)).toEqual(end);
});
