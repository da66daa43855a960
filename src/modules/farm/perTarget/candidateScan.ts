/*
 * Walks over the first lists of the page and gathers the targets that may be raided, together with
 * the lists they came from. A list has to pass several gates in turn: a start button, an id its
 * sources agree on, permission from the start gate, and being startable. The cheaper identity
 * checks come before the list is opened and read. A list that fails a gate is logged or passed
 * over, and the scan goes on with the next.
 */
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { noteFarmListNotStartable } from '../farmActivity.ts';
import type { FarmCyclePlan } from '../farmCyclePlan.ts';
import type { FarmListKey } from '../farmListIdentity.ts';
import type { FarmInterruption, FarmStartGate } from '../farmListPage.ts';
import type { FarmListCandidate } from '../farmListRow.ts';
import type { FarmPage } from '../farmPage.ts';
import { resolveFarmListIdFromSources } from '../page/farmLists.ts';
import { scrapeFarmListCandidates } from './candidates.ts';
import type { RecentlySentRegistry } from './recentlySentTargets.ts';

/** A list that has given candidates. */
export type ScannedList = {
  listIndex: number;
  listLabel: string;
  listKey: FarmListKey;
  /** Everything on the page agrees on it. */
  listId: string;
};

/**
 * When interrupted is set, the lists and candidates are merely those gathered up to then.
 */
export type CandidateScan = {
  lists: ScannedList[];
  candidates: FarmListCandidate[];
  interrupted: FarmInterruption | null;
};

/** Collects the targets of the first runnable lists; ticks nothing. */
export async function scanFarmLists(
  farmPage: FarmPage,
  page: GamePage,
  { config, isDryRun, shouldInterrupt }: FarmCyclePlan,
  {
    listsToScan,
    startGate,
    registry,
    now,
  }: { listsToScan: number; startGate: FarmStartGate; registry: RecentlySentRegistry; now: number },
): Promise<CandidateScan> {
  // Filled by the inner function as it goes; the order follows the lists on the page, and within a
  // list the order of its targets.
  const lists: ScannedList[] = [];
  const candidates: FarmListCandidate[] = [];
  for (let listIndex = 0; listIndex < listsToScan; listIndex += 1) {
    // Asked before each list rather than inside one, so a list is either scanned to its end or not
    // begun.
    const interrupted = shouldInterrupt();
    if (interrupted) return { lists, candidates, interrupted };
    await scanList(listIndex);
  }
  return { lists, candidates, interrupted: null };

  async function scanList(listIndex: number): Promise<void> {
    const listLabel = `Farm List ${listIndex + 1}`;
    // Looked up anew by position for every list, since the lists can shift while the scan is
    // running.
    const startButton = (await farmPage.resolveStartButton(page, listIndex))?.button;
    if (!startButton) {
      console.log(`🚀 ${listLabel} skipped: unique Start Raid button is unavailable.`);
      return;
    }
    const { listKey, listId } = await readSmartFarmListId(farmPage, startButton);
    // Both are needed: the key to ask the start gate and to spot repeats, the id to look up recent
    // raids. Without the id a target raided a moment ago could be sent to again.
    if (!listKey || !listId) {
      console.log(
        `⏭️ ${listLabel} skipped [list-id-unreadable]: the Farm List id is missing or its sources disagree ` +
          `(${listKey ?? 'identity unreadable'}), so its recently-sent cooldown cannot be checked this cycle.`,
      );
      return;
    }
    // Refused lists are left out before anything in them is opened or read.
    if (!startGate.isStartAllowed(listKey)) {
      console.log(`⏭️ ${listLabel} skipped | Reason: tick state not verified clean this cycle (${listKey}).`);
      return;
    }
    // A list before it that became runnable meanwhile moves every list on by one.
    if (lists.some((list) => list.listKey === listKey)) return;

    const container = await farmPage.getFarmListContainer(startButton);
    const { startable, reason, buttonText } = await farmPage.getFarmListActivityState(container);
    if (!startable) {
      console.log(`⏭️ ${listLabel} skipped | Reason: ${reason}`);
      // A dry run prints the reason but leaves the noted activity unchanged.
      if (!isDryRun) noteFarmListNotStartable({ listId, reason });
      return;
    }
    console.log(`📋 ${listLabel} | Active: yes | Start button: ${buttonText}`);

    const list = { startButton, listLabel, listIndex, listId };
    // The same point in time is used for all lists of a scan, so cooldowns are measured alike in
    // the first list and the last.
    const found = await scrapeFarmListCandidates(farmPage, page, list, { registry, config, now });
    // A list without candidates is not recorded. The caller relies on this when it compares the
    // number of recorded lists with the number on the page.
    if (found.length === 0) return;
    lists.push({ listIndex, listLabel, listKey, listId });
    candidates.push(...found);
  }
}

/** The list of a start button: its key on the page, and its id where nothing on the page contradicts it. */
export async function readSmartFarmListId(
  farmPage: FarmPage,
  startButton: ElementHandle,
): Promise<{ listKey: FarmListKey | null; listId: string | null }> {
  const list = await farmPage.readFarmList(startButton);
  if (!list) return { listKey: null, listId: null };
  // The id from the drag handle and the ids from the inputs are weighed together. The key is
  // returned even if no id comes out, so the skip message can still name the list.
  const listId = resolveFarmListIdFromSources({ dragHandleId: list.listId, inputIds: list.inputIds });
  return { listKey: list.key, listId };
}
