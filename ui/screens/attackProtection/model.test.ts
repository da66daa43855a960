/*
 * Tests the attack protection screen's form model and its status projections. The status tests
 * start from `attacked()`, a fresh status with known attacks and a planned dodge, and change the
 * part in question before projecting it again. The form tests are mostly tables of typed text with
 * the expected result. Many expectations use toMatchObject, which ignores extra properties but
 * still requires arrays to have the same length, so the number of rows is checked too.
 */
import { expect, test } from 'vitest';
import { defenceSections } from '../../preview/defence.ts';
import {
  addTargetVillageEntry,
  addTelegramChatId,
  describeTelegramTokenField,
  FRESH_TOKEN_DRAFT,
  type TelegramTokenDraft,
  villageIdOf,
} from './formModel.ts';
import {
  type DefenceStatus,
  projectDodgeCard,
  projectIncomingRows,
  projectProtectionCard,
  projectUpcomingDodgeRows,
} from './statusModel.ts';

/**
 * A fixed time handed to fixture and projections alike, so ages and countdowns do not depend on
 * the clock.
 */
const NOW = 1_800_000_000_000;
/**
 * Just enough to pass the form check: six digits, a colon and 35 characters.
 */
const TOKEN = `123456:${'a'.repeat(35)}`;

/**
 * Builds a new object on each call, so tests may change it freely. `as never` lets villages
 * through that carry only the fields these tests need.
 */
function attacked(state: DefenceStatus['bot']['state'] = 'running'): DefenceStatus {
  const village = { id: '7', name: 'Nord', coordinates: { x: -12, y: 45 } };
  return {
    ...defenceSections([village, village] as never, NOW),
    bot: { state, lastError: null },
    villages: [{ id: '7', isCapital: true }] as never,
  };
}

test('only a running bot has a next scan and stands guard', () => {
  expect(projectProtectionCard(attacked(), NOW).nextScanAt).toBeGreaterThan(NOW);
  const stopped = attacked('stopped');
  // Known attacks outrank the stopped bot: the card keeps its alert, and says that the bot is
  // stopped only once the groups are emptied below. The dodge card says so at once.
  expect(projectProtectionCard(stopped, NOW)).toMatchObject({ nextScanAt: null, state: { text: 'Alert' } });
  expect(projectDodgeCard(stopped, projectUpcomingDodgeRows(stopped)).state.text).toBe('Bot stopped');
  stopped.attackGroups.villages = [];
  expect(projectProtectionCard(stopped, NOW).state.text).toBe('Bot stopped');
});

test('attacks that were reported but not read get one row, after the others', () => {
  const status = attacked();
  // Two attacks are known in detail and five are reported, so the last row stands for the
  // remaining 3. It has no time, as none was read.
  for (const group of status.attackGroups.villages) group.reportedIncomingCount = 5;
  expect(projectIncomingRows(status)).toMatchObject([
    { villageName: 'Nord', coords: '[-12 | 45]', capital: true, note: 'origin [-18 | 40]' },
    { detail: 'Incoming attack' },
    { key: '7:pending', at: null, detail: '3 attacks, details pending' },
  ]);
  expect(projectProtectionCard(status, NOW).result).toEqual({ text: '5 incoming attacks detected', tone: 'danger' });
  // A scan cut short changes the result text but does not lift the alert.
  status.attackDetection.lastScanComplete = false;
  expect(projectProtectionCard(status, NOW)).toMatchObject({ isAlert: true, result: { text: 'Incomplete' } });
});

test('an attack that no dodge is planned for says so where its village has no target', () => {
  const status = attacked();
  status.autoDodge.villagesWithTarget = [];
  // Three reported against two read adds one pending row, which makes three warnings to compare.
  for (const group of status.attackGroups.villages) group.reportedIncomingCount = 3;
  const undodged = 'Not dodged: this village has no usable target';
  const warnings = () => projectIncomingRows(status).map(({ warning }) => warning);
  // The first attack has its dodge planned and needs no warning; the second and the pending row
  // do.
  expect(warnings()).toEqual([null, undodged, undodged]);
  status.autoDodge.villagesWithTarget = ['7'];
  expect(warnings()).toEqual([null, null, null]);
  // With dodging switched off there is no warning even without a target, since no dodge is
  // expected.
  Object.assign(status.autoDodge, { enabled: false, villagesWithTarget: [] });
  expect(warnings()).toEqual([null, null, null]);
});

// Three values, not two: only `true` makes the empty list count as 0. Both `false` and `null` must
// show that the number is unknown.
test.each([
  { lastScanComplete: true, shown: { text: '0', tone: 'default' }, why: 'a whole scan found none' },
  { lastScanComplete: false, shown: { text: 'N.A.', tone: 'muted' }, why: 'the scan was cut short' },
  { lastScanComplete: null, shown: { text: 'N.A.', tone: 'muted' }, why: 'nobody has looked yet' },
])('with no attack known, $shown.text are counted: $why', ({ lastScanComplete, shown }) => {
  const status = attacked();
  status.attackGroups.villages = [];
  Object.assign(status.attackDetection, { lastScanComplete });
  expect(projectProtectionCard(status, NOW)).toMatchObject({
    isIncomingKnown: lastScanComplete === true,
    incomingAttacks: shown,
    villagesUnderAttack: shown,
  });
});

