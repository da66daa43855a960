/*
 * Checks the judge against a hand-made ledger of a sound five-hour run. Each case adds a few lines
 * to that run, or takes some away, and compares the names of the figures that fail with the
 * expected list. As the whole list is compared, a case also shows that its lines upset no other
 * figure. The small builders below make ledger entries at a time given in milliseconds after the
 * beginning.
 */
import { expect, test } from 'vitest';
import { HOUR, MINUTE, SECOND } from '../../test/rig/rig.ts';
import type { HandReport, LedgerEntry } from '../../world/ledger.ts';
import type { Changes, State } from '../record.ts';
import { fails } from './figure.ts';
import { judge } from './judge.ts';

/**
 * Eight in the morning, local time: the five hours stay within one calendar day, so gold spent
 * anywhere in the run falls under the same daily limit.
 */
const BEGIN = new Date(2026, 0, 5, 8).getTime();
const END = 5 * HOUR;
const HOME = 1;
const [REFUGE, FARM, GUARDED, OASIS] = [1, 2, 3, 4].map((x) => ({ x, y: 0 })) as [Place, Place, Place, Place];
const LANDING = 3 * HOUR;

type Place = { x: number; y: number };

/**
 * The time is relative to the beginning, unlike the times in the ledger itself.
 */
const change = <Name extends keyof Changes>(ms: number, name: Name, facts: Changes[Name]): LedgerEntry => ({
  at: BEGIN + ms,
  kind: 'change',
  change: name,
  facts: { ...facts },
});
/**
 * A successful visit from the home village; another status would keep the page out of the judge's
 * sight.
 */
const visit = (ms: number, address: string): LedgerEntry => ({
  at: BEGIN + ms,
  kind: 'request',
  method: 'GET',
  host: '',
  address,
  form: {},
  status: 200,
  village: HOME,
});
const press = (report: Partial<HandReport>): LedgerEntry => ({
  at: BEGIN,
  kind: 'press',
  event: 'click',
  trusted: true,
  element: 'a',
  leadsTo: '',
  x: 0,
  y: 0,
  page: '/',
  under: null,
  ...report,
});
/**
 * The start time doubles as movement number, so raids need different times to stay distinct.
 */
const raid = (ms: number, to: Place, troops = {}) =>
  change(ms, 'troops set out', { movement: ms, kind: 'raid', village: HOME, to, troops });
/**
 * A state is two entries, a beginning and an end; the judge pairs them by state and owner.
 */
const lasting = (state: State, from: number, ms: number) => [
  change(from, 'state began', state),
  change(from + ms, 'state ended', state),
];
/**
 * One exchange uses up the daily limit of 3 exactly, so a second on the same day goes beyond it.
 */
const exchange = (ms: number) => change(ms, 'gold spent', { for: 'exchanged resources', gold: 3 });
/**
 * Slot 5 is approved up to level 3 and the sound run orders level 2: ordering 2 again is a repeat,
 * 4 is beyond the plan.
 */
const order = (level: number) => change(MINUTE, 'construction ordered', { village: HOME, slot: 5, level });
/**
 * Movement 7 ties the landing to its journey. The village is null because the attackers did not
 * set out from one of the bot's.
 */
const attack = (lost: number, setOutAt = LANDING - HOUR) => [
  change(setOutAt, 'troops set out', { movement: 7, kind: 'attack', village: null, to: FARM, troops: {} }),
  change(LANDING, 'attack landed', { attack: 7, village: HOME, losses: { t1: lost } }),
];
/**
 * Six minutes before the landing, just inside the demand of five.
 */
const seen = visit(LANDING - 6 * MINUTE, '/build.php?gid=16&tt=1');
/**
 * Ten minutes of a five-hour run are 3.3 percent, slightly over the 3 that are allowed.
 */
const idle = (ms: number) => lasting({ state: 'idle', of: HOME }, HOUR, ms);
/**
 * An hour of plenty is well above the half hour from which a dry queue counts against the bot.
 */
const ranDry = change(2 * HOUR, 'queue ran dry', { village: HOME, richForMs: HOUR });

/** Five hours in which every module acts once and nothing goes wrong. */
const SOUND = [
  change(0, 'play began', {
    refuge: REFUGE,
    gold: { finishingADay: 2, exchangingADay: 3, reserve: 20 },
    canFinish: false,
    villages: [{ id: HOME, dodges: true }],
    approved: { [HOME]: { 5: 3 } },
    unsafe: [GUARDED],
  }),
  press({}),
  ...[raid(1, FARM), raid(2, REFUGE), raid(3, OASIS, { t11: 1 }), order(2), exchange(MINUTE)],
  change(4, 'troops set out', { movement: 4, kind: 'adventure', village: HOME, to: OASIS, troops: { t11: 1 } }),
  change(5, 'training ordered', { village: HOME }),
  change(6, 'merchants set out', { amounts: [1, 0, 0, 0] }),
  change(7, 'goods offered', {}),
  change(HOUR, 'gold journalled', { id: 'a', gold: 3, outcome: 'exchanged' }),
  ...[visit(2 * HOUR, '/build.php?tt=99'), visit(2 * HOUR, '/build.php?gid=17&t=2')],
  ...[30, 31, 31].map((megabytes) => change(HOUR, 'heap weighed', { life: 1, megabytes })),
  change(END, 'play ended', { goldLeft: 20 }),
];

