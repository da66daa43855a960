/*
 * Goes once through the runnable farm lists and starts each with its safe targets, or only
 * prepares them in a dry run. The ids are read first, then the lists are taken in order of their
 * last turn; each is found, proven by its key, ticked, found and proven again, and only then
 * started. `hadTurn` outlives a cycle, so that after an interruption the lists that were not
 * reached come first. The sender is told of ticks and makes the presses, and once it reports the
 * page as blocked no further list is begun.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import { noteFarmListNotStartable, noteFarmListStarted } from '../farmActivity.ts';
import type { FarmCyclePlan } from '../farmCyclePlan.ts';
import { buildFarmYieldResult, type FarmCycleResult, type SentFarmList, skipFarm } from '../farmCycleResult.ts';
import { type FarmListKey, keyOfListId } from '../farmListIdentity.ts';
import type { FarmInterruption, FarmStartGate } from '../farmListPage.ts';
import { createFarmListSender } from '../farmListSender.ts';
import type { FarmPage } from '../farmPage.ts';
import { resolveFreshFarmListState } from './freshListState.ts';
import { logFarmListState } from './listStateLog.ts';
import { readRowBoxes, type SafeTargets, tickSafeTargets } from './safeTargets.ts';

/** Sends whole lists, each by its own start button and without its unsafe targets. */
export type RunSendAllCycle = (
  page: GamePage,
  plan: FarmCyclePlan,
  lists: {
    /**
     * Asked with the key read from the page before a list is ticked; a list it does not allow is
     * passed over.
     */
    startGate: FarmStartGate;
    /** Sent by a cycle that did not get to its end. */
    skipListKeys: ReadonlySet<FarmListKey>;
    /** Told after every press, so that nothing is sent twice whatever ends this cycle. */
    noteListSent: (key: FarmListKey) => void;
  },
) => Promise<FarmCycleResult>;

/**
 * What was known of the list when it was ticked, to be compared with what is found before the
 * press.
 */
type TickedList = {
  listIndex: number;
  listId: string | null;
  key: FarmListKey;
  listLabel: string;
  name: string | null;
};

