/*
 * Connects the runtime that scans for attacks with the pages it reads, the alerts it raises and
 * the dodging it sets off. What a scan finds goes out through callbacks, to usage and health on
 * one side and to the scheduler in `dodge` on the other, so that half has to be composed first.
 * Steps of the computer's clock come back from there through `onClockSet`. The worker, the status
 * and the returned methods share one runtime.
 */
import type { BotWorker } from '../application/botWorker.ts';
import { createAttackStatus } from '../control/status/attackStatus.ts';
import { activityFeed, recordActivity } from '../core/activityFeed.ts';
import { emitNewAttackEvent } from '../core/newAttackEvents.ts';
import { pageLock } from '../core/pageLock.ts';
import { TASK_PRIORITIES } from '../core/tasks.ts';
import {
  type AttackDetectionDeps,
  createAttackDetectionRuntime,
} from '../modules/attackDetection/attackDetectionRuntime.ts';
import { createAttackDetectionWorker } from '../modules/attackDetection/attackDetectionWorker.ts';
import { log } from '../modules/attackDetection/log.ts';
import { createAttackPages } from '../modules/attackDetection/page/attackPages.ts';
import type { TelegramNotifier } from '../modules/notifications/telegramNotifier.ts';
import { isUnidentifiedOverlayShown } from '../modules/pageSafety/gameDialogs.ts';
import { refuseIfPageCovered } from '../modules/pageSafety/installedGuard.ts';
import { createOwnerAlert } from '../modules/pageSafety/ownerAlert.ts';
import { reportUnidentifiedDialogUntouched } from '../modules/pageSafety/untouchedDialog.ts';
import type { composeAutoDodge } from './autoDodge.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';

/**
 * The members not picked out by name, such as `notifier` and `registry`, reach the runtime
 * together as `defence`.
 */
export type AttackDetectionSurroundings = {
  foundation: Foundation;
  hub: Hub;
  game: Game;
  dodge: Pick<ReturnType<typeof composeAutoDodge>, 'scheduler' | 'scheduleAutoDodgeJob' | 'noteArrival' | 'onClockSet'>;
  notifier: TelegramNotifier;
} & Pick<AttackDetectionDeps, 'registry' | 'observePassiveVillagePage'>;

/** The half of the defence that watches for attacks. */
export function composeAttackDetection({ foundation, hub, game, dodge, ...defence }: AttackDetectionSurroundings) {
  const { config, switches, getSelectedGameWorldUrl } = foundation;
  const { session, pageCoverGuard } = game;
  const { scheduler } = dodge;
  // Handed to both the worker and the status, so what is shown and what is run go by the same
  // gate.
  const isEnabled = switches.MODULE_EXECUTION_GATES.attackDetection;

  const runtime = createAttackDetectionRuntime({
    ...defence,
    config,
    session,
    recordActivity,
    emitNewAttackEvent,
    createAlert: (definition) =>
      createOwnerAlert(definition, { feed: activityFeed, sendMessage: defence.notifier.sendTelegramMessageToAll }),
    getSelectedGameWorldUrl,
    pages: createAttackPages({
      config,
      session,
      getSelectedGameWorldUrl,
      navigation: game.navigation,
      lostPage: game.lostPage,
      pageSafety: { refuseIfPageCovered, isUnidentifiedOverlayShown, reportUnidentifiedDialogUntouched },
      onUnidentifiedOverlay: (details) => pageCoverGuard.reportSuspect('ad-unidentified-overlay', details),
    }),
    isBotRunning: foundation.isBotRunning,
    hasCriticalWaiter: () => pageLock.hasWaiterAbove(TASK_PRIORITIES.HIGH),
    shouldForceActiveScan: pageCoverGuard.isResuming,
    onActiveScanRecorded: pageCoverGuard.noteActiveAttackScan,
    noteScansGetThrough: game.lostPage.noteScansGetThrough,
    healthRecorder: hub.healthRecorder,
    onScanRecorded: hub.publishers.publishAttackScan,
    onAttackDetected: ({ targetVillageDid }) =>
      hub.usage.reportUsage('attacksDetected', { villageId: targetVillageDid }),
    getAutoDodgeSnapshot: scheduler.getAutoDodgeSchedulerSnapshot,
    scheduleAutoDodgeJob: dodge.scheduleAutoDodgeJob,
    // True only if the attacked village has a dodge target and no job is pending for this attack.
    // With a target for village 5 alone, an attack on village 7 lacks nothing, as there is nowhere
    // to send its troops.
    lacksDodgeJob: ({ attackKey, targetVillageDid }) =>
      Object.hasOwn(config.autoDodge.targetsByVillageId, targetVillageDid) && !scheduler.getPendingJob(attackKey),
    onAttackRead: dodge.noteArrival,
    // One key can yield several outcomes or none; an empty list joins to an empty string, which
    // the log replaces with 'no AutoDodge job'.
    onAttackCancelled(attackKey) {
      const outcomes = scheduler.cancelAutoDodgeJobByAttackKey(attackKey).map(({ outcome }) => outcome);
      log.info(
        `Attack ${attackKey} cancelled by the attacker; AutoDodge: ${outcomes.join(', ') || 'no AutoDodge job'}.`,
      );
    },
  });
  const { start, requestAttackScan, followSettings } = createAttackDetectionWorker({
    config,
    runtime,
    isEnabled,
    runAutonomousWorker: game.runAutonomousWorker,
  });

  // By now the jobs and the registry have been moved. The counts are dropped before the scan is
  // requested, so that it can't start from counts taken under the old time.
  dodge.onClockSet(() => {
    runtime.forgetCounts();
    requestAttackScan();
  });

  const worker: BotWorker = {
    name: 'attackDetection',
    start,
    runsInInspection: true,
    // Clears the waiting actions and takes back the alerts, but leaves the dodge jobs alone: they
    // belong to the scheduler.
    reset() {
      runtime.attackDetectionActionQueue.clear();
      runtime.withdrawAlerts();
    },
  };

  return {
    runtime,
    worker,
    requestAttackScan,
    // The call inside reaches the worker's function of the same name from the destructuring above,
    // not this method, so it doesn't recurse.
    followSettings() {
      followSettings();
      // A target that was just set may be needed before the next scan.
      runtime.offerUnservedAttacks();
    },
    status: createAttackStatus({
      runtime,
      isAttackDetectionEnabled: isEnabled,
      getJobsByAttackKeyForDisplay: scheduler.getJobsByAttackKeyForDisplay,
    }),
  };
}
