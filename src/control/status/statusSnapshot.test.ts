/*
 * Checks the status snapshot in two ways. Tests of whole scenes build every section through
 * createStatusScene and look at how the sections agree and what a failing source costs. The others
 * call a single projection with hand-made input, to reach edges such as a break that ends at this
 * very moment. All times hang on the fixed NOW, so limits can be tested to the millisecond.
 */
import { expect, test } from 'vitest';
import type { PageLockSnapshot } from '../../core/pageLock.ts';
import { buildSafeDefaultVillage } from '../../modules/villages/defaultVillage.ts';
import { toUiVillage } from '../../modules/villages/villageSettingsView.ts';
import { describeLockLabel } from './executionLabels.ts';
import { projectExecutionSnapshot } from './executionStatus.ts';
import { projectFarmPause } from './farmStatus.ts';
import { projectNextWake } from './nextWake.ts';
import { createStatusScene, type StatusScene } from './statusScene.fixture.ts';
import { createVillagesStatus } from './villagesStatus.ts';

const NOW = Date.parse('2026-03-01T12:00:00Z');

/**
 * The scene is spread after NOW, so a test may still set a time of its own. Sections are built
 * within this call, so a source that isn't guarded would throw here.
 */
const shown = (scene: StatusScene = {}) => createStatusScene({ now: NOW, ...scene }).buildControlStatusSnapshot();

/**
 * It never returns, so its type fits in place of any source.
 */
const fail = () => {
  throw new Error('broken');
};

test('shows one moment in all its sections', () => {
  const snapshot = shown();
  expect(snapshot).toMatchObject({
    generatedAt: NOW,
    processStartedAt: NOW,
    inspection: { active: false },
    pageCover: { active: false, phase: 'clear', flapping: false },
    bot: { state: 'running', lastError: null },
    farm: { nextRunAt: NOW + 60_000, countdown: { enabled: true, nextRunAt: NOW + 60_000 }, strategy: 'roi' },
    hero: { enabled: false, summaryAvailable: false, status: null },
    attackDetection: { enabled: true, blind: false },
    villages: [{ id: '1', name: 'Village 1' }],
    liveStatus: { villages: { 1: {} }, session: { state: 'active' } },
    execution: { available: true, holder: null, waiters: [], longBreak: null },
    longBreak: { modules: { farm: { onBreak: false } } },
  });
  // The snapshot must survive being sent as JSON: a Date, a Map or NaN would come back as
  // something else. toEqual overlooks keys that are undefined, so those would not be noticed.
  expect(JSON.parse(JSON.stringify(snapshot))).toEqual(snapshot);
});

test('a village that the sidebar no longer lists is shown to nobody', () => {
  const villages = ['1', '2'].map((id) =>
    toUiVillage({ ...buildSafeDefaultVillage(id, id), availableInSidebar: id === '1' }),
  );
  const listVillages = createVillagesStatus({ getVillageSettingsSnapshot: () => villages });
  expect(listVillages().map(({ id }) => id)).toEqual(['1']);
});

// The scene's schedule does hold a run at NOW + 60_000, so the nulls come from the switch and not
// from an empty schedule.
test('shows no time for a farm that is off, whatever its schedule holds', () => {
  expect(shown({ isFarmEnabled: false }).farm).toMatchObject({
    enabled: false,
    nextRunAt: null,
    countdown: { enabled: false, nextRunAt: null },
    pause: null,
  });
});

test('shows breaks only while the bot plays', () => {
  expect(shown({ state: 'stopped' }).longBreak).toBeNull();
});

test('a source that fails costs its own section, and is shown on the safe side', () => {
  const broken = {
    getLongBreakModuleStates: fail,
    // The schedule stays readable with a break long over, so that only the module states fail on
    // the side of the breaks.
    getLongBreakScheduleState: () => ({ nextBreakAt: 0, breakEndsAt: 0 }),
  };
  const snapshot = shown({
    inspectionMode: { getState: fail },
    pageCoverGuard: { getSnapshot: fail },
    pageLock: { getPageLockSnapshot: fail },
    longBreaks: { ...broken, isOnLongBreak: fail, dropSharedWindow: fail },
  });
  // The cover is shown as active, yet farm.pause is null: longBreak is null, and without the
  // farm's break mode projectFarmPause stops before it looks at the cover.
  expect(snapshot).toMatchObject({
    inspection: { active: true },
    pageCover: { active: true, phase: null },
    attackDetection: { blind: true },
    execution: { available: false, holder: null, waiters: [] },
    longBreak: null,
    farm: { enabled: true, pause: null },
  });
});

