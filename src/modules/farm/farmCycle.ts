import { getTimingInterval } from '../../config/config.ts';
import type { Range } from '../../config/timing.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { humanPause } from '../../utils/pace.ts';
import { RALLY_POINT_NAVIGATION_CODE } from '../navigation/rallyPoint.ts';
import type { EnsureSafePage, SafePage } from '../navigation/safePage.ts';
import { ACCOUNT_FARM_LABEL, type FarmCycleConfig, type FarmCyclePlan } from './farmCyclePlan.ts';
import { type FarmCycleResult, skipFarm } from './farmCycleResult.ts';
import type { FarmListKey, ShouldInterrupt } from './farmListPage.ts';
import type { FarmPage } from './farmPage.ts';
import { createFarmRetries } from './farmRetries.ts';
import type { FarmSchedule } from './farmSchedule.ts';
import {
  FARM_LIST_YIELD_CODE,
  type FarmListOpenResult,
  type FarmListVillageFallback,
} from './opening/farmListVillages.ts';
import { describeFarmListOpenFailure } from './opening/openFailure.ts';
import { FARM_CHECKBOX_SELECTOR, FARM_START_BUTTON_SELECTOR, FARM_TARGET_ROW_SELECTOR } from './page/selectors.ts';
import type { RunPerTargetCycle } from './perTarget/perTargetCycle.ts';
import type { RunSendAllCycle } from './sendAll/sendAllCycle.ts';
import type { RunStartAllCycle } from './startAll/startAllCycle.ts';

export type FarmCycleDeps = {
  farmPage: FarmPage;
  schedule: FarmSchedule;
  openFarmLists: FarmListVillageFallback['openFarmLists'];
  ensureSafePage: EnsureSafePage;
  hasHigherPriorityWaiter: () => boolean;
  runStartAllCycle: RunStartAllCycle;
  runSendAllCycle: RunSendAllCycle;
  runPerTargetCycle: RunPerTargetCycle;
};

/** One round over the account's farm lists. Whoever runs it holds the page. */
export type RunFarming = (page: GamePage, config: FarmCycleConfig) => Promise<FarmCycleResult>;

const AUTH_REQUIRED = 'AUTH_REQUIRED';
const FARM_LIST_TAB = 'tt=99';
const FARM_INTERVAL: Range = [15, 25];
const YIELD_RETRY_SECONDS: Range = [30, 90];
const START_ALL_RETRY_SECONDS: Range = [60, 120];

