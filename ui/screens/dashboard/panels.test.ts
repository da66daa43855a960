/*
 * Checks the dashboard's pure projections against fixed snapshots, without drawing anything. Most
 * tests lay a few changed sections over the fixture moment with `momentWith`, pass the result to
 * one projection and compare the finished English text, so a changed translation can fail them as
 * well as changed logic. Times are offsets from the fixed `NOW`, which keeps countdowns and ages
 * exact. The activity test starts from the calm scene instead, and the start advice needs no
 * snapshot at all.
 */
import { expect, test } from 'vitest';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { ActivityAlert } from '../../../src/core/activityFeed.ts';
import type { BotBuildTaskStatus } from '../../../src/modules/economy/tasks/botBuildTask.ts';
import { IDLE_BUILD, taskQueueOf } from '../../preview/building.ts';
import { SCENES } from '../../preview/scenes.ts';
import { projectActivityStrip } from './activityStrip.ts';
import { MINUTE, momentWith, NOW, sectionWith, UNWATCHED } from './moment.fixture.ts';
import { getDashboardNext } from './nextAction.ts';
import { getDashboardQueue } from './queuePreview.ts';
import { getDashboardSecurity } from './security.ts';
import { getStartAdvice } from './start.ts';
import { getDashboardWarnings } from './warnings.ts';

// The unchanged fixture has an attack scan due 72 seconds after `NOW`, hence 00:01:12. The farm
// case with `NOW + 72_000` makes a tie on purpose, to fix the order between the two modules. `NOW
// - 1` is the smallest overdue time and has to switch from a countdown to the word "now".
test.each<{ changes: Partial<StatusSnapshot>; text: string | null; why: string }>([
  { changes: {}, text: 'Attack scan in 00:01:12', why: 'the soonest' },
  {
    changes: { bot: { state: 'stopping', lastError: null } },
    text: null,
    why: 'a bot that does not play plans nothing',
  },
  {
    changes: sectionWith('farm', { nextRunAt: NOW + 72_000 }),
    text: 'Farm run in 00:01:12',
    why: 'the farm first at the same time',
  },
  { changes: sectionWith('farm', { nextRunAt: NOW - 1 }), text: 'Farm run · now', why: 'words in place of the time' },
  {
    changes: sectionWith('farm', { nextRunAt: 0, standstill: { obstacle: null } }),
    text: 'Attack scan in 00:01:12',
    why: 'not the farm that has just found nothing to send',
  },
  {
    changes: sectionWith('market', {
      enabled: true,
      state: 'long-break',
      nextWake: { at: NOW + MINUTE, reason: 'long-break', villageId: null, villageName: null },
    }),
    text: 'Market: break until 12:01',
    why: 'a text that tells its time itself',
  },
  {
    changes: sectionWith('market', {
      enabled: true,
      state: 'idle',
      nextWake: { at: NOW + MINUTE, reason: 'send', villageId: '9', villageName: 'Newfield' },
    }),
    text: 'Resources to Newfield in 00:01:00',
    why: 'a village that only the market can name',
  },
])('next: $text ($why)', ({ changes, text }) => {
  // With nothing planned the optional chain gives undefined, which `toBe(null)` would refuse; `??
  // null` brings both to the same value.
  expect(getDashboardNext(momentWith(changes))?.text ?? null).toBe(text);
});

/** An attack that nobody dodges. */
const ATTACKED = sectionWith('attackGroups', {
  villages: momentWith({}).status.attackGroups.villages.map((village) => ({
    ...village,
    attacks: village.attacks.map((attack) => ({ ...attack, dodgeJob: null })),
  })),
});

