/*
 * Runs one farm round as a chain of gates, each of which can end it early: list count, cooldown,
 * opening the lists, interruption, detection of runnable lists, and the sweep. What passes them
 * all goes to one of three ways of sending, chosen by the settings. The result then decides the
 * schedule: a retry, the handling of an interruption, or a full rest. State that outlasts a round
 * lives in the schedule; the helpers for retries and interruption are built anew on each run.
 */
import { getTimingInterval } from '../../config/config.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { ACCOUNT_FARM_LABEL, type FarmCycleConfig, type FarmCyclePlan } from './farmCyclePlan.ts';
import { type FarmCycleResult, skipFarm } from './farmCycleResult.ts';
import type { FarmListKey } from './farmListIdentity.ts';
import type { ShouldInterrupt } from './farmListPage.ts';
import type { FarmPage } from './farmPage.ts';
import { createFarmRetries } from './farmRetries.ts';
import type { FarmSchedule } from './farmSchedule.ts';
import type { OpenLists } from './opening/listsOpening.ts';
import { FARM_CHECKBOX_SELECTOR, FARM_START_BUTTON_SELECTOR, FARM_TARGET_ROW_SELECTOR } from './page/selectors.ts';
import type { RunPerTargetCycle } from './perTarget/perTargetCycle.ts';
import type { RunSendAllCycle } from './sendAll/sendAllCycle.ts';
import type { RunStartAllCycle } from './startAll/startAllCycle.ts';

export type FarmCycleDeps = {
  farmPage: FarmPage;
  schedule: FarmSchedule;
  openLists: OpenLists;
  hasHigherPriorityWaiter: () => boolean;
  runStartAllCycle: RunStartAllCycle;
  runSendAllCycle: RunSendAllCycle;
  runPerTargetCycle: RunPerTargetCycle;
};

/** One round over the account's farm lists. Whoever runs it holds the page. */
export type RunFarming = (page: GamePage, config: FarmCycleConfig) => Promise<FarmCycleResult>;