test.each([
  { status: 'waiting', note: 'Scheduled' },
  { status: 'due', note: 'Due' },
])('a dodge that is $status is listed once, also when its attack is out of sight', ({ status: nearest, note }) => {
  const status = attacked();
  Object.assign(status.autoDodge.nearestJob ?? {}, { status: nearest });
  // While the attack is known, its own row stands for the dodge, with the coordinates, and the
  // nearest job adds no second one. The note is "Scheduled" here even if that job is due.
  expect(projectUpcomingDodgeRows(status)).toMatchObject([{ coords: '[-12 | 45]', note: 'Scheduled' }]);
  status.attackGroups.villages = [];
  // With the attack gone, the row is built from the nearest job alone: it has no coordinates, and
  // the note now follows the job's status.
  expect(projectUpcomingDodgeRows(status)).toMatchObject([{ key: 'nearest:7:1', coords: '—', note }]);
});

test('a stopped bot counts down to no dodge, but keeps it on its list', () => {
  const status = { ...attacked(), bot: { state: 'stopped', lastError: null } } as const;
  const rows = projectUpcomingDodgeRows(status);
  // The row stays but loses its time, and so the card has nothing to count down to.
  expect(rows).toMatchObject([{ at: null }]);
  expect(projectDodgeCard(status, rows).nextDodgeAt).toBeNull();
});

test('what is off shows nothing of what was known, but the last result', () => {
  const status = attacked();
  status.attackDetection.enabled = false;
  Object.assign(status.autoDodge, { enabled: false, latestTerminalStatus: 'executed-late' });
  // The fixture still contains attacks and a job, so the empty lists come from the switches alone.
  expect([projectIncomingRows(status), projectUpcomingDodgeRows(status)]).toEqual([[], []]);
  // The age of the last scan and the last dodge result stay visible, as they are past facts; a
  // late dodge also reads "Completed".
  expect(projectProtectionCard(status, NOW)).toMatchObject({ nextScanAt: null, incomingCount: 0, lastScan: '48s ago' });
  expect(projectDodgeCard(status, [])).toMatchObject({ nextDodgeAt: null, lastResult: 'Completed' });
});

// The second row wraps the numbers in Unicode direction marks and uses the minus sign U+2212
// instead of a hyphen; it must still be read as -3 and 4. Both accepted rows have to produce the
// same entry, so the expectation below can name it outright.
test.each([
  [' 8 ', '-3', '4', null],
  ['8', '\u202D\u22123\u202C', '\u202D4\u202C', null],
  [' ', '1', '1', 'Village ID cannot be empty.'],
  ['7', '1', '1', 'Village "7" already has a destination.'],
  ['8', '1.5', '1', 'Destination X/Y must be whole numbers.'],
  ['8', '1', '', 'Destination X/Y must be whole numbers.'],
])('the target %j at %s|%s: %s', (id, x, y, error) => {
  const list = [{ villageId: '7', x: 0, y: 0 }];
  expect(addTargetVillageEntry(list, id, x, y)).toEqual({
    error,
    list: error ? list : [...list, { villageId: '8', x: -3, y: 4 }],
  });
});

test('a name stands for the one village that bears it, unless it is the id of another', () => {
  // Gives id 1 to Millbrook, id 2 to a village named "1", and ids 3 and 4 to two villages named
  // Twin.
  const villages = ['Millbrook', '1', 'Twin', 'Twin'].map((name, index) => ({ id: String(index + 1), name }));
  const ids = [' millbrook ', '1', '99', '', 'Twin', 'Milbrook'].map((typed) => villageIdOf(typed, villages));
  // In order: a name regardless of case and spaces, an id that beats the equal name, an unknown
  // number, an empty field, then null for the shared name and for the misspelt one.
  expect(ids).toEqual(['1', '1', '99', '', null, null]);
});

test('only new numbers are chat ids', () => {
  // The list starts with one entry, so length 2 means accepted. Only " -100 " is; the others have
  // a plus sign, an inner space, a duplicate or nothing at all.
  const lengths = [' -100 ', '+100', '12 34', '5', ''].map((typed) => addTelegramChatId(['5'], typed).list.length);
  expect(lengths).toEqual([2, 1, 1, 1, 1]);
});

// Each row names only what differs from the defaults below. The row without secure storage also
// has an environment token, which shows that the storage hint wins.
test.each<[object, Partial<TelegramTokenDraft>, string, string]>([
  [{ saved: true }, {}, 'saved', 'Saved'],
  [{ saved: true, savedUnreadable: true }, {}, 'saved', 'SavedUnreadable'],
  [{ saved: true }, { action: 'remove' }, 'removing', 'RemovingNone'],
  [{ saved: true }, { action: 'replace', value: '  ' }, 'input', 'Replacing'],
  [{ saved: true }, { action: 'replace', value: '12:short' }, 'input', 'Invalid'],
  [{}, { action: 'replace', value: ` ${TOKEN} ` }, 'input', 'Pending'],
  [{ secureStorageAvailable: false, environmentAvailable: true }, {}, 'input', 'StorageUnavailable'],
  [{}, {}, 'input', 'Missing'],
])('the token %j with the draft %j is %s: %s', (known, draft, mode, hint) => {
  const status = {
    saved: false,
    savedUnreadable: false,
    environmentAvailable: false,
    secureStorageAvailable: true,
    ...known,
  };
  const field = describeTelegramTokenField(status, { ...FRESH_TOKEN_DRAFT, ...draft }, true);
  // Cuts the key down to its ending. The pattern leaves out the "b" because the keys spell it both
  // ways, "botToken" and "telegramBotToken".
  expect([field.mode, field.hintKey.replace(/.*otToken/, '')]).toEqual([mode, hint]);
});
