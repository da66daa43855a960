/*
 * Runs projectLookAhead on a made-up noon with the clock frozen and compares the rows it returns
 * as short strings. The large table looks at one module at a time: rowsOf silences all the others,
 * so a case only tells what differs from the ordinary scene. A second test leaves every module as
 * the scene has it, to check the order, the cut to eight rows and the count of problems. The last
 * one checks how the remaining time is rounded and worded.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type { BotBuildTaskStatus } from '../../../../src/modules/economy/tasks/botBuildTask.ts';
import type { ReasonLike } from '../../../../src/modules/economy/tasks/reasonLike.ts';
import { IDLE_BUILD, taskQueueOf } from '../../../preview/building.ts';
import { IDLE_DEFENCE } from '../../../preview/defence.ts';
import { IDLE_HERO } from '../../../preview/heroSection.ts';
import { IDLE_NPC } from '../../../preview/npcExchange.ts';
import type { ModuleKey, Moment } from '../modules.ts';
import { iso, MINUTE, momentWith, NOW, sectionWith } from '../moment.fixture.ts';
import { describeLookAheadIn, projectLookAhead } from './lookAhead.ts';

/**
 * The scene's other page cover fields are copied in because momentWith replaces a section as a
 * whole; passing only "active" would drop them.
 */
const COVER = { pageCover: { ...momentWith({}).status.pageCover, active: true } };
const INSPECTION = { inspection: { active: true, activatedAt: null, reason: null } };
/**
 * Its type allows null, hence the guard where the table spreads it to set the list count to 0.
 */
const { farmSettings } = momentWith({}).loaded;

// Vitest runs the returned function after each test, so the real clock is back before the next
// one. The table further down is built while the file loads, before this hook, so its times have
// to come from the constant NOW and not from the clock.
beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  return () => void vi.useRealTimers();
});

/** The rows of one module, as "verdict: reason, eta". */
function rowsOf(module: ModuleKey, changes: Partial<StatusSnapshot>, loaded: Partial<Moment['loaded']> = {}): string[] {
  // Starts with the sections that can be replaced outright: no market at all, and the idle form of
  // both guards. The module under test is filtered out here and skipped by the conditions below,
  // so it keeps the scene's plan unless the case changes it.
  const everythingElse = Object.fromEntries(
    (['market', 'attackDetection', 'autoDodge'] as const)
      .filter((section) => section !== module)
      .map((section) => [
        section,
        section === 'attackDetection' || section === 'autoDodge' ? IDLE_DEFENCE[section] : null,
      ]),
  );
  // Without a next wake lookAheadMilitary returns no item, so no training row can slip into
  // another module's result.
  if (module !== 'military') Object.assign(everythingElse, { military: { enabled: false, nextWake: null } });
  if (module !== 'npc') Object.assign(everythingElse, { npcExchange: IDLE_NPC });
  if (module !== 'hero') Object.assign(everythingElse, { hero: IDLE_HERO });
  if (module !== 'build') Object.assign(everythingElse, { build: IDLE_BUILD });
  // The changes of the case are spread last in the next line, so they win over the silencing. A
  // farm case gets nothing here and keeps the farm of the scene switched on.
  const farm = module === 'farm' ? {} : sectionWith('farm', { enabled: false });
  const { rows } = projectLookAhead(momentWith({ ...everythingElse, ...farm, ...changes }, loaded));
  // Parts that are null drop out, which is why a plain row reads "12:24 | ok" with only two parts.
  // Task, village and the countdown are not compared here.
  return rows.map(({ clock, verdict, reason, eta }) => [clock, verdict, reason, eta].filter(Boolean).join(' | '));
}

/**
 * One village with one granary task, and a round due 30 minutes after noon. That is where the
 * 12:30 of the build rows comes from; only a running task shows 12:00 instead. "wake" is the
 * reason of that round, so "long-break" tests whether a break holds the task.
 */
function buildWith(status: BotBuildTaskStatus, reason: ReasonLike | null = null, wake = 'idle') {
  return sectionWith('build', {
    nextWake: { at: NOW + 30 * MINUTE, reason: wake, villageId: '1', buildingType: null },
    botTaskQueue: taskQueueOf({ 1: [{ buildingKey: 'granary', targetLevel: 5, status, reason }] }),
    capacityDiagnostics: [],
  });
}