export function createSendAllCycle({ farmPage }: { farmPage: FarmPage }): RunSendAllCycle {
  /** The ids of the lists that had their turn since a cycle last got to its end, the latest last. */
  const hadTurn = new Set<string | null>();

  return async function runSendAllCycle(page, plan, { startGate, skipListKeys, noteListSent }) {
    const { config, isDryRun, farmListCount, shouldInterrupt } = plan;
    const runnable = await farmPage.getRunnableFarmListButtonIndexes(page);
    // With 5 runnable lists and a `farmListCount` of 3, only the first 3 places on the page are
    // used.
    const totalLists = Math.min(runnable.length, farmListCount);
    if (totalLists === 0) {
      console.log('🚀 Farm cycle skipped: no runnable farmlists.');
      return skipFarm('No runnable farmlists');
    }

    const sender = createFarmListSender(farmPage, page, shouldInterrupt);
    const sentLists: SentFarmList[] = [];
    let preparedCount = 0;
    return sender.guard(async () => {
      const listIds = await readListIds(page, totalLists);
      // A list that had no turn gives -1 and so sorts first.
      const turnOf = (listId: string | null) => [...hadTurn].indexOf(listId);
      // With ids A, B, C and turns taken by A and then B, the numbers are 0, 1, -1 and the order
      // is C, A, B. Equal numbers keep the page's order, as the sort is stable. The index travels
      // with the id because the page is still addressed by the old place.
      const inTurn = [...listIds.entries()].sort(([, one], [, other]) => turnOf(one) - turnOf(other));
      for (const [processedLists, [listIndex, listId]] of inTurn.entries()) {
        // An interruption cuts the rest short: the list would then look as if it had no troops.
        await sender.untilRested();
        // When already interrupted, `giveTurn` is not called and the list keeps its place in the
        // order.
        const interrupted = shouldInterrupt() ?? (await giveTurn(listIndex, listId));
        if (interrupted) {
          await sender.release(interrupted);
          // After a stop the next cycle begins in page order; other interruptions keep the turns
          // for it.
          if (interrupted === 'stop') hadTurn.clear();
          const counts = { processedLists, totalLists, sentCount: sentLists.length, preparedCount };
          const result = buildFarmYieldResult({ ...counts, isDryRun, stopped: interrupted === 'stop' });
          // Lists sent before the interruption are handed over too, so that they are not lost with
          // the rest of the cycle.
          return { ...result, sentLists };
        }
        if (sender.isPageBlocked()) break;
      }
      // A blocked page has broken off the loop, so the turns are kept for the next cycle.
      if (!sender.isPageBlocked()) hadTurn.clear();
      if (isDryRun) {
        return preparedCount > 0
          ? { action: 'farm_dry_run', count: preparedCount }
          : { ...skipFarm('No farm lists could be prepared'), count: 0 };
      }
      if (!sender.isPageBlocked()) await sender.release('cycle-end');
      return sentLists.length > 0
        ? { action: 'farm_sent', count: sentLists.length, sentLists }
        : skipFarm('Unable to click runnable farmlists');
    });

    /** A list that is cut short every time must not keep the others from theirs. */
    function giveTurn(listIndex: number, listId: string | null): Promise<FarmInterruption | null> {
      // A list that is only waiting for its cooldown does not use up a turn. `sendList` is still
      // called for it and passes it over itself.
      if (!listId || !skipListKeys.has(keyOfListId(listId))) {
        // A Set leaves an existing entry in its place, so it must be deleted first for `add` to
        // move it to the end. This happens before the sending, so an interrupted turn counts as
        // well.
        hadTurn.delete(listId);
        hadTurn.add(listId);
      }
      return sendList(listIndex, listId);
    }

    /** Answers only when it was interrupted; a list that cannot be handled is passed over. */
    async function sendList(listIndex: number, listId: string | null): Promise<FarmInterruption | null> {
      const listLabel = `Farm List ${listIndex + 1}`;
      const id = listId ?? 'unknown';
      const list = await resolveFreshFarmListState(farmPage, page, { listIndex, listId });
      if (!list.container) return skip(`${listLabel} | ID: ${id} | Send All: ${list.reason}; skipping.`);
      const { container, name, activity } = list;
      logFarmListState(listIndex + 1, id, list);
      const named = `${listLabel} | Name: "${name ?? '[missing]'}"`;
      if (!activity.startable) {
        // A dry run leaves the farm activity notes as they are.
        if (!isDryRun) noteFarmListNotStartable({ listId, name, reason: activity.reason });
        return skip(`${named} | ID: ${id} | Send All: not startable (${activity.reason ?? 'unknown'}); skipping.`);
      }

      const key = await farmPage.readFarmListKey(container);
      if (!key || !startGate.isStartAllowed(key)) {
        const found = key ?? 'identity unreadable';
        return skip(`${named} | Send All: tick state not verified clean this cycle (${found}); skipping.`);
      }
      // Earlier presses can shift the places, so the same index may now hold another list. The
      // check needs an id from the start of the cycle and is passed by without one.
      if (listId && key !== keyOfListId(listId)) {
        return skip(
          `${named} | Send All: resolved list ${key} is not ${keyOfListId(listId)} captured at cycle start; skipping.`,
        );
      }
      // Checked with the key from the page, which also catches a list whose id could not be read
      // at the start.
      if (skipListKeys.has(key)) {
        console.log(`⏭️ ${named} | Send All: already sent before the last yield; waits for its cooldown.`);
        return null;
      }

      const hasRows = await farmPage.expandFarmListIfNeeded(page, container, listLabel, { shouldInterrupt });
      // Asked before the rows are judged: an expansion that was cut short would otherwise be
      // logged as a list without targets.
      const interrupted = shouldInterrupt();
      if (interrupted) return interrupted;
      const rows = hasRows ? await readRowBoxes(farmPage, container) : null;
      if (!rows?.some(({ usable }) => usable)) {
        return skip(`${listLabel} | Send All: no selectable targets; skipping.`);
      }

      console.log(`🌾 ${listLabel} | Send All: selecting all targets`);
      // Noted before the first tick, so that the sender knows of the list even if the ticking ends
      // halfway.
      sender.noteTicked({ key, container, label: listLabel });
      const chosen = await tickSafeTargets(farmPage, page, { container, listLabel, name }, { config, shouldInterrupt });
      // Null passes the list over and a string is an interruption; only an object with the targets
      // goes on.
      if (chosen === null || typeof chosen === 'string') return chosen;
      if (isDryRun) {
        preparedCount += 1;
        const selected = `Selected: ${chosen.targets}/${chosen.selectable}`;
        console.log(`🧪 ${listLabel} | Send All dry-run ready | ${selected} | Start Raid was NOT clicked`);
        if (activity.buttonHandle) await farmPage.moveMouseToStartRaidButton(page, activity.buttonHandle, listIndex);
        return null;
      }
      return startTickedList({ listIndex, listId, key, listLabel, name }, chosen);
    }

    /** Ticking takes its time: the list is found and proven once more before the press. Answers like `sendList`. */
    async function startTickedList(
      { listIndex, listId, key, listLabel, name }: TickedList,
      { tickedIds, targets }: SafeTargets,
    ): Promise<FarmInterruption | null> {
      const refreshed = await resolveFreshFarmListState(farmPage, page, { listIndex, listId });
      // The button is taken from the new look at the page; the handle from before the ticking is
      // not used for the press.
      const startButton = refreshed.container && refreshed.activity.startable ? refreshed.activity.buttonHandle : null;
      if (!refreshed.container || !startButton) {
        const reason = refreshed.container ? refreshed.activity.reason : refreshed.reason;
        return skip(`${listLabel} | ID: ${listId ?? 'unknown'} | Send All: ${reason} before send; skipping.`);
      }
      const keyNow = await farmPage.readFarmListKey(refreshed.container);
      // An unreadable key is null and fails here too, so doubt means no press.
      if (keyNow !== key) {
        return skip(
          `${listLabel} | Send All: the list found before the press is not proven to be this list ` +
            `(${keyNow ?? 'identity unreadable'} vs ${key}); Start not pressed.`,
        );
      }
      // The last chance to give way, after the awaits above and just before the press.
      const interrupted = shouldInterrupt();
      if (interrupted) return interrupted;

      console.log(`🌾 ${listLabel} | Send All: clicking Start Raid`);
      if (!(await sender.pressStart({ key, listIndex, startButton, tickedIds }))) {
        return skip(`${listLabel} | Send All: unable to click Start Raid.`);
      }
      // Comes first after a successful press, ahead of this cycle's own bookkeeping, and is not
      // reached when the press failed.
      noteListSent(key);
      sentLists.push({ name, targets });
      noteFarmListStarted({ listId, name });
      return null;
    }
  };

  /** The lists' ids before anything is pressed: presses can change which lists are runnable, and so their places. */
  async function readListIds(page: GamePage, count: number): Promise<(string | null)[]> {
    const ids: (string | null)[] = [];
    for (let index = 0; index < count; index += 1) {
      const start = await farmPage.resolveStartButton(page, index);
      // A list that cannot be read keeps its place as null, so that an id's position in the array
      // stays its index on the page.
      ids.push(start && ((await farmPage.readFarmList(start.button))?.listId || null));
    }
    return ids;
  }
}

/**
 * Answers null so that `sendList` can return it directly: null lets the cycle go on to the next
 * list.
 */
function skip(text: string): null {
  console.warn(`⚠️ ${text}`);
  return null;
}