test('breaks that can not be read leave the work on the page in sight', () => {
  const broken = { getLongBreakModuleStates: fail, getLongBreakScheduleState: fail };
  const longBreaks = { ...broken, isOnLongBreak: fail, dropSharedWindow: fail };
  // Compared as a whole with toEqual: available stays true because the break's end has a readOr of
  // its own inside the one for the lock.
  expect(shown({ longBreaks }).execution).toEqual({ available: true, holder: null, waiters: [], longBreak: null });
});

// Each farm is laid over the scene's real break state, so {} means a farm with a mode and no
// break. The first case has a break and a cover at once and shows that the break wins; the last
// has a cover, but no mode, and so no pause.
test.each([
  { farm: { onBreak: true, resumeAt: 5 }, active: true, pause: { reason: 'long-break', resumeAt: 5 }, why: 'a break' },
  { farm: {}, active: true, pause: { reason: 'page-covered', resumeAt: null }, why: 'a cover, outside of breaks' },
  { farm: {}, active: false, pause: null, why: 'nothing' },
  { farm: { mode: null }, active: true, pause: null, why: 'nothing before the breaks are known' },
])('the farm is paused by $why', ({ farm, active, pause }) => {
  const { longBreak, pageCover } = shown();
  // Narrows the type; a running scene with readable breaks does have the section.
  if (!longBreak) throw new Error('no breaks');
  const modules = { ...longBreak.modules, farm: { ...longBreak.modules.farm, ...farm } };
  expect(projectFarmPause({ longBreak: { modules }, pageCover: { ...pageCover, active } })).toEqual(pause);
});

test('tells who works on the game page, for which village, and who waits', () => {
  // Village '18' is missing from the list below, so that waiter keeps its id but gets no name.
  // VILLAGE_STATISTICS is a label without an entry in the table, so its module and action are
  // null.
  const lockSnapshot: PageLockSnapshot = {
    holder: { label: 'MILITARY', priority: 'NORMAL', context: { villageId: '17' }, startedAt: NOW - 9 },
    waiters: [
      { label: 'NPC run-now', priority: 'HIGH', context: { villageId: '18' } },
      { label: 'VILLAGE_STATISTICS', priority: 'BACKGROUND', context: null },
    ],
  };
  // The spaces are there to be trimmed: the holder is shown as 'Hill'.
  const villages = [{ id: '17', name: ' Hill ' }];
  const moment = { lockSnapshot, villages, expectedHoldMs: () => 60_000, breakEndsAt: NOW + 1, now: NOW };

  expect(projectExecutionSnapshot(moment)).toMatchObject({
    available: true,
    holder: { module: 'military', action: 'visit', villageId: '17', villageName: 'Hill', expectedMs: 60_000 },
    waiters: [
      { module: 'npc', action: 'manual', priority: 'HIGH', villageId: '18', villageName: null },
      { module: null, action: null, label: 'VILLAGE_STATISTICS', villageId: null, villageName: null },
    ],
    longBreak: { active: true, until: NOW + 1 },
  });

  const nameless: PageLockSnapshot = {
    holder: { label: 'LIVE_STATUS', priority: 'BACKGROUND', context: null, startedAt: NOW },
    waiters: [],
  };
  // The break now ends exactly at now and is no longer shown. expectedMs is null although
  // expectedHoldMs would answer 60_000, because the label has no module.
  expect(projectExecutionSnapshot({ ...moment, lockSnapshot: nameless, breakEndsAt: NOW })).toMatchObject({
    holder: { module: null, label: 'LIVE_STATUS', expectedMs: null },
    longBreak: null,
  });
  // A lookup in a plain object would find the inherited constructor property here; the Map knows
  // only its own keys.
  expect(describeLockLabel('constructor')).toEqual({ module: null, action: null });
});

test('shows a wake until its time has come', () => {
  // The empty taskId is dropped as falsy, while a visitAt of 0 is kept, since only undefined
  // removes it.
  const wake = { at: NOW + 1, reason: 'visit', taskId: '', visitAt: 0 };
  const known = { at: NOW + 1, reason: 'visit', villageId: null, buildingType: null, visitAt: 0 };
  expect(projectNextWake(() => wake, NOW)).toEqual(known);
  // Now equals the wake's time, which already counts as come.
  expect(projectNextWake(() => wake, NOW + 1)).toBeNull();
  expect(projectNextWake(fail, NOW)).toBeNull();
});
