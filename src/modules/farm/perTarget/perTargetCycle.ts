/*
 * Runs one farming cycle that picks targets across all lists instead of sending whole lists. The
 * scan gathers candidates, the ranking orders them, the allocation fits them to the troops, and
 * the sender dispatches what was chosen. An interruption at any of these stages ends in a yield
 * result, and once ticking may have begun the sender is asked to release first. Between cycles one
 * number survives, the most targets to take on, which shrinks when a cycle was cut off in vain and
 * grows again otherwise.
 */
import type { FarmingStrategy } from '../../../config/farm.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { ACCOUNT_FARM_LABEL, type FarmCyclePlan } from '../farmCyclePlan.ts';
import { buildFarmYieldResult, type FarmCycleResult, skipFarm } from '../farmCycleResult.ts';
import type { FarmStartGate } from '../farmListPage.ts';
import { troopsOf } from '../farmListRow.ts';
import { createFarmListSender } from '../farmListSender.ts';
import type { FarmPage } from '../farmPage.ts';
import { classifyStartAllPage } from '../page/startAllPage.ts';
import { scanFarmLists } from './candidateScan.ts';
import { budgetKeyOf, type RankedTarget } from './rankedTarget.ts';
import type { RecentlySentRegistry, RecentlySentTargets } from './recentlySentTargets.ts';
import { explainUnranked, propagateUnsafeLastRaidAcrossDuplicates, rankTargets } from './targetRanking.ts';
import { sendChosenTargets } from './targetSending.ts';
import { allocateFarmListTargets, logTargetRejectionSummary } from './troopAllocation.ts';

/**
 * The clock can be replaced, and defaults to the system time.
 */
export type PerTargetDeps = { farmPage: FarmPage; recentlySent: RecentlySentTargets; now?: () => number };

/** Sends the best targets of all lists, as far as the troops go. */
export type RunPerTargetCycle = (
  page: GamePage,
  plan: FarmCyclePlan,
  lists: { runnableLists: number; startGate: FarmStartGate },
) => Promise<FarmCycleResult>;

/**
 * Each call creates its own limit on targets, so the returned function should be kept and reused;
 * a new one starts without a limit.
 */
