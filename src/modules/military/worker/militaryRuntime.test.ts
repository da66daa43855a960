/*
 * Tests the military runtime from the outside, by waking it and looking at which buildings were
 * opened and which amounts were pressed. A scene joins a real state store in a temporary folder, a
 * real page lock and a real visit coordinator to a small imitation of the game. Each imitated step
 * appends to one shared list, which most tests compare as a whole. Tests change the scene's
 * functions or flags before a wake, or in the midst of one, and each test builds its own scenes,
 * so no state passes between them.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import type { VillageRecord } from '../../../config/village.ts';
import { NEVER_RESERVED, UNRECORDED_HEALTH } from '../../../core/collaborators.fixture.ts';
import { createPageLock } from '../../../core/pageLock.ts';
import { createVillageVisitCoordinator } from '../../../core/villageVisits.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { writeJsonFile } from '../../storage/jsonFile.ts';
import {
  BARRACKS,
  inMinutes,
  NOW,
  pageWith,
  planned,
  STABLE,
  storeInTemporaryFolder,
  trainingVillage,
} from '../military.fixture.ts';
import type { TrainingPageSide } from '../page/pageSide.ts';
import { createMilitaryRuntime } from './militaryRuntime.ts';
import type { MilitaryRuntimeDeps } from './runtimeDeps.ts';

type Scene = ReturnType<typeof sceneOf>;

/**
 * Village, building type and building id, joined as the store joins them. If the form differed,
 * entry() would find nothing.
 */
const KEY = '1|barracks|19';
const TWO_BUILDINGS = { trainingBuildings: [BARRACKS, STABLE] };

/** A game that takes every order, and whose steps a test replaces one by one. */
function sceneOf(villages: VillageRecord[] = [trainingVillage('1')]) {
  const config = { ...createConfig({}), villages };
  const { states, file } = storeInTemporaryFolder();
  // The queue is in seconds, typed is the last amount entered, and ignores is the number of
  // presses the game will swallow. The net crop starts out ten minutes old.
  const game = { isOn: true, activeId: '1', queue: 0, typed: 0, ignores: 0, waiter: false, netCropAt: inMinutes(-10) };
  const steps: string[] = [];
  const side: TrainingPageSide = {
    url: () => '',
    async open({ type }, { route }) {
      // Opening without a route is a fresh visit and begins with an empty queue. Opening with one
      // is the second look at an order, so the queue must stay for the order to be found.
      if (!route) Object.assign(game, { queue: 0 });
      steps.push(route ? 'reopen' : `${game.activeId} ${type}`);
      return { success: true, via: 'quick-link' };
    },
    read: async () => pageWith(game.queue),
    readAfterPress: async () => pageWith(game.queue),
    async enterAmount({ amount }) {
      game.typed = amount;
      return { success: true, clicked: true, retried: false, verifiedAmount: String(amount) };
    },
    moveToTrainButton: async () => true,
    isAsEntered: async () => true,
    async pressTrainButton() {
      steps.push(`press ${game.typed}`);
      game.ignores -= 1;
      // The counter has already gone down by one, so 0 takes the first press and 1 swallows it but
      // takes the second. Each unit adds 300 seconds: a press of 48 makes the queue 14,400 seconds
      // long.
      if (game.ignores < 0) game.queue += game.typed * 300;
      return true;
    },
    // Every navigation is reported as having happened, so by default a press is judged at once on
    // the page that follows it.
    armWatch: () => ({ settle: async () => ({ navigated: true }) }),
  };
  const deps: MilitaryRuntimeDeps = {
    config,
    states,
    isBotRunning: () => true,
    getIsMilitaryEnabled: () => game.isOn,
    getIsBuildEnabled: () => false,
    getNextBuildCost: () => null,
    recordAccountTribe: () => ({ ok: true, written: false, reason: null }),
    usage: { reportUsage: vi.fn(), reportMilitaryOrderConfirmed: vi.fn(), reportTrainingPageObservation: vi.fn() },
    onTrainingPageRead: vi.fn(),
    ensureSession: async () => true,
    navigation: {
      async activateVillageForWorker(_, village) {
        game.activeId = village.id;
        return { ...config, ...village, currentVillage: village, villageSwitchReason: 'already-active' };
      },
      async navigateToVillageView(_, view) {
        // The resource view counts as clicked only from its second opening on, and only then does
        // the net crop become fresh. That imitates a view which was already showing and therefore
        // brought no new figures.
        const clicked = steps.includes('resource');
        if (clicked && view === 'resource') game.netCropAt = inMinutes(0);
        steps.push(view);
        return { ok: true, clicked, url: '' };
      },
      getCurrentActiveVillageId: async () => game.activeId,
    },
    // The runtime works through this imitation, which is why an empty object can stand in for the
    // game page below.
    pageSideOf: () => side,
    pageLock: { withPageLock: createPageLock().withPageLock, hasWaiterAbove: () => game.waiter },
    canStartPageHold: NEVER_RESERVED,
    healthRecorder: { ...UNRECORDED_HEALTH, recordError: vi.fn() },
    observePassiveVillagePage: async () => ({ ok: false, reason: 'not-a-village-view' }),
    getNetCrop: () => ({ netCrop: 60, netCropObservedAt: game.netCropAt }),
    readDataHub: () => ({ ok: false, reason: 'missing' }),
    // Kept in step with the active village, so the runtime's hint and the imitated page don't
    // contradict each other.
    getActiveVillageIdHint: () => game.activeId,
    villageVisitCoordinator: createVillageVisitCoordinator({ isCombineVillageVisitsOn: () => true, config }),
    requestVillageVisitWake: vi.fn(),
    isOnMilitaryLongBreak: () => false,
  };
  const runtime = createMilitaryRuntime(deps);
  const wake = () => runtime.runMilitaryQueueCycle({} as GamePage, { signal: new AbortController().signal });
  // The entry is read from the store at each call, so a test sees what the last wake has written.
  return { config, deps, game, side, steps, file, wake, entry: () => states.readAllBuildingStates().buildings?.[KEY] };
}