export function createFarmCycle({
  farmPage,
  schedule,
  openFarmLists,
  ensureSafePage,
  hasHigherPriorityWaiter,
  runStartAllCycle,
  runSendAllCycle,
  runPerTargetCycle,
}: FarmCycleDeps): RunFarming {
  /** The open tab showed no lists, as after the loss of the rally point: the next cycle takes the whole way. */
  let hasTabLostLists = false;

  return async function runFarming(page, config) {
    const { accountFarmListCount: farmListCount, farmingStrategy, shouldStopFarm } = config;
    const isDryRun = config.mode === 'dry-run';
    const farmInterval = getTimingInterval(config, 'farmInterval', FARM_INTERVAL);
    const shouldInterrupt: ShouldInterrupt = () =>
      shouldStopFarm() ? 'stop' : hasHigherPriorityWaiter() ? 'yield' : null;
    const retries = createFarmRetries({
      schedule,
      isDryRun,
      farmInterval,
      yieldRetryRange: getTimingInterval(config, 'farmYieldRetrySeconds', YIELD_RETRY_SECONDS),
      startAllRetryRange: getTimingInterval(config, 'farmStartAllRetrySeconds', START_ALL_RETRY_SECONDS),
    });
    const logStart = (cooldown: string) =>
      console.log(
        `🌾 Farm cycle initiated | Village: ${ACCOUNT_FARM_LABEL} | Strategy: ${farmingStrategy} | ` +
          `Cooldown: ${cooldown}.`,
      );

    if (farmListCount === 0) {
      logStart('n/a');
      return skip('Farm list count is zero', 'farm list count is zero.');
    }
    schedule.ensureFarmSchedule();
    const remainingMs = schedule.getFarmCooldownRemainingMs();
    const remaining = `~${(remainingMs / 60_000).toFixed(1)} mins`;
    logStart(remainingMs > 0 ? remaining : 'ready');
    if (!schedule.isFarmReady() && !isDryRun) {
      console.log(`⏳ Farming for ${ACCOUNT_FARM_LABEL} is on cooldown. Next run in ${remaining}.`);
      return { ...skip('Farm cooldown active', 'cooldown active.'), remainingMs };
    }
    if (!schedule.isFarmReady()) {
      console.log(
        '🧪 Dry-run: cooldown is active, but the Farm List will be fully prepared for validation without sending troops.',
      );
    }

    const notOpened = await openLists();
    if (notOpened) return notOpened;
    const interrupted = shouldInterrupt();
    if (interrupted) return retries.interruptedBeforeAnyTick(interrupted, farmListCount);
    const runnableLists = await detectLists();
    if (runnableLists === 0) {
      await farmPage.logFarmStartButtonDiagnostics(page);
      return skip('No runnable farmlists', 'no runnable Farm List buttons found.');
    }
    const sweep = await farmPage.sweepFarmListsClean(page, { shouldInterrupt });
    if (sweep.interrupted) return retries.interruptedBeforeAnyTick(sweep.interrupted, farmListCount);

    const result = await send({ config, isDryRun, farmListCount, shouldInterrupt });
    if (result.notSent) return retries.scheduleStartAllRetry(result);
    if (result.yielded || result.stopped) return retries.scheduleAfterInterruption(result);
    if (result.action === 'farm_sent' || result.action === 'farm_dry_run') schedule.markFarmExecuted(farmInterval);
    return result;

    async function send(plan: FarmCyclePlan): Promise<FarmCycleResult> {
      const startGate = sweep.gate;
      if (!config.sendAllEnabled) return runPerTargetCycle(page, plan, { runnableLists, startGate });
      console.log('🌾 FARM mode: send-all');
      const skipListKeys = schedule.getPartlySentFarmListKeys();
      if (config.sendAllStartMode === 'start-all') return runStartAllCycle(page, plan, { sweep, skipListKeys });
      const sentKeys: FarmListKey[] = [];
      const noteListSent = (key: FarmListKey) => {
        sentKeys.push(key);
        schedule.recordPartlySentFarmLists([key], farmInterval);
      };
      const result = await runSendAllCycle(page, plan, { startGate, skipListKeys, noteListSent });
      // They wait from now on, or the first would be due again before the rest has had its turn.
      if (result.yielded) schedule.recordPartlySentFarmLists(sentKeys, farmInterval);
      return result;
    }

    /** Brings the farm-list tab up, freshly loaded; answers the cycle's result when that was not possible. */
    async function openLists(): Promise<FarmCycleResult | null> {
      const isOpen = !hasTabLostLists && page.url().includes(FARM_LIST_TAB);
      if (!isOpen) {
        const opening = await openFarmLists(page, config);
        if (!opening.success) return explainNotOpened(opening);
      }
      const safePage = await ensureSafePage(page);
      if (needsLogin(safePage)) return endWithoutLogin(safePage, 'authentication required.');
      if (!isOpen) {
        await humanPause(2_000, 3_500);
        const stillSafe = await ensureSafePage(page);
        if (needsLogin(stillSafe)) {
          return endWithoutLogin(stillSafe, 'authentication required after opening Farm List.');
        }
      }
      const reload = await farmPage.refreshFarmListsPage(page);
      hasTabLostLists = isOpen && !reload.success;
      return reload.success ? null : skip(reload.reason, `${reload.reason}.`);
    }

    function explainNotOpened(opening: FarmListOpenResult & { success: false }): FarmCycleResult {
      if (opening.reason === AUTH_REQUIRED) return endWithoutLogin(opening, 'authentication required.');
      if (opening.code === FARM_LIST_YIELD_CODE) {
        return retries.interruptedBeforeAnyTick(shouldStopFarm() ? 'stop' : 'yield', farmListCount);
      }
      if (opening.code === RALLY_POINT_NAVIGATION_CODE.TAB_NOT_FOUND) {
        const reason = describeFarmListOpenFailure(opening);
        console.warn(`⚠️ FARM | ${reason}`);
        return skip(reason, 'Farm List tab unavailable.');
      }
      const reason = `Rally Point Farm List navigation failed (${opening.code})`;
      return skip(reason, `${reason}.`);
    }

    async function detectLists(): Promise<number> {
      const buttons = await farmPage.countElements(page, FARM_START_BUTTON_SELECTOR);
      const runnable = (await farmPage.getRunnableFarmListButtonIndexes(page)).length;
      const { discovered, active, disabled } = await farmPage.getFarmListDiscoverySummary(page);
      const rows = await farmPage.countElements(page, FARM_TARGET_ROW_SELECTOR);
      const checkboxes = await farmPage.countElements(page, FARM_CHECKBOX_SELECTOR);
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
  console.log(`🚀 Farm cycle skipped: ${logged}`);
  return skipFarm(reason);
}

/** The navigation's own answer stands: the next session check logs in. */
function endWithoutLogin(answer: FarmCycleResult, logged: string): FarmCycleResult {
  console.log(`🚀 Farm cycle skipped: ${logged}`);
  return answer;
}

/** Whatever else keeps the page from being a safe one shows when the lists are loaded. */
function needsLogin(page: SafePage): boolean {
  return !page.success && page.reason === AUTH_REQUIRED;
}