// Each text is the whole warning line, so a case also proves that no other warning joined it. The
// proxy and inspection case has two causes and shows the order and the separator. An error beside
// a running bot gives only the dash, and so does a missing dodge target once dodging is turned
// off. `ATTACKED` and the `autoDodge` change touch different sections, so spreading one after the
// other loses neither.
test.each<{ changes: Partial<StatusSnapshot>; text: string }>([
  { changes: {}, text: '—' },
  {
    changes: {
      bot: { state: 'error', lastError: 'proxy-unreachable' },
      inspection: { active: true, activatedAt: null, reason: null },
    },
    text: 'Proxy unusable — the browser did not start (System → Proxy) · Inspection / read-only',
  },
  { changes: { bot: { state: 'running', lastError: 'proxy-unreachable' } }, text: '—' },
  { changes: { bot: { state: 'running', lastError: 'Disk full' } }, text: '—' },
  { changes: sectionWith('attackDetection', { lastScanSuccess: false }), text: 'The last attack scan was incomplete' },
  {
    changes: sectionWith('attackDetection', { lastScanSuccess: false, lastScanComplete: false }),
    text: 'The last attack scan failed',
  },
  {
    changes: sectionWith('attackDetection', { lastScanSuccess: false, enabled: false }),
    text: 'Attack detection is off: new attacks are not seen',
  },
  {
    changes: sectionWith('autoDodge', { villagesWithTarget: [] }),
    text: 'No village has a usable target',
  },
  {
    changes: { ...ATTACKED, ...sectionWith('autoDodge', { villagesWithTarget: ['elsewhere'] }) },
    text: 'Not dodged, no usable target: Clayford',
  },
  { changes: { ...ATTACKED, ...sectionWith('autoDodge', { villagesWithTarget: [], enabled: false }) }, text: '—' },
])('warns: $text', ({ changes, text }) => {
  // Only the text is compared here; the tone that comes with it is not.
  expect(getDashboardWarnings(momentWith(changes).status).text).toBe(text);
});

/**
 * The tasks differ in nothing but their status, so a difference in counts or previews can come
 * only from the status or the village.
 */
const tasks = (...statuses: BotBuildTaskStatus[]) =>
  statuses.map((status) => ({ buildingKey: 'warehouse', targetLevel: 3, status }));

test('previews three active tasks, and counts only what every village tells', () => {
  // Village 12 is written first, but JavaScript lists integer-like keys in ascending order, so the
  // preview starts with village 7. Four tasks are active: two ready, one running and one blocked.
  // The completed one is left out and the held one is counted apart.
  const botTaskQueue = taskQueueOf({
    12: tasks('ready', 'ready'),
    7: tasks('completed', 'running', 'blocked', 'held'),
  });
  // One village of the fixture takes the id 7 and keeps its name. Village 12 stays out of the
  // list, so its tasks can be labelled only with the id.
  const villages = momentWith({})
    .status.villages.slice(0, 1)
    .map((village) => ({ ...village, id: '7' }));
  // The second argument is the selected village: `villageCount` 2 stands for the two ready tasks
  // of 12, while `count` 4 covers the account.
  const known = getDashboardQueue({ ...momentWith(sectionWith('build', { botTaskQueue })).status, villages }, '12');
  expect(known).toMatchObject({ count: 4, villageCount: 2, heldCount: 1 });
  // Village 7 fills two of the three places, which leaves one for village 12; its second ready
  // task is counted but not listed.
  expect(known.items.map(({ group, status }) => `${group}: ${status}`)).toEqual([
    'Ravenstead: Running',
    'Ravenstead: Blocked',
    '12: Ready',
  ]);

  // With no village selected, the one last read takes its place: village 7 has a running and a
  // blocked task, so 2.
  const lastRead = sectionWith('build', { botTaskQueue, lastUpdatedVillageId: '7' });
  expect(getDashboardQueue(momentWith(lastRead).status, null).villageCount).toBe(2);

  // An error for village 9 leaves the account's total open, so both account counts become null.
  // Village 12 is not touched by it and still tells its 2.
  const broken = sectionWith('build', {
    botTaskQueue: { ...botTaskQueue, errorsByVillageId: { 9: { code: 'x', message: null } } },
  });
  expect(getDashboardQueue(momentWith(broken).status, '12')).toMatchObject({
    count: null,
    villageCount: 2,
    heldCount: null,
  });
  // A queue that was never initialized has to say so, and must not pass for an empty one.
  expect(getDashboardQueue(momentWith({ build: IDLE_BUILD }).status, '12').emptyText).toContain('Not initialized');
});

