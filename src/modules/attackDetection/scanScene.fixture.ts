/*
 * Sets up the attack-detection runtime with an in-memory game behind its page functions. A test
 * changes `game`, calls `scan`, and then looks at the answer and at `seen`, where the stubs note
 * what the runtime did. The page stubs work out their answers from `game` at each call, so changes
 * between two scans take effect without a new scene. Config, feed, registry and alerts come from
 * the real factories.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createConfig } from '../../config/config.ts';
import type { ActivityInput } from '../../core/activityEntry.ts';
import { createActivityFeed } from '../../core/activityFeed.ts';
import { UNRECORDED_HEALTH } from '../../core/collaborators.fixture.ts';
import type { IncomingAttack, IncomingAttackRecord } from '../../game/attackRecord.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { lazy } from '../../utils/lazy.ts';
import { createTelegramNotifier } from '../notifications/telegramNotifier.ts';
import { createOwnerAlert } from '../pageSafety/ownerAlert.ts';
import { type AttackDetectionDeps, createAttackDetectionRuntime } from './attackDetectionRuntime.ts';
import { attackWith } from './attacks/attack.fixture.ts';
import { createAttackRegistry } from './attacks/attackRegistry.ts';
import type { AttackPages } from './page/attackPages.ts';
import { createListOf } from './scan/list.fixture.ts';

const URL = 'https://ts1.example.test/dorf1.php';

/** The runtime over a game of two villages without a browser. A test may swap any of `pages` and `deps.registry`. */
export function createScanScene(changes: Partial<AttackDetectionDeps> = {}) {
  const config = createConfig({});
  const feed = createActivityFeed();
  // `activeId` is the village open in the game, and `switchVillage` moves it. An empty string
  // stands for no village known to be open.
  const game = { incoming: [] as Partial<IncomingAttack>[], activeId: '1', isDodgeWaiting: false };
  const seen = {
    listsOpened: 0,
    passiveBlocks: [] as (string | null)[],
    messages: [] as number[],
    warnings: [] as string[],
    offered: [] as IncomingAttackRecord[],
    counted: 0,
    cancelled: [] as string[],
    activity: [] as ActivityInput[],
    activeScans: 0,
    getThrough: null as boolean | null,
  };
  // Filters after `attackWith`, so the village is judged on the finished attack and not on the
  // partial one a test wrote.
  const attacksOn = (id: string) => game.incoming.map(attackWith).filter((one) => one.targetVillageDid === id);
  const pages: AttackPages = {
    detectAuthRequired: async () => null,
    classifyPage: async () => ({ state: 'GAME_READY', url: URL }),
    ensureAuthenticatedGameWorld: async () => ({ success: true, reason: null, state: 'GAME_READY' }),
    captureDocumentBeforeScan: async () => null,
    // Notes each blocked reason, null included, and answers `reload` for a reason and `passive`
    // for null. The document it reports has the same load time and village 1 at every call,
    // whatever `activeId` says.
    async obtainFreshAttackScanPage(_page, _before, { blockedReason }) {
      seen.passiveBlocks.push(blockedReason);
      return {
        success: true,
        via: blockedReason ? 'reload' : 'passive',
        document: { timeOrigin: 1, activeVillageId: '1' },
      };
    },
    // The flag follows from the attacks, so a test need not set it. An attack on any village but 1
    // or 2 shows up nowhere in the sidebar.
    scrapeSidebarVillageCandidates: async () => ({
      success: true,
      villages: ['1', '2'].map((villageId) => ({
        villageId,
        villageName: `Village ${villageId}`,
        villageCoords: { x: 0, y: 0 },
        attackPresent: attacksOn(villageId).length > 0,
      })),
    }),
    // Must move `activeId`: the check of the active village, the movement count and the attack
    // list all read it afterwards.
    async switchVillage(_page, villageId) {
      game.activeId = villageId;
      return { success: true, clicked: true, villageId, reason: 'activated', presses: 1 };
    },
    navigateToVillageView: async () => ({ ok: true, clicked: false, url: URL }),
    verifyActiveVillageIsExpected: async (_page, id) => id === game.activeId,
    // With an empty `activeId` this is false, and so is the check above for a real id: the right
    // village is not confirmed, yet no other one is known to be open.
    isOtherVillageOpen: async (_page, id) => game.activeId !== '' && game.activeId !== id,
    // Comes from the same source as the sidebar flag and the list, so the three agree until a test
    // swaps one of them.
    scrapeVillageMovementAttackCount: async () => ({ success: true, count: attacksOn(game.activeId).length }),
    scrapeVillageSnapshot: async () => ({ success: false, reason: 'no stock' }),
    async openIncomingAttacksOverview() {
      seen.listsOpened += 1;
      return { success: true };
    },
    hasRallyPointIncomingTables: async () => true,
    // Hands over a function and not an array, so the list can follow `game` up to the moment it is
    // read.
    createListPager: () => createListOf(() => attacksOn(game.activeId)),
  };
  // The registry writes to a temporary directory of its own for each scene, which keeps stored
  // attacks from leaking between tests.
  const deps: AttackDetectionDeps = {
    config,
    pages,
    registry: createAttackRegistry(lazy(() => mkdtempSync(join(tmpdir(), 'attacks-')))),
    session: { ensureWorkerSession: async () => true, runLoginFlow: async () => true },
    notifier: {
      // Keeps the number of attacks, then lets the real notifier answer for an empty list, so that
      // the runtime gets a reply of the real form.
      notifyNewIncomingAttacksForVillage(attacks, options) {
        seen.messages.push(attacks.length);
        return createTelegramNotifier(config).notifyNewIncomingAttacksForVillage([], options);
      },
    },
    healthRecorder: UNRECORDED_HEALTH,
    getSelectedGameWorldUrl: () => URL,
    isBotRunning: () => true,
    // Reads `game` at each call, so a test can let a dodge start waiting between scans or during
    // one.
    hasCriticalWaiter: () => game.isDodgeWaiting,
    getAutoDodgeSnapshot: () => ({ reservations: [] }),
    shouldForceActiveScan: () => false,
    lacksDodgeJob: () => false,
    observePassiveVillagePage: async () => null,
    onScanRecorded() {},
    emitNewAttackEvent() {},
    scheduleAutoDodgeJob: (attack) => seen.offered.push(attack),
    onAttackDetected: () => seen.counted++,
    onAttackRead() {},
    onAttackCancelled: (key) => seen.cancelled.push(key),
    onActiveScanRecorded: () => seen.activeScans++,
    // Holds only the latest value, unlike the lists beside it; null means that the runtime has not
    // reported yet.
    noteScansGetThrough: (getThrough) => (seen.getThrough = getThrough),
    recordActivity: (entry) => seen.activity.push(entry),
    // The alert logic is the real one; only the sending is replaced, and each text lands in
    // `seen.warnings`.
    createAlert: (definition) =>
      createOwnerAlert(definition, {
        feed,
        async sendMessage(text) {
          seen.warnings.push(text);
          return { success: true, partial: false };
        },
      }),
    ...changes,
  };
  // Created after `changes` are spread over the defaults, so a test's own dependencies are in
  // place from the start.
  const runtime = createAttackDetectionRuntime(deps);

  /** Answers all that the runtime then says of itself. */
  async function scan() {
    // The page has nothing but `url`, so whatever else the runtime wants from the game has to go
    // through `pages`.
    await runtime.runAttackDetectionQueueCycle({ url: () => URL } as GamePage);
    // Alerts settle apart from the cycle; without this wait a test could look at `seen.warnings`
    // too early.
    await runtime.whenAlertsSettled();
    const { attacks } = runtime.getAttackGroupsRaw();
    return { ...runtime.getAttackDetectionStatus(), ...runtime.getAttackDetectionCadenceStatus(), attacks };
  }

  return { config, game, pages, deps, seen, feed, runtime, scan };
}
