/*
 * Pins the English sentences that building codes and their facts turn into, for waiting reasons,
 * direct errors, plan notices and failed imports. The tables pair a code and its facts with the
 * expected text, so a changed dictionary entry or a changed order of precedence shows up here. The
 * clock is set before each test, because several sentences depend on whether a moment is past,
 * near or further off. Unknown codes are fed in on purpose: the fallback differs from one function
 * to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  getDirectBuildErrorText,
  getDirectBuildErrorTooltip,
  getDirectQueueFailureDescriptor,
  getDirectReadableErrorText,
} from './errors.ts';
import { getBuildProposalWorkNoticeLines } from './planNotices.ts';
import { getBuildReasonDescriptor, getDirectReasonText } from './reasons.ts';

/**
 * Noon on 26 December in local time, as the month counts from zero. Built from local parts, so
 * that the expected clock times hold in whichever time zone the tests run.
 */
const NOW = new Date(2026, 11, 26, 12, 0).getTime();
const inHours = (hours: number) => new Date(NOW + hours * 3_600_000).toISOString();
const UNCLEAR = 'direct-request-unclear-queue-entry';
const ENTRY = {
  queueEntryId: '7',
  buildingName: 'Holzfäller',
  targetLevel: 3,
  slotId: null,
  reason: 'build-queue-entry-ambiguous',
};

// Setting the system time without fake timers mocks the date alone; real timers go on running. The
// hook below has to undo it, or the fixed date would outlive the test.
beforeEach(() => void vi.setSystemTime(NOW));
afterEach(() => void vi.useRealTimers());

// The facts sit on the edges of each rule. Level 3.5 is not whole, so the sentence without a level
// is used. The iron shortfall is 30 − 10 = 20, wood 1300.4 is rounded up to 1 301, clay at 0 is
// left out, and wood comes first although the facts name iron first. An end 23 hours ahead shows
// the time alone, one 25 hours ahead also the date. A past readyAt is dropped, while a past
// arrivalAt is still told. Two barracks slots give one name.
test.each([
  ['nobody-knows', null, 'Reason: nobody-knows'],
  ['direct-request-slot-not-occupied', null, 'The slot is empty: there is nothing to upgrade.'],
  ['externally-cancelled', null, 'Cancelled in game'],
  [
    'building-identity-mismatch',
    { actualBuildingKey: null },
    'The building of this task is gone or was replaced: build it again in the game, or delete the task.',
  ],
  ['prerequisite-missing', { buildingKey: 'mainBuilding', requiredLevel: 3 }, 'Requires Main Building level 3.'],
  [
    'prerequisite-missing',
    { buildingKey: 'mainBuilding', requiredLevel: 3.5 },
    'The required building does not exist yet.',
  ],
  [
    'resource-insufficient',
    { shortfall: { iron: { required: 30, available: 10 }, wood: 1300.4, clay: 0 } },
    'Not enough resources. Short: Wood 1 301, Iron 20.',
  ],
  ['resource-insufficient', { etaState: 'eta', readyAt: inHours(23) }, 'Resources will be ready at 11:00.'],
  ['resource-insufficient', { etaState: 'eta', readyAt: inHours(25) }, 'Resources will be ready at 27.12 13:00.'],
  ['resource-insufficient', { etaState: 'eta', readyAt: inHours(-1) }, 'Not enough resources.'],
  ['resource-insufficient', { etaState: 'storage-too-small' }, 'The warehouse or granary is too small for this cost.'],
  ['market-delivery-in-transit', { shortfall: { wood: 5 } }, 'Waits for a market delivery that is on its way.'],
  ['market-delivery-in-transit', { arrivalAt: inHours(-1) }, 'A market delivery arrives at 11:00.'],
  [
    'waiting-for-troops',
    { buildings: ['barracks:19', 'barracks:20', 'stable'] },
    'Waits for troops: Barracks, Stable.',
  ],
  ['navigation-failed', { reason: 'navigation-slot-target-not-visible' }, 'The slot is not visible on screen.'],
  ['navigation-failed', { reason: 'navigation-slot-page-not-loaded' }, 'The needed game page could not be opened.'],
  ['navigation-host-changed', { phase: 'pre-click-origin-unreadable' }, 'Could not check the page address.'],
  ['navigation-host-changed', { phase: 'later' }, 'Another game server opened.'],
])('the reason %s with %j', (code, facts, text) => {
  expect(getDirectReasonText(code, facts)).toBe(text);
});

test('the tooltip keeps every raw code', () => {
  // Two levels of nesting: the outer reason names the failed step, and the inner details refine
  // it. The text comes from the innermost one, while the tooltip joins the three codes from the
  // outside in.
  const facts = { reason: 'navigation-wall-click-target-unproven', details: { reason: 'wall-construct-unsupported' } };
  expect(getBuildReasonDescriptor('navigation-failed', facts)).toMatchObject({
    text: 'Building a wall on an empty spot is not supported.',
    tooltip: 'navigation-failed · navigation-wall-click-target-unproven · wall-construct-unsupported',
  });
  // A draft row's error is a mere wrapper, so its tooltip holds the inner code without the outer
  // one.
  expect(getDirectBuildErrorTooltip('direct-request-draft-item-invalid', { itemError: { code: 'inner' } })).toBe(
    'inner',
  );
});