// A zero is a claim and needs a complete scan; an attack already found does not. The two cases
// with `lastScanComplete: false` differ only in the list of attacks: two attacks still give 2, an
// empty list gives N.A. instead of 0.
test.each<{ changes: Partial<StatusSnapshot>; text: string; dot: string; why: string }>([
  { changes: {}, text: '2', dot: 'danger', why: 'known attacks' },
  {
    changes: sectionWith('attackDetection', { lastScanComplete: false }),
    text: '2',
    dot: 'danger',
    why: 'also after half a scan',
  },
  { changes: sectionWith('attackGroups', { villages: [] }), text: '0', dot: 'off', why: 'none, after a whole scan' },
  {
    changes: {
      ...sectionWith('attackDetection', { lastScanComplete: false }),
      ...sectionWith('attackGroups', { villages: [] }),
    },
    text: 'N.A.',
    dot: 'off',
    why: 'half a scan proves nothing',
  },
  { changes: sectionWith('attackDetection', { enabled: false }), text: '—', dot: 'off', why: 'nobody looks' },
])('incoming attacks: $text, $why', ({ changes, text, dot }) => {
  // `toMatchObject` leaves the tone out of the comparison; text and dot have to match.
  expect(getDashboardSecurity(momentWith(changes).status).facts.dashSecIncoming).toMatchObject({ text, dot });
});

// Dot and text can disagree: without a usable target the mode still reads "live", but the dot
// turns to danger. A stopped bot takes both guards down, whatever their own switches say.
test.each<[Partial<StatusSnapshot>, detection: string, autoDodge: string]>([
  [{}, 'success active', 'success live'],
  [{ bot: { state: 'stopped', lastError: null } }, 'off Bot stopped', 'off Bot stopped'],
  [UNWATCHED, 'off disabled', 'danger live'],
  [sectionWith('autoDodge', { villagesWithTarget: [] }), 'success active', 'danger live'],
])('who stands guard with %o: %s, %s', (changes, detection, autoDodge) => {
  const { facts } = getDashboardSecurity(momentWith(changes).status);
  // The facts are looked up by element id. A renamed id would give "undefined undefined" here and
  // fail the comparison instead of throwing.
  const guards = [facts.dashSecDetection, facts.dashSecAutoDodge].map((fact) => `${fact?.dot} ${fact?.text}`);
  expect(guards).toEqual([detection, autoDodge]);
});

// The alerts are stamped 60 seconds before `NOW`, which gives "1 min ago"; the action below them
// is older, at 3 minutes.
test('the last action gives way to an error, then to a warning', () => {
  const { activity, status } = SCENES.calm({ now: NOW });
  const alert = (level: ActivityAlert['level'], kind: string): ActivityAlert => ({
    key: kind,
    level,
    module: 'session',
    kind,
    villageId: status.villages[0]?.id ?? null,
    villageName: null,
    params: {},
    at: new Date(NOW - 60_000).toISOString(),
  });
  const warning = alert('warning', 'waitingLobbyLogin');
  const error = alert('error', 'pageLost');
  const lineOf = (alerts: ActivityAlert[]) => projectActivityStrip({ ...activity, alerts }, status.villages, NOW).line;
  // The warning stands first in the list and the error still wins, so the level decides and not
  // the position.
  expect(lineOf([warning, error])).toMatch(/^🔐 The game page is unavailable.* · Ravenstead · 1 min ago$/);
  expect(lineOf([warning])).toContain('Waiting: sign in to the lobby');
  expect(lineOf([])).toBe('⚔️ Ordered 40 × Phalanx in Barracks · Ravenstead · 3 min ago');
  // Activity that has not been loaded is a null and must still give a line to draw.
  expect(projectActivityStrip(null, [], NOW)).toMatchObject({ kind: 'empty', line: 'N.A.' });
});

// Practice changes the advice only for a stopped bot. Null means that the mode is not known yet
// and gets the general advice; an error has its own text in either mode.
test.each([
  ['stopped', null, 'Press "Start bot": the bot reads your account'],
  ['stopped', true, 'select "Practice 1"'],
  ['error', true, 'Follow the message above'],
  ['starting', true, null],
  ['running', false, null],
] as const)('a bot that is %s, practice %s: %s', (state, isPractice, text) => {
  const advice = getStartAdvice({ state }, isPractice);
  if (text === null) expect(advice).toBeNull();
  else expect(advice).toContain(text);
});
