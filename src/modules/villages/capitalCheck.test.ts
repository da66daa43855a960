/*
 * Runs the capital check with its real queue, page lock, reservation gate and marking step; the
 * profile lookup, the look at the page, the list reconcile and the console are mocked. Each test
 * starts from two villages with village 1 marked as the capital. A successful check replaces the
 * array in config.villages, so the marks are read from config again afterwards. The readiness test
 * needs no check and works on copies of the same villages.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { VillageRecord } from '../../config/village.ts';
import { createPageLock } from '../../core/pageLock.ts';
import { createPageReservationGate } from '../../core/reservationGate.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { resolveCapitalReadiness } from './capital.ts';
import { type CapitalDiscovery, createCapitalCheckRuntime } from './capitalCheck.ts';
import { buildSafeDefaultVillage } from './defaultVillage.ts';
import { createProvenCapital } from './provenCapital.ts';

/**
 * An empty object is enough, since the page is only handed on to mocks.
 */
const PAGE = {} as GamePage;
const proven = (capitalId: string): CapitalDiscovery => ({ success: true, capitalId, reason: null });

let config: { villages: VillageRecord[] };
let world: string;
const discoverCapital = vi.fn();
const observeLoadedPage = vi.fn();
const reconcileLatest = vi.fn();

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  world = 'https://ts1.example.com';
  config = {
    villages: [
      { ...buildSafeDefaultVillage('1', 'Oakford'), isCapital: true },
      buildSafeDefaultVillage('2', 'Millbrook'),
    ],
  };
  // The reset also drops earlier calls, so a call count covers one test only. By default the
  // lookup proves village 2, which is listed but not marked.
  discoverCapital.mockReset().mockResolvedValue(proven('2'));
  observeLoadedPage.mockReset().mockResolvedValue(null);
  reconcileLatest.mockReset();
});

function createCheck(gate = createPageReservationGate()) {
  const { discoverCapitalAgainstLiveVillages, applyProvenCapital } = createProvenCapital({
    config,
    discoverCapital,
    observeLoadedPage,
    reconcileLatest,
  });
  return createCapitalCheckRuntime({
    discoverCapital: discoverCapitalAgainstLiveVillages,
    applyProvenCapital,
    // Read through a function, so that a test can switch the world while a check is under way.
    getSelectedGameWorldUrl: () => world,
    withPageLock: createPageLock().withPageLock,
    canStartPageHold: gate.forKey('VILLAGE_CAPITAL'),
  });
}

const capitals = () => config.villages.filter(({ isCapital }) => isCapital).map(({ id }) => id);

test('the proven capital is marked, also one that the list learns of only now', async () => {
  // The failed look at the page is only logged. The reconcile still runs and adds village 3 before
  // the lookup, so the marking step finds it in the list.
  observeLoadedPage.mockRejectedValue(new Error('page closed'));
  reconcileLatest.mockImplementation(() => config.villages.push(buildSafeDefaultVillage('3', 'Stonehill')));
  discoverCapital.mockResolvedValue(proven('3'));
  const check = createCheck();
  expect(await check.runCapitalCheckQueueCycle(PAGE)).toEqual({
    ok: true,
    capitalId: '3',
    previousCapitalId: '1',
    changed: true,
  });
  // Read before the second run, because the mocked reconcile then adds another row with id 3.
  expect(capitals()).toEqual(['3']);
  expect(await check.runCapitalCheckQueueCycle(PAGE)).toMatchObject({ ok: true, changed: false });
});

// The rows fail at different steps: village 7 is proven but refused when it is to be marked, the
// missing link is the lookup's own answer, the world differs once the lookup is back, and the
// thrown error ends the queue task.
test.each([
  { reason: 'capital-not-in-village-list', discovery: () => proven('7') },
  {
    reason: 'profile-link-not-found',
    discovery: () => ({ success: false, capitalId: null, reason: 'profile-link-not-found', diagnostic: 'no link' }),
  },
  {
    reason: 'world-changed',
    discovery: () => {
      world = 'https://ts2.example.com';
      return proven('2');
    },
  },
  {
    reason: 'queue-task-failed',
    discovery: () => {
      throw new Error('page closed');
    },
  },
])('$reason leaves the capital as it was', async ({ reason, discovery }) => {
  // The async wrapper turns the throwing row into a rejected promise.
  discoverCapital.mockImplementation(async () => discovery());
  expect(await createCheck().runCapitalCheckQueueCycle(PAGE)).toMatchObject({ ok: false, reason });
  expect(capitals()).toEqual(['1']);
});

test('one check at a time, and none without a page or against a planned dodge', async () => {
  const gate = createPageReservationGate();
  const check = createCheck(gate);
  // Not awaited yet: the call runs at once up to its first await, so the busy flag is already set
  // when the second call comes.
  const first = check.runCapitalCheckQueueCycle(PAGE);
  expect(await check.runCapitalCheckQueueCycle(PAGE)).toEqual({ ok: false, reason: 'refresh-in-progress' });
  expect((await first).ok).toBe(true);
  expect(await check.runCapitalCheckQueueCycle(null)).toEqual({ ok: false, reason: 'no-active-page' });

  // The conflict begins at the very moment that is asked about, which leaves no room for a hold.
  gate.setConflictFinder(({ now }) => ({ jobKey: 'dodge', startAt: now, endAt: now + 60_000 }));
  const refused = await check.runCapitalCheckQueueCycle(PAGE);
  expect(refused).toEqual({ ok: false, reason: 'dodge-reserved', retryAtMs: expect.any(Number) });
  // Only the first of the four calls got as far as the lookup; the others were refused before it.
  expect(discoverCapital).toHaveBeenCalledOnce();
});

test.each<{ capitals: string[]; ready: object }>([
  { capitals: ['2'], ready: { ready: true, status: 'ready', did: '2', reason: null } },
  { capitals: [], ready: { ready: false, status: 'capital-not-found' } },
  {
    capitals: ['1', '2'],
    ready: {
      status: 'capital-not-unique',
      reason: 'Multiple villages are marked isCapital:true (1, 2); expected exactly one',
    },
  },
])('with $capitals marked, the capital is $ready', ({ capitals, ready }) => {
  // The marks are set anew on copies, so an empty list also takes the mark from village 1.
  const villages = config.villages.map((village) => ({ ...village, isCapital: capitals.includes(village.id) }));
  expect(resolveCapitalReadiness({ villagesReady: true, villages })).toMatchObject(ready);
  // The loading state wins over the marks, even in the row with exactly one capital.
  expect(resolveCapitalReadiness({ villagesReady: false, villages }).status).toBe('villages-not-ready');
});