// Clock texts follow from NOW, which is 12:00 on 26 December: 45 minutes later is 12:45, and
// iso(14 * 60) is 02:00 the next day, so its ready time carries the date 27.12. Some cases guard
// precedence: a dead hero stays blocked during an inspection, and Attack Detection keeps its own
// words while the page is covered. A break that ended a millisecond ago gives neither a clock nor
// a ready time.
test.each<{
  module: ModuleKey;
  changes: Partial<StatusSnapshot>;
  loaded?: Partial<Moment['loaded']>;
  rows: string[];
  why: string;
}>([
  { module: 'farm', changes: {}, rows: ['12:24 | ok'], why: 'lists are set' },
  {
    module: 'farm',
    changes: {},
    loaded: { farmSettings: null },
    rows: ['12:24 | scheduled'],
    why: 'settings not loaded',
  },
  {
    module: 'farm',
    changes: {},
    loaded: { farmSettings: farmSettings && { ...farmSettings, farmListCount: 0 } },
    rows: ['12:24 | blocked | Farm Lists per cycle: 0'],
    why: 'no list to send',
  },
  {
    module: 'farm',
    changes: sectionWith('farm', { nextRunAt: 0, standstill: { obstacle: null } }),
    rows: ['12:00 | scheduled'],
    why: 'it found nothing to send a moment ago',
  },
  {
    module: 'farm',
    changes: sectionWith('farm', { nextRunAt: 0, standstill: { obstacle: 'noLists' } }),
    rows: ['12:00 | blocked | The game shows no Farm List. Create one there.'],
    why: 'the owner has made no list',
  },
  {
    module: 'farm',
    changes: sectionWith('farm', { nextRunAt: 0, standstill: { obstacle: 'noTroops' } }),
    rows: [
      '12:00 | scheduled | At the last check no Farm List could start: all troops are out, or the lists are empty. The bot keeps checking.',
    ],
    why: 'the troops come back by themselves',
  },
  {
    module: 'farm',
    changes: sectionWith('farm', { pause: { reason: 'long-break', resumeAt: NOW + 45 * MINUTE } }),
    rows: ['12:45 | wait | long break | ready at 12:45'],
    why: 'it waits for the end of its break',
  },
  {
    module: 'farm',
    changes: COVER,
    rows: ['12:24 | wait | The game shows a verification window — press the button in the browser.'],
    why: 'the page is covered',
  },
  { module: 'build', changes: buildWith('running'), rows: ['12:00 | ok'], why: 'it builds now' },
  {
    module: 'build',
    changes: buildWith('waiting', { code: 'attempt-observed-pending', details: {} }, 'long-break'),
    rows: ["12:30 | ok | The construction is in the game's queue and waits to finish."],
    why: 'the game builds it already, whatever else waits',
  },
  { module: 'build', changes: buildWith('ready'), rows: ['12:30 | ok'], why: 'it builds with the next round' },
  {
    module: 'build',
    changes: buildWith('ready', null, 'long-break'),
    rows: ['12:30 | wait | long break | ready at 12:30'],
    why: 'a break holds what is ready',
  },
  {
    module: 'build',
    changes: buildWith('waiting', {
      code: 'resource-insufficient',
      details: { etaState: 'eta', readyAt: iso(14 * 60) },
    }),
    rows: ['12:30 | wait | Resources will be ready at 02:00. | ready at 27.12 02:00'],
    why: 'resources come tomorrow',
  },
  {
    module: 'build',
    changes: buildWith('waiting', { code: 'resource-insufficient', details: { etaState: 'storage-too-small' } }),
    rows: ['12:30 | blocked | The warehouse or granary is too small for this cost.'],
    why: 'resources never fit',
  },
  {
    module: 'build',
    changes: buildWith('completed'),
    rows: ['12:30 | scheduled | routine check'],
    why: 'nothing to build',
  },
  {
    module: 'military',
    changes: {},
    rows: ['12:22 | wait | Stable, Ravenstead · waiting for resources | ready at 12:22'],
    why: 'it lacks resources',
  },
  {
    module: 'military',
    changes: sectionWith('military', {
      nextWake: {
        at: NOW + 60 * MINUTE,
        reason: 'visit',
        villageId: '20418',
        buildingType: 'stable',
        visitReason: 'crop',
      },
    }),
    rows: ['13:00 | blocked | Stable, Ravenstead · net crop too low'],
    why: 'the village cannot feed more',
  },
  {
    module: 'military',
    changes: sectionWith('military', {
      nextWake: {
        at: NOW + 240 * MINUTE,
        reason: 'visit',
        villageId: '20418',
        buildingType: 'stable',
        visitReason: 'resourcesLater',
      },
    }),
    rows: ['16:00 | wait | Stable, Ravenstead · resources expected later'],
    why: 'the visit comes before the resources',
  },
  { module: 'hero', changes: {}, rows: ['12:08 | wait | on the way | ready at 12:08'], why: 'he travels' },
  {
    module: 'hero',
    changes: { ...sectionWith('hero', { status: 'dead' }), ...INSPECTION },
    rows: ['N.A. | blocked | dead'],
    why: 'dead stays dead',
  },
  {
    module: 'hero',
    changes: sectionWith('hero', { status: 'home', healthPercent: 20, minHealthPercent: 50 }),
    rows: ['12:30 | wait | health 20 % < minimum 50 %'],
    why: 'he is too weak',
  },
  {
    module: 'hero',
    changes: sectionWith('hero', {
      status: 'home',
      nextDecisionAt: null,
      decisionWait: { code: 'daily-cap', value: 1, limit: 1 },
      dayResetAt: iso(12 * 60),
    }),
    rows: ['N.A. | wait | daily raid limit reached | ready at 27.12 00:00'],
    why: 'he has raided enough today',
  },
  {
    module: 'hero',
    changes: sectionWith('hero', { status: 'home', pauseReason: 'off' }),
    rows: [],
    why: 'he does nothing',
  },
  {
    module: 'market',
    changes: sectionWith('market', { enabled: true, state: 'long-break', breakUntilMs: NOW - 1 }),
    rows: ['N.A. | wait | long break'],
    why: 'a time that has passed is none',
  },
  {
    module: 'attackDetection',
    changes: { ...sectionWith('attackDetection', { blind: true }), ...COVER },
    rows: ['12:01 | wait | Attack Detection is blind while the game page is covered'],
    why: 'it sees nothing',
  },
  {
    module: 'attackDetection',
    changes: sectionWith('attackDetection', { monitoringMode: 'retry', nextCheckRetryCause: 'incomplete' }),
    rows: ['12:01 | scheduled | Scan retry · The last attack scan was incomplete'],
    why: 'it tries again',
  },
  { module: 'npc', changes: {}, rows: ['12:31 | ok | Smart · forecast'], why: 'it is forecast' },
])('$module: $rows when $why', ({ module, changes, loaded, rows }) => {
  // The whole list is compared, so a row too many fails as well, for instance one from a module
  // that was not silenced.
  expect(rowsOf(module, changes, loaded)).toEqual(rows);
});