/** Something happens while the pointer travels to the button. */
const onTheWay = ({ side }: Scene, happen: () => unknown) => {
  // This moment lies after the amount was entered and before the last checks, where a changed
  // setting must still prevent the press.
  side.moveToTrainButton = async () => {
    happen();
    return true;
  };
};
const setVillage = (scene: Scene, military: Parameters<typeof trainingVillage>[1]) => {
  // The list is replaced in the config that the runtime already holds, as if the owner had saved
  // new settings during the visit.
  scene.config.villages = [trainingVillage('1', military)];
};

beforeEach(() => {
  // Only the date is faked; real timers keep running, so awaited work isn't held up.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
  for (const stream of ['log', 'warn', 'error'] as const) vi.spyOn(console, stream).mockImplementation(() => {});
});
afterEach(() => vi.useRealTimers());

describe('a visit', () => {
  test.each<[string, (scene: Scene) => unknown]>([
    ['MILITARY goes off', (scene) => onTheWay(scene, () => Object.assign(scene.game, { isOn: false }))],
    ['the village goes off', (scene) => onTheWay(scene, () => setVillage(scene, { enabled: false }))],
    ['the village goes to dry-run', (scene) => onTheWay(scene, () => setVillage(scene, { mode: 'dry-run' }))],
    ['the building goes off', (scene) => onTheWay(scene, () => setVillage(scene, { trainingBuildings: [STABLE] }))],
    [
      'the building gets another unit',
      (scene) => onTheWay(scene, () => setVillage(scene, { trainingBuildings: [{ ...BARRACKS, unitId: '2' }] })),
    ],
    ['the village must keep more crop', (scene) => onTheWay(scene, () => setVillage(scene, { cropThreshold: 60 }))],
    [
      'another building gets its share',
      (scene) => onTheWay(scene, () => setVillage(scene, { resourceShares: { 'stable:20': 50 } })),
    ],
    ['the whole bot runs dry', ({ config }) => Object.assign(config, { mode: 'dry-run' })],
    ['the button is out of reach', ({ side }) => Object.assign(side, { moveToTrainButton: async () => false })],
    [
      'the field shows another amount',
      ({ side }) => Object.assign(side, { enterAmount: async () => ({ success: false, reason: 'x' }) }),
    ],
    ['no net crop is known', ({ deps }) => Object.assign(deps, { getNetCrop: () => ({ netCrop: null }) })],
    ['its states are unreadable', ({ file }) => writeJsonFile(file, [])],
  ])('presses nothing and counts no failure when %s', async (_, arrange) => {
    const scene = sceneOf();
    arrange(scene);
    await scene.wake();
    // The fallback to 0 is for the case with unreadable states, where no entry can be found. Steps
    // other than presses are allowed, since many of these cases stop only after the building was
    // opened.
    expect([scene.steps.filter((step) => step.startsWith('press')), scene.entry()?.failedVisits ?? 0]).toEqual([[], 0]);
  });

  test('is soon followed by another when the owner changes the settings meanwhile', async () => {
    // A threshold of 60 uses up the whole net crop of 60, so the first visit can't train.
    const scene = sceneOf([trainingVillage('1', { cropThreshold: 60 })]);
    const { read } = scene.side;
    // The original read is kept, so that its replacement can change the settings and still return
    // the page. The visit thus plans with the old threshold while the new one is already in the
    // config.
    scene.side.read = () => {
      setVillage(scene, {});
      return read();
    };
    await scene.wake();
    expect(scene.steps).toEqual(['1 barracks']);
    // No time has passed, yet the building is visited again, because the settings changed during
    // the first visit.
    await scene.wake();
    expect(scene.steps).toEqual(['1 barracks', '1 barracks', 'press 48']);
    vi.setSystemTime(NOW + 60_000);
    await scene.wake();
    // A minute later nothing has changed, so the list keeps its three steps and the quick return
    // isn't repeated.
    expect(scene.steps).toHaveLength(3);
  });

  // Each row gives a case, its arrangement, the steps after the first opening, and the stored
  // number of failed visits. Where the page shows the queue without the order, a second press
  // follows; where the page can't be relied on, there is only the reopening. In the retry rows the
  // first 48 units use 48 of the 60 net crop, which leaves 12 for the second press. Two vain
  // presses in one visit still count as one failure.
  test.each<[string, (scene: Scene) => unknown, string, number]>([
    ['is taken', () => {}, 'press 48', 0],
    [
      'is taken at the second press, less the upkeep of the first',
      ({ game }) => Object.assign(game, { ignores: 1 }),
      'press 48,reopen,press 12',
      0,
    ],
    ['is never taken', ({ game }) => Object.assign(game, { ignores: 9 }), 'press 48,reopen,press 12,reopen', 1],
    [
      'brings no new page',
      ({ side }) => Object.assign(side, { armWatch: () => ({ settle: async () => ({ navigated: false }) }) }),
      'press 48,reopen',
      1,
    ],
    [
      'is looked for on a page that did not open again',
      ({ side }) => {
        // The original open is kept because the first opening must succeed; only the one with a
        // route fails.
        const { open } = side;
        side.open = async (building, options) => {
          const opened = await open(building, options);
          return options.route ? { success: false, reason: 'quick-link-arrival-not-confirmed' } : opened;
        };
        // The queue looks empty here, but on a page that didn't open again this proves nothing, so
        // no second press may follow.
        side.readAfterPress = async () => pageWith(0);
      },
      'press 48,reopen',
      1,
    ],
    [
      'leaves a page that cannot be read',
      ({ side }) => Object.assign(side, { readAfterPress: async () => null }),
      'press 48,reopen',
      1,
    ],
    [
      'is being proven when MILITARY goes off',
      ({ side, game }) =>
        Object.assign(side, {
          // One expression switches MILITARY off and also yields an empty queue, since
          // Number(false) is 0. The order is therefore not found, yet there is neither a retry nor
          // a failed visit.
          readAfterPress: async () => pageWith(Number(Object.assign(game, { isOn: false }).isOn)),
        }),
      'press 48,reopen',
      0,
    ],
  ])('whose order %s', async (_, arrange, steps, failedVisits) => {
    const scene = sceneOf();
    arrange(scene);
    await scene.wake();
    // The first step is the plain opening of the building, the same in each row, so it's cut off.
    expect([scene.steps.slice(1).join(), scene.entry()?.failedVisits]).toEqual([steps, failedVisits]);
  });

  // The first two reasons concern one building, so the second is tried as well. The third ends the
  // cycle after one attempt. In each row the barracks is planned again in 60 minutes.
  test.each([
    ['building-absent', 2, 'unbuilt'],
    ['village-centre-slot-open-failed', 2, 'unopened'],
    ['village-centre-unavailable', 1, 'unopened'],
  ])('that meets "%s" tries %i of two buildings, and plans the next one as "%s"', async (reason, tried, planned) => {
    const { side, wake, entry } = sceneOf([trainingVillage('1', TWO_BUILDINGS)]);
    side.open = vi.fn(async () => ({ success: false as const, reason }));
    await wake();
    expect(side.open).toHaveBeenCalledTimes(tried);
    expect(entry()?.schedule).toMatchObject({ needVisitAt: inMinutes(60), reason: planned });
  });

  test('that ends at a building which never opens keeps the others waiting only once', async () => {
    const { side, steps, wake } = sceneOf([trainingVillage('1', TWO_BUILDINGS)]);
    const { open } = side;
    side.open = async (building, options) =>
      building.type === 'barracks' ? { success: false, reason: 'village-centre-unavailable' } : open(building, options);
    await wake();
    // The barracks fails and ends the cycle, so the stable isn't even tried in the first wake.
    expect(steps).toEqual([]);
    // An hour later the barracks may be tried again and would fail again. The stable must be
    // reached all the same, which requires that it isn't left behind the barracks a second time.
    vi.setSystemTime(NOW + 3_600_000);
    await wake();
    expect(steps).toContain('1 stable');
  });

  test('takes an old net crop from the hub, or else from a resource view that has come anew', async () => {
    const known = sceneOf();
    const unknown = sceneOf();
    // The hub's 9 differs from the scene's 60, so the amount pressed shows which source was used.
    known.deps.readDataHub = vi.fn().mockReturnValue({ ok: true, value: 9, ageMs: 0, source: {} });
    for (const { game, wake } of [known, unknown]) {
      // Forty minutes is too old for either scene to use the figure that it already has.
      game.netCropAt = inMinutes(-40);
      await wake();
    }
    expect(known.steps).toEqual(['1 barracks', 'press 9']);
    // The first resource view brings nothing new, so the runtime goes to the building view and
    // back. Only that return renews the net crop, and the usual 48 follow.
    expect(unknown.steps).toEqual(['resource', 'building', 'resource', '1 barracks', 'press 48']);
  });
});