export function createPerTargetCycle({ farmPage, recentlySent, now = Date.now }: PerTargetDeps): RunPerTargetCycle {
  /** How many targets a cycle takes on: fewer after one whose ticking took so long that the page was needed first. */
  let mostTargets = Infinity;

  return async function runPerTargetCycle(page, plan, { runnableLists, startGate }) {
    const { config, isDryRun, farmListCount, shouldInterrupt } = plan;
    const { farmingStrategy: strategy, recentlySentCooldownMinutes: cooldownMinutes, debugCalculations } = config;
    // Loaded and cleaned before the scan, so that expired entries no longer hold targets back or
    // count as resting further down.
    const registry = recentlySent.loadAndCleanRegistry({ cooldownMinutes });
    const listsToScan = Math.min(runnableLists, farmListCount);
    const scan = await scanFarmLists(farmPage, page, plan, { listsToScan, startGate, registry, now: now() });
    const { lists } = scan;
    // The candidates gathered so far are dropped. Nothing needs releasing, because the scan ticks
    // nothing and the sender does not exist yet.
    if (scan.interrupted) {
      const stopped = scan.interrupted === 'stop';
      return buildFarmYieldResult({ processedLists: 0, totalLists: listsToScan, isDryRun, stopped });
    }
    console.log(`📋 Global candidates collected | Farm Lists: ${lists.length} | Targets: ${scan.candidates.length}`);
    if (scan.candidates.length === 0) return buildNoEligibleTargetsResult(registry, now());
    // A list that lost its troops may have none left to start with, and gives no candidates.
    const seen = await farmPage.readFarmLists(page);
    // If the page cannot be read, no lost places are known and the cycle goes on with the marks on
    // the candidates themselves.
    const unsafeRows = seen ? classifyStartAllPage(seen, config).lists.flatMap((list) => list.unsafeRows) : [];
    // Keeps the coordinates of rows flagged red and drops those without any. They let a loss seen
    // in one list count against the same place in another.
    const lostPlaces = unsafeRows.flatMap(({ reason, coordinates }) =>
      reason === 'red' && coordinates ? coordinates : [],
    );
    const candidates = propagateUnsafeLastRaidAcrossDuplicates(scan.candidates, lostPlaces);
    const sortedTargets = rankTargets(candidates, strategy, debugCalculations);
    if (sortedTargets.length === 0) {
      // Reached when candidates exist but the ranking kept none. The obstacle is added only if no
      // target is resting and every list on the page gave candidates. An unread page has no list
      // count, so it never matches.
      const result = buildNoEligibleTargetsResult(registry, now());
      // Targets that rest from a raid, and lists that wait for troops, come back by themselves.
      const isForTheOwner = registry.size === 0 && seen?.lists.length === lists.length;
      return isForTheOwner ? { ...result, obstacle: 'noTargets' } : result;
    }

    const sender = createFarmListSender(farmPage, page, shouldInterrupt);
    // Every scanned list is registered before allocation starts, since allocation can already tick
    // rows, and a release may come before anything is sent.
    for (const { listKey, listLabel } of lists) sender.noteTicked({ key: listKey, label: listLabel });
    // From here on the work runs inside the sender's guard, and its return value is the result of
    // the cycle.
    return sender.guard(async () => {
      const checkboxDelayRange = config.timing.farmCheckboxDelayMs;
      const options = { mostTargets, checkboxDelayRange, debugCalculations, shouldInterrupt };
      const allocation = await allocateFarmListTargets(farmPage, page, sortedTargets, options);
      const { selectedTargets, interrupted: cutShort } = allocation;
      if (!cutShort && selectedTargets.length === 0) {
        // Growth by half leaves an unlimited value unlimited. After a cut to 10 the next two steps
        // give 15 and 22.5.
        mostTargets *= 1.5;
        // Joins targets the ranking left out with those the troops did not cover, so the summary
        // accounts for both kinds.
        logTargetRejectionSummary([...explainUnranked(candidates, sortedTargets), ...allocation.rejectionReasons]);
        console.log('🚀 Farm cycle skipped: no targets could be allocated within the shared troop budget.');
        if (!isDryRun) await sender.release('cycle-end');
        const result = skipFarm('No targets allocated within shared troop budget');
        // A unit whose count is not known is treated as plentiful, so it cannot lead to the claim
        // that troops are out.
        const atHome = (target: RankedTarget) => allocation.availableByUnit.get(budgetKeyOf(target)) ?? Infinity;
        // True when no single target could be served: with 5 at home and 10 needed for each, the
        // troops are out. If one target needed just 5, something else stopped it and no obstacle
        // is reported.
        const areTroopsOut = sortedTargets.every((target) => atHome(target) < troopsOf(target));
        return areTroopsOut ? { ...result, obstacle: 'noTroops' } : result;
      }

      // An allocation that was cut short skips the sending but takes the same path below, with all
      // counts at zero.
      const { sentLists, preparedCount, processedLists, interrupted } = cutShort
        ? { sentLists: [], preparedCount: 0, processedLists: 0, interrupted: cutShort }
        : await sendChosenTargets({ farmPage, recentlySent, sender, startGate }, page, plan, lists, allocation);
      const sentCount = sentLists.length;
      // A stop does not count as in vain, and neither does a yield after at least one list was
      // sent or prepared.
      const isInVain = interrupted === 'yield' && sentCount + preparedCount === 0;
      if (!isInVain) mostTargets *= 1.5;
      else if (selectedTargets.length > 0) {
        // Half of what was ticked is the new limit, but at least a tenth of what was selected.
        // With 40 selected and 30 ticked it is 15; with none ticked it is 4. If nothing was
        // selected, the limit stays as it is.
        const tickedCount = Math.min(allocation.tickedCount, selectedTargets.length);
        // Whoever needed the page may have come by chance just when the ticking began.
        mostTargets = Math.ceil(Math.max(tickedCount / 2, selectedTargets.length / 10));
      }
      // Lists sent before the interruption are still reported, so the raids already under way are
      // not lost from the result.
      if (interrupted) {
        await sender.release(interrupted);
        const stopped = interrupted === 'stop';
        const counts = { processedLists, totalLists: lists.length, sentCount, preparedCount };
        return { ...buildFarmYieldResult({ ...counts, isDryRun, stopped }), strategy, sentLists };
      }
      if (isDryRun) return endDryRun(preparedCount, strategy);
      // A blocked page is left alone, and the result then depends on the count of sent lists as
      // usual.
      if (!sender.isPageBlocked()) await sender.release('cycle-end');
      if (sentCount === 0) {
        console.log('🚀 Farm cycle skipped: unable to send any runnable Farm Lists.');
        return skipFarm('Unable to click runnable farmlists');
      }
      console.log(`🚀 Farm cycle completed | Village: ${ACCOUNT_FARM_LABEL} | Lists sent: ${sentCount}.`);
      return { action: 'farm_sent', count: sentCount, strategy, sentLists };
    });
  };
}

/** Says when the first of the targets that were raided lately is free again. */
function buildNoEligibleTargetsResult(registry: RecentlySentRegistry, now: number): FarmCycleResult {
  console.log('📋 Global eligible targets: 0');
  console.log('🚀 Farm cycle skipped: no eligible targets');
  console.log('🚀 FARM worker continuing with next task');
  const none = { success: true, skipped: true, reason: 'no-eligible-targets', listsSent: 0 };
  if (registry.size === 0) return none;
  // The smallest time is the first target to come free. The size check above matters, because the
  // minimum of no values would be Infinity.
  const nextAvailableAt = Math.min(...[...registry.values()].map(({ availableAgainAt }) => availableAgainAt));
  // The wait is never negative. With now at 1000 and targets free at 700 and 1600, the time is 700
  // and the wait 0.
  return { ...none, nextAvailableAt, nextAvailableInMs: Math.max(0, nextAvailableAt - now) };
}

function endDryRun(preparedCount: number, strategy: FarmingStrategy): FarmCycleResult {
  // Ends with its own action, so a dry run that prepared nothing can be told from one that did.
  if (preparedCount === 0) {
    console.log('🧪 Farm dry-run completed: no Farm Lists could be prepared.');
    return { action: 'dry_run_skip', reason: 'No farm lists could be prepared', count: 0, strategy };
  }
  console.log(
    `🧪 Farm dry-run completed | Village: ${ACCOUNT_FARM_LABEL} | Lists prepared: ${preparedCount} | ` +
      'No troops were sent.',
  );
  return { action: 'farm_dry_run', count: preparedCount, strategy };
}