export function createFarmCycle({
  farmPage,
  schedule,
  openLists,
  hasHigherPriorityWaiter,
  runStartAllCycle,
  runSendAllCycle,
  runPerTargetCycle,
}: FarmCycleDeps): RunFarming {
  return async function runFarming(page, config) {
    const { accountFarmListCount: farmListCount, farmingStrategy, shouldStopFarm } = config;
    const isDryRun = config.mode === 'dry-run';
    const farmInterval = getTimingInterval(config, 'farmInterval');
    // Stopping outranks yielding: when both apply the answer is 'stop', and the waiters are not
    // even asked.
    const shouldInterrupt: ShouldInterrupt = () =>
      shouldStopFarm() ? 'stop' : hasHigherPriorityWaiter() ? 'yield' : null;
    const retries = createFarmRetries({
      schedule,
      isDryRun,
      farmInterval,
      yieldRetryRange: getTimingInterval(config, 'farmYieldRetrySeconds'),
      startAllRetryRange: getTimingInterval(config, 'farmStartAllRetrySeconds'),
    });
    const logStart = (cooldown: string) =>
      console.log(
        `🌾 Farm cycle initiated | Village: ${ACCOUNT_FARM_LABEL} | Strategy: ${farmingStrategy} | ` +
          `Cooldown: ${cooldown}.`,
      );

    // Leaves before ensureFarmSchedule, so a count of zero does not touch the schedule.
    if (farmListCount === 0) {
      logStart('n/a');
      return skip('Farm list count is zero', 'farm list count is zero.');
    }
    schedule.ensureFarmSchedule();
    const remainingMs = schedule.getFarmCooldownRemainingMs();
    // Minutes to one decimal: 90,000 ms become '~1.5 mins'. The text is built from a single
    // reading, so both log lines below agree.
    const remaining = `~${(remainingMs / 60_000).toFixed(1)} mins`;
    logStart(remainingMs > 0 ? remaining : 'ready');
    // A dry run goes on despite the cooldown, since it has to prepare the lists and not send them.
    if (!schedule.isFarmReady() && !isDryRun) {
      console.log(`⏳ Farming for ${ACCOUNT_FARM_LABEL} is on cooldown. Next run in ${remaining}.`);
      // Hands back the remaining time so that the caller need not ask the schedule again. No
      // obstacle is set, because a cooldown is not one.
      return { ...skip('Farm cooldown active', 'cooldown active.'), remainingMs };
    }
    if (!schedule.isFarmReady()) {
      console.log(
        '🧪 Dry-run: cooldown is active, but the Farm List will be fully prepared for validation without sending troops.',
      );
    }

    // A falsy answer means the lists are open. Otherwise it either carries a finished result with
    // its log text, or says that the opening was interrupted.
    const notOpened = await openLists(page, config);
    if (notOpened && !notOpened.interrupted) return endSkipped(notOpened.result, notOpened.logged);
    // Asked even after a successful opening, as a waiter may have turned up in the meantime.
    const interrupted = notOpened?.interrupted ?? shouldInterrupt();
    // No list has been ticked by this round yet, so there is nothing to untick before the page is
    // given up.
    if (interrupted) return retries.interruptedBeforeAnyTick(interrupted, farmListCount);
    const runnableLists = await detectLists();
    if (runnableLists === 0) {
      await farmPage.logFarmStartButtonDiagnostics(page);
      // The obstacle is added to the plain skip so that the account cycle can pass 'noTroops' on
      // to the schedule; the reason text alone would not tell it.
      return { ...skip('No runnable farmlists', 'no runnable Farm List buttons found.'), obstacle: 'noTroops' };
    }
    // Has to finish before send() runs, because send() takes its start gate from this sweep. An
    // interrupted sweep ends the round before any way of sending is chosen.
    const sweep = await farmPage.sweepFarmListsClean(page, { shouldInterrupt });
    if (sweep.interrupted) return retries.interruptedBeforeAnyTick(sweep.interrupted, farmListCount);

    const result = await send({ config, isDryRun, farmListCount, shouldInterrupt });
    // Tested first, so a result marked notSent gets the start-all retry even if it is also marked
    // as yielded or stopped.
    if (result.notSent) return retries.scheduleStartAllRetry(result);
    if (result.yielded || result.stopped) return retries.scheduleAfterInterruption(result);
    // Reached by rounds that were not cut short. A dry run starts the full rest as well, whereas a
    // skip or an error does not mark the farm as executed.
    if (result.action === 'farm_sent' || result.action === 'farm_dry_run') schedule.markFarmExecuted(farmInterval);
    return result;

    // Per-target is the way taken when send-all is off. With send-all on, the start mode picks
    // between the game's one button for all lists and starting them one after another.
    async function send(plan: FarmCyclePlan): Promise<FarmCycleResult> {
      const startGate = sweep.gate;
      if (!config.sendAllEnabled) return runPerTargetCycle(page, plan, { runnableLists, startGate });
      console.log('🌾 FARM mode: send-all');
      // Lists recorded by an earlier round that was cut short; both send-all ways receive them as
      // keys to skip.
      const skipListKeys = schedule.getPartlySentFarmListKeys();
      if (config.sendAllStartMode === 'start-all') return runStartAllCycle(page, plan, { sweep, skipListKeys });
      // Kept in order of sending, next to the schedule's own record, so that a yield can record
      // the whole batch again.
      const sentKeys: FarmListKey[] = [];
      const noteListSent = (key: FarmListKey) => {
        sentKeys.push(key);
        // Recorded at once for each list rather than at the end, so lists already sent stay on
        // record if the cycle fails later.
        schedule.recordPartlySentFarmLists([key], farmInterval);
      };
      const result = await runSendAllCycle(page, plan, { startGate, skipListKeys, noteListSent });
      // They wait from now on, or the first would be due again before the rest has had its turn.
      if (result.yielded) schedule.recordPartlySentFarmLists(sentKeys, farmInterval);
      return result;
    }

    async function detectLists(): Promise<number> {
      // Five readings run side by side, and a failure of one fails the whole detection. The
      // runnable count is what decides the round; the others serve the log.
      const [buttons, { length: runnable }, { discovered, active, disabled }, rows, checkboxes] = await Promise.all([
        farmPage.countElements(page, FARM_START_BUTTON_SELECTOR),
        farmPage.getRunnableFarmListButtonIndexes(page),
        farmPage.getFarmListDiscoverySummary(page),
        farmPage.countElements(page, FARM_TARGET_ROW_SELECTOR),
        farmPage.countElements(page, FARM_CHECKBOX_SELECTOR),
      ]);
      const say = (...segments: string[]) => console.log(`📋 Farm List detection | ${segments.join(' | ')}.`);
      const limit = `Configured limit: ${farmListCount}`;
      say(`Discovered: ${discovered}`, `Active: ${active}`, `Disabled: ${disabled}`, limit);
      say(
        `Village: ${ACCOUNT_FARM_LABEL}`,
        `All matching buttons: ${buttons}`,
        `Unique per-list buttons: ${runnable}`,
        limit,
      );
      say(
        `Rows found: ${rows} using "${FARM_TARGET_ROW_SELECTOR}"`,
        `Checkboxes found: ${checkboxes} using "${FARM_CHECKBOX_SELECTOR}"`,
      );
      return runnable;
    }
  };
}

function skip(reason: string, logged: string): FarmCycleResult {
  return endSkipped(skipFarm(reason), logged);
}

/**
 * Gives the result back unchanged, so a caller can log and return in one expression.
 */
function endSkipped(result: FarmCycleResult, logged: string): FarmCycleResult {
  console.log(`🚀 Farm cycle skipped: ${logged}`);
  return result;
}
