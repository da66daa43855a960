/*
 * Selects the targets of one farm list that may be raided, and proves the selection by reading the
 * rows again. All usable rows are ticked first, in an oasis list also the yellow ones that
 * select-all left out, and then the unsafe ones are unticked and the list is read once more. The
 * inner functions share `boxes`, which is renewed after ticking, and `selected`, which is fixed
 * before the unticking. The caller gets the targets, an interruption to pass on, or null after a
 * warning.
 */
import type { Config } from '../../../config/config.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import type { FarmInterruption, ShouldInterrupt } from '../farmListPage.ts';
import type { FarmPage } from '../farmPage.ts';
import { isConfiguredOasisFarmList } from '../oasisFarmLists.ts';
import { rowBoxesOf } from '../page/rowBoxes.ts';

export type SafeTargets = {
  /** The list's ticks as they were last read. */
  tickedIds: string[];
  /** How many targets will be raided, and how many could be. */
  targets: number;
  /**
   * Counts the usable rows, ticked or not, so `targets` cannot be above it.
   */
  selectable: number;
};

type RowBox = ReturnType<typeof rowBoxesOf>[number];
type SendAllList = { container: ElementHandle; listLabel: string; name: string | null };

/** The boxes of a list's rows in one look; null when the list cannot be read. */
export async function readRowBoxes(farmPage: FarmPage, container: ElementHandle): Promise<RowBox[] | null> {
  const list = await farmPage.readFarmList(container);
  return list && rowBoxesOf(list);
}

/**
 * Ticks all targets of a list by its select-all box and takes the unsafe ones out again. Null when that is not proven
 * or nothing safe remains: the list must not be started.
 */