// This calls projectLookAhead directly instead of through rowsOf, because the other modules have
// to keep the scene's plans and compete for the eight places.
test('shows the first eight by time and counts the problems of all', () => {
  // Twelve villages with one task each: 0 to 9 are blocked, 10 and 11 are running. The two running
  // ones give the two rows at 12:00.
  const works = Object.fromEntries(
    Array.from({ length: 12 }, (_, village) => [
      village,
      [{ buildingKey: 'granary', targetLevel: 1, status: village < 10 ? 'blocked' : 'running' } as const],
    ]),
  );
  // There is no next round, so the blocked tasks get no time from one.
  const build = sectionWith('build', {
    nextWake: null,
    botTaskQueue: taskQueueOf(works),
  });
  const moment = momentWith(build);
  const { rows, problems } = projectLookAhead(moment);
  expect(rows.map(({ clock }) => clock)).toEqual([
    '12:00',
    '12:00',
    '12:01',
    '12:08',
    '12:22',
    '12:24',
    '12:31',
    '12:46',
  ]);
  // Ten blocked tasks and two waits, the hero at 12:08 and the military at 12:22. The count is
  // taken before the cut, so it can exceed the eight rows.
  expect(problems).toBe(12);
  const filtered = projectLookAhead(moment, { problemsOnly: true });
  // Filtering comes before the cut: of the twelve problems the two waits sort first, and six of
  // the ten blocked tasks fill the remaining places.
  expect(filtered.rows.map(({ verdict }) => verdict)).toEqual(['wait', 'wait', ...Array(6).fill('blocked')]);
});

// A moment that has passed reads "now", and 1.5 minutes round up to 2. 59.5 round up to 60 before
// the text is split into hours, so the result is "1 h 0 min" and not "60 min".
test.each([
  [-1, 'now'],
  [1.5, 'in 2 min'],
  [59.5, 'in 1 h 0 min'],
])('%d minutes ahead is "%s"', (minutes, text) => {
  expect(describeLookAheadIn(NOW + minutes * MINUTE, NOW)).toBe(text);
});