// The facts decide how much is ruled out: nothing given means this building, a group means its
// fields, an empty slot adds that the entries may be new constructions, and an action or a plan
// entry id points to a step of the plan. The second entry differs from the first by slot 4 alone,
// which turns "matches multiple slots" into a conflict on that slot.
test.each([
  { facts: {}, text: 'attribute to a slot. Until it finishes, actions on this building are unavailable.' },
  {
    facts: { unclearQueueEntries: [ENTRY], group: 'wood' },
    text: 'Holzfäller level 3 (#7, matches multiple slots). Until it finishes, actions on these fields',
  },
  {
    facts: { unclearQueueEntries: [ENTRY, { ...ENTRY, slotId: 4 }], empty: true },
    text: '; Holzfäller level 3 (#7, conflicts with another queue entry on slot 4). They may be new constructions',
  },
  { facts: { action: { group: 'all', targetLevel: 10 } }, text: 'it may concern the step All fields → level 10.' },
  { facts: { planEntryId: 'a' }, text: 'it may concern one of its steps.' },
])("an unclear entry of the game's queue: $text", ({ facts, text }) => {
  expect(getDirectReasonText(UNCLEAR, facts)).toContain(text);
});

// Row numbers are told from one, so index 4 is row 5, and index -1 has no number and gives a dash.
// An inner code equal to the outer one is not unfolded again; it gives a dash too.
test.each([
  [
    'direct-request-draft-item-invalid',
    { itemIndex: 4, itemError: { code: 'direct-request-target-level-invalid' } },
    'Row 5: The target is not a valid level.',
  ],
  [
    'direct-request-draft-item-invalid',
    { itemIndex: -1, itemError: { code: 'direct-request-draft-item-invalid' } },
    'Row -: Reason: -',
  ],
  ['direct-request-draft-too-many-items', null, 'A draft can hold at most 30 rows.'],
])('the error %s with %j', (code, facts, text) => {
  expect(getDirectBuildErrorText(code, facts)).toBe(text);
});

test("a row's refusal is told with its row, also for a plan that changed", () => {
  const ofRow = (code: string, proposalChanged = false) =>
    getDirectReadableErrorText(
      'direct-request-draft-item-invalid',
      { itemIndex: 0, itemError: { code } },
      { proposalChanged },
    );
  // An unknown inner code yields null here instead of a sentence with the raw code, so the caller
  // can tell that there is nothing readable.
  expect(ofRow('nobody-knows')).toBeNull();
  expect(ofRow('already-built')).toBe('Row 1: Already in this village.');
  expect(ofRow(UNCLEAR, true)).toMatch(/^The proposal was not approved: .* Row 1: The Travian queue holds an entry/);
});

// The building in front is the step's subject, here always the academy, and stepIndex 1 is shown
// as 2. The key in the details is a different matter: for a missing prerequisite it names the
// required building, as the granary at level 20 shows.
test.each<[code: string, details: object, text: string]>([
  ['already-built', { buildingKey: 'academy' }, '2. Academy: Already in this village.'],
  [
    'prerequisite-level',
    { buildingKey: 'granary', requiredLevel: 20, observedLevel: 6 },
    '2. Academy: Requires Granary level 20 (now 6).',
  ],
  [
    'building-identity-mismatch',
    { actualBuildingKey: 'stable' },
    '2. Academy: Another building already occupies the slot.',
  ],
  ['target-below-current', {}, '2. Academy: The target must be above the current level.'],
  ['nobody-knows', {}, '2. Academy: nobody-knows'],
])('a plan refused for %s names the row and the building', (code, details, text) => {
  const blocker = { code, details, stepIndex: 1, subject: { buildingKey: 'academy', group: null } };
  const { blockers } = getBuildProposalWorkNoticeLines({ entries: [], blockers: [blocker], warnings: [] });
  // The notice lines are a map from the sentence to its raw code, so the entry is compared as a
  // pair.
  expect([...blockers]).toEqual([[text, code]]);
});

// The queued level 10 is told and not the existing entry's 8, since the queue already reaches
// further. A row without a code takes the default for a reserved slot.
test.each([
  {
    details: {
      slotId: 20,
      reason: 'target-not-higher',
      highestQueuedTargetLevel: 10,
      existing: { buildingKey: 'granary', targetLevel: 8 },
    },
    text: 'slot 20 already has Granary up to level 10',
  },
  { details: { slotId: 20, reason: 'new' }, text: 'slot 20 is already reserved' },
  { code: 'disk-on-fire', text: 'Could not add to the BUILD Queue: disk-on-fire' },
])('a refused import: $text', ({ code = 'bot-build-task-store-slot-already-reserved', details, text }) => {
  expect(getDirectQueueFailureDescriptor({ code, details }).text).toContain(text);
});

test('a step that the storage cuts off is told once, and as unreachable only without an entry', () => {
  const levels = {
    currentLevel: 3,
    requestedTargetLevel: 20,
    truncatedTargetLevel: 14,
    requiredCapacity: 131_230,
    maximumCapacity: 80_000,
  };
  const source = {
    code: 'target-truncated-capacity',
    buildingKey: 'woodcutter',
    storageBuildingKey: 'warehouse',
    ...levels,
  };
  // The same finding arrives twice wrapped in a step and once bare. The wrapped ones give the same
  // sentence and so share one key of the map. With no entry for step 'a' they are told as
  // unreachable, while the bare one tells the truncation.
  const ofStep = { code: 'step-warning', stepId: 'a', source };
  // The blocked level is the one after the truncated target: 14 + 1 = 15.
  const requirement = 'level 15 needs warehouse capacity 131 230, but the warehouse holds at most 80 000';
  expect(
    getBuildProposalWorkNoticeLines({ entries: [], blockers: [{ code: 'odd' }], warnings: [ofStep, ofStep, source] }),
  ).toEqual({
    blockers: new Map([['odd', 'odd']]),
    warnings: new Map([
      [`Woodcutter: no level is reachable (requested 20) — ${requirement}`, 'step-warning'],
      [`Woodcutter to 20 → truncated to 14 (${requirement})`, 'target-truncated-capacity'],
    ]),
  });
});