describe('a wake', () => {
  const three = () => sceneOf(['1', '2', '3'].map((id) => trainingVillage(id)));
  // Plain openings are the steps that begin with a digit, the village id. Presses, reopenings and
  // views fall away, and a wake without visits gives an empty text.
  const visited = ({ steps }: Scene) => steps.filter((step) => /^\d/.test(step)).join();

  test('begins with the village that is shown, outlives one that throws, and names the next visit', async () => {
    const scene = three();
    scene.game.activeId = '3';
    // The reading fails only while village 1 is active, which is the middle one of the three
    // visited.
    scene.side.read = async () => (scene.game.activeId === '1' ? JSON.parse('') : pageWith(0));
    const nextVisit = { villageId: '2', buildingType: 'barracks', visitReason: 'queue' };
    // The delay is 1,800,000 ms, or 30 minutes, and belongs to village 2. The order below shows
    // that it was still visited after the failure in village 1.
    expect(await scene.wake()).toEqual({ nextDelayMs: 1_800_000, nextLabel: 'training visit', nextVisit });
    expect(visited(scene)).toBe('3 barracks,1 barracks,2 barracks');
  });

  test('gives way to a dodge between villages, and to urgent work between buildings', async () => {
    const dodging = three();
    const deferral = { deferred: true, retryAtMs: NOW + 5_000, retryInMs: 5_000, reservation: { endAt: NOW } };
    // The first request for the page is granted and the later ones are deferred. One village is
    // therefore visited, and the wake returns the deferral's 5,000 ms as its delay.
    dodging.deps.canStartPageHold = vi.fn().mockImplementationOnce(NEVER_RESERVED).mockReturnValue(deferral);
    expect([await dodging.wake(), visited(dodging)]).toMatchObject([
      { nextDelayMs: 5_000, deferred: true },
      '1 barracks',
    ]);

    const urged = sceneOf([trainingVillage('1', TWO_BUILDINGS), trainingVillage('2')]);
    urged.game.waiter = true;
    // The waiting work doesn't prevent the first building, but it does keep the wake from the
    // stable and from the second village.
    expect([await urged.wake(), visited(urged)]).toMatchObject([{ yielded: true }, '1 barracks']);
  });

  test('without a session ends, and counts as a failure', async () => {
    const scene = three();
    scene.deps.ensureSession = vi.fn(async () => false);
    await scene.wake();
    // Three villages are due, but the missing session ends the wake at once instead of being asked
    // for again at each of them.
    expect(scene.deps.ensureSession).toHaveBeenCalledOnce();
    expect(scene.deps.healthRecorder.recordError).toHaveBeenCalledWith('military', 'SESSION_UNAVAILABLE');
  });

  // Only the first row leaves everything as it was, and only there is the village visited early.
  // Each other row takes away one condition for joining the farm's visit.
  test.each<[string, (scene: Scene) => unknown, string]>([
    ['that the page still shows', () => {}, '1 barracks'],
    ['more than a minute ago', () => vi.advanceTimersByTime(70_000), ''],
    ['for another one', ({ game }) => Object.assign(game, { activeId: '2' }), ''],
    ['while urgent work waits', ({ game }) => Object.assign(game, { waiter: true }), ''],
    ['before a long break', ({ deps }) => Object.assign(deps, { isOnMilitaryLongBreak: () => true }), ''],
  ])('after the farm has left a nearly due village %s visits "%s"', async (_, arrange, expected) => {
    const scene = sceneOf();
    // The visit is planned four minutes ahead, so it isn't due by itself. Anything visited below
    // comes from the farm's visit having just ended.
    scene.deps.states.recordBuildingSchedule(KEY, planned({ needVisitAt: inMinutes(4) }).schedule);
    scene.deps.villageVisitCoordinator.noteVisitEnded({ module: 'farm', villageId: '1', at: NOW });
    // The wake is requested as soon as the farm's visit ends, before the row changes anything. The
    // conditions are thus tested at the wake itself.
    expect(scene.deps.requestVillageVisitWake).toHaveBeenCalledOnce();
    arrange(scene);
    await scene.wake();
    expect(visited(scene)).toBe(expected);
  });
});