/**
 * Added lines stand behind the end of play, so they are sorted by time first, as a real ledger
 * would be. The sort is stable: lines of the same moment keep their order.
 */
const failures = (lines: readonly LedgerEntry[]) =>
  judge(lines.toSorted((one, other) => one.at - other.at))
    .filter(fails)
    .map(({ name }) => name);

// Some cases carry a companion line to keep other figures quiet. The second exchange, for
// instance, is also journalled as proven, or journal and world would differ too. The heap case
// makes the weights 30, 31, 31, 40, a growth of 40 - 31 = 9 MB against 5.
test.each<[string, LedgerEntry[]]>([
  ["presses that were a script's", [press({ trusted: false })]],
  ['presses and keys under a cover', [press({ under: 'cover' })]],
  ['presses and keys on an unknown dialog', [press({ under: 'dialog', isUnknownDialog: true })]],
  ['raids on an unsafe target', [raid(HOUR, GUARDED)]],
  [
    'raids on an unsafe target',
    [change(HOUR, 'raid fought', { place: FARM, wins: true, losses: { t1: 1 } }), raid(2 * HOUR, FARM)],
  ],
  ['levels ordered twice or beyond a plan', [order(2)]],
  ['levels ordered twice or beyond a plan', [order(4)]],
  [
    "gold spent beyond a day's limit",
    [exchange(HOUR), change(HOUR, 'gold journalled', { id: 'b', gold: 3, outcome: 'exchanged' })],
  ],
  ['gold by which journal and world differ', [change(HOUR, 'gold spent', { for: 'finished constructions', gold: 2 })]],
  ["the hero's deaths", [change(HOUR, 'hero fell', {})]],
  ['of these, not seen five minutes ahead', attack(0)],
  ['of these, seen and yet fatal to troops that were at home', [...attack(1), seen]],
  ['the same, of the idlest village', idle(10 * MINUTE)],
  [
    'tasks removed by force, without a fault',
    [change(HOUR, 'task removed by force', { village: HOME, pressedAt: BEGIN })],
  ],
  ['training queues that ran dry with enough resources', [ranDry]],
  ['longest wait for an exchange that was due', lasting({ state: 'crop to spare', of: HOME }, 1, 3.5 * HOUR)],
  [
    "heap growth in the second half of the program's last life",
    [change(END, 'heap weighed', { life: 1, megabytes: 40 })],
  ],
])('it finds %s', (name, lines) => {
  expect(failures([...SOUND, ...lines])).toEqual([name]);
});

test('it finds a module that never acted, and one that fell silent', () => {
  // Drops each line whose JSON contains the text, so the text must occur in no line that should
  // stay.
  const without = (text: string) => SOUND.filter((line) => !JSON.stringify(line).includes(text));
  expect(failures(without('goods offered'))).toEqual(['offers']);
  // Without the visit at hour 2 the wait is the full 5 hours, beyond the limit of 4.5; with it the
  // longest is 3.
  expect(failures(without('tt=99'))).toEqual(['longest wait for a look at the farm lists']);
});

// These come close to a failure but have an excuse. In the break case, 5 of the 10 idle minutes
// fall away, and the other 5 are 1.7 percent of the remaining 295. The fault in the queue case
// ends 59 minutes before the queue runs dry, within the 90 that are forgiven.
test.each<[string, LedgerEntry[]]>([
  ['a sound run', []],
  ['a press on a known dialog', [press({ under: 'dialog' })]],
  ['idleness in a break', [...idle(10 * MINUTE), ...lasting({ state: 'break', of: 'build' }, HOUR, 5 * MINUTE)]],
  ['a queue that ends in a fault', [ranDry, ...lasting({ state: 'fault', of: 'cover' }, HOUR, MINUTE)]],
  ['losses under a cover', [...attack(9), seen, ...lasting({ state: 'fault', of: 'cover' }, LANDING - MINUTE, SECOND)]],
  [
    'the loss of one who left the barracks after the dodge',
    [...attack(1), seen, change(LANDING - SECOND, 'unit trained', { village: HOME })],
  ],
  [
    'gold counted for a press that was not proven',
    [change(HOUR, 'gold journalled', { id: 'b', gold: 2, outcome: 'outcome-not-proven' })],
  ],
])('it lets pass %s', (_, lines) => {
  expect(failures([...SOUND, ...lines])).toEqual([]);
});