export async function tickSafeTargets(
  farmPage: FarmPage,
  page: GamePage,
  { container, listLabel, name }: SendAllList,
  { config, shouldInterrupt }: { config: Pick<Config, 'farmSafety'>; shouldInterrupt: ShouldInterrupt },
): Promise<SafeTargets | FarmInterruption | null> {
  const isOasisList = isConfiguredOasisFarmList(name, config);
  const oasis = `${listLabel} is a configured oasis Farm List (name: "${name}")`;
  const isYellow = ({ row }: RowBox) => row.lastRaid === 'yellow';
  // A row without a last raid result is fine. Yellow is taken out of a plain list but kept in a
  // configured oasis list; every other result is taken out of both.
  const isUnsafe = (box: RowBox) => box.row.lastRaid !== null && !(isOasisList && isYellow(box));
  // A list that cannot be read comes back as no rows, which ends in the 0 selected case below
  // instead of a start.
  const readSelectable = async () => (await readRowBoxes(farmPage, container))?.filter(({ usable }) => usable) ?? [];

  let boxes = await readSelectable();
  // Select-all is left alone when every usable row is ticked already.
  if (boxes.some(({ ticked }) => !ticked)) {
    const interrupted = shouldInterrupt();
    if (interrupted) return interrupted;
    const failure = await tickAll();
    if (failure) return skip(failure);
    // The boxes are a snapshot, so the click shows only after a new read.
    boxes = await readSelectable();
  }
  if (isOasisList) await tickLeftOutYellow();

  const selected = boxes.filter(({ ticked }) => ticked);
  say(`${listLabel} | Send All verified | Selected: ${selected.length}/${boxes.length}`);
  if (selected.length === 0) return skip('verification failed (0 selected); skipping.');
  const accepted = isOasisList ? selected.filter(isYellow).length : 0;
  if (accepted > 0) say(`FARM | Yellow swords accepted | ${oasis} | Targets: ${accepted}`);

  const interrupted = shouldInterrupt();
  if (interrupted) return interrupted;
  return keepSafe();

  /** Takes the unsafe ones out of what is selected. */
  async function keepSafe(): Promise<SafeTargets | FarmInterruption | null> {
    const unsafe = selected.filter(isUnsafe);
    // One result is expected for each unsafe target; with none unsafe the page is not touched.
    const results =
      unsafe.length > 0
        ? await farmPage.clearFarmTargetSelection(page, container, {
            listLabel,
            onlyIds: unsafe.map(({ id }) => id),
            shouldInterrupt,
          })
        : [];
    // Must come before the results are judged: an interrupted unticking can leave too few of them
    // and would pass for a failure.
    const cutShort = shouldInterrupt();
    if (cutShort) return cutShort;
    // An unreadable list gives no ticked rows here, so `targets` falls to 0 and the list is not
    // started.
    const ticked = (await readRowBoxes(farmPage, container))?.filter((box) => box.ticked) ?? [];
    const stillUnsafe = ticked.filter((box) => box.usable && isUnsafe(box));
    // With 3 unsafe targets, 2 results are a failure even if both succeeded.
    const hasFailed = results.length < unsafe.length || results.some(({ success }) => !success);
    // The new read and the clicks' own answers must both be good; either one alone can hold the
    // list back.
    if (stillUnsafe.length > 0 || hasFailed) {
      const reasonOf = (box: RowBox) => (isYellow(box) ? 'won_with_losses' : 'lost_last_attack');
      const left =
        stillUnsafe.map((box) => `${box.id} (${reasonOf(box)})`).join(', ') || 'none still ticked on re-read';
      console.warn(
        `⚠️ ${listLabel} skipped [unsafe-untick-unverified]: Send All safety filter could not verify the untick of ` +
          `unsafe targets: ${left}${hasFailed ? ' (untick reported failure)' : ''}; Start not pressed this cycle.`,
      );
      return null;
    }

    // This is 0 for an oasis list, where yellow rows are not unsafe.
    const yellow = unsafe.filter(isYellow).length;
    const tickedIds = ticked.map(({ id }) => id);
    // Counts rows that were selected before and are ticked still: 10 selected with 3 taken out
    // leaves 7. `tickedIds` can be longer, as it also holds ticked rows that are not usable.
    const targets = selected.filter(({ id }) => tickedIds.includes(id)).length;
    say(
      `${listLabel} | Send All safety filter | Removed lost: ${unsafe.length - yellow} | ` +
        `Removed with-losses: ${yellow} | Remaining: ${targets}`,
    );
    if (targets === 0) return skip('all targets unsafe; skipping Start Raid.');
    return { tickedIds, targets, selectable: boxes.length };
  }

  /** Answers what went wrong. */
  async function tickAll(): Promise<string | null> {
    const { elementId } = await farmPage.captureFarmListIdentity(container);
    const { handle } = await farmPage.findSelectAllCheckbox(container, elementId);
    if (!handle) return 'master checkbox not resolved; skipping.';
    const { success } = await farmPage.clickNativeSelectAll(page, handle, { listLabel, container, elementId });
    // The game may leave rows with swords out, and its box unticked where there are no others.
    const hasOnlySwords = boxes.every(({ row }) => row.lastRaid !== null);
    // A failed click is forgiven only in an oasis list whose usable rows all had swords before it;
    // `tickLeftOutYellow` then ticks the yellow ones singly.
    return success || (isOasisList && hasOnlySwords) ? null : 'select-all click failed; skipping.';
  }

  /** The game leaves them out of its own select-all. */
  async function tickLeftOutYellow(): Promise<void> {
    const leftOut = boxes.filter((box) => isYellow(box) && !box.ticked).map(({ id }) => id);
    if (leftOut.length === 0) return;
    const targets = leftOut.map((targetId) => ({ targetId }));
    const options = { listLabel, container, humanLikeDelayEnabled: true, shouldInterrupt };
    await farmPage.selectIndividualFarmTargets(page, targets, options);
    // The new read decides what was ticked, not the call's answer. With 4 left out and 1 still
    // unticked the log says 3 checked and 1 failed, and the list goes on with the rest.
    boxes = await readSelectable();
    const failed = boxes.filter(({ id, ticked }) => leftOut.includes(id) && !ticked).length;
    say(`FARM | Yellow swords checked | ${oasis} | Checked: ${leftOut.length - failed} | Failed: ${failed}`);
  }

  function skip(reason: string): null {
    console.warn(`⚠️ ${listLabel} | Send All: ${reason}`);
    return null;
  }
}

function say(text: string): void {
  console.log(`🌾 ${text}`);
}
