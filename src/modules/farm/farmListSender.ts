import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';
import type { FarmListKey } from './farmListIdentity.ts';
import type { ShouldInterrupt, StartButtonStates, TickedFarmList } from './farmListPage.ts';
import type { FarmPage } from './farmPage.ts';
import type { ReleaseReason } from './page/cleanPage.ts';
import { rowBoxesOf } from './page/rowBoxes.ts';
import { verifyFarmTargetSelection } from './page/targetChoice.ts';

type PreparedFarmList = {
  key: FarmListKey;
  /** Its place among the runnable lists, for the log. */
  listIndex: number;
  startButton: ElementHandle;
  tickedIds: readonly string[];
};

/** Starts a cycle's lists one by one, and keeps account of the ticks that the cycle must not leave behind. */
export type FarmListSender = {
  /** From now on the list counts as ticked, until it was started. */
  noteTicked(list: TickedFarmList & { key: FarmListKey }): void;
  /** True once the press was dispatched: the list then counts as sent, unless the game turned it away. */
  pressStart(list: PreparedFarmList): Promise<boolean>;
  /** After a press all start buttons rest for a while: lets them come back before the next list is looked at. */
  untilRested(): Promise<void>;
  /** Whether a press met a dialog, a cover or a lost session: nothing more may be touched. */
  isPageBlocked(): boolean;
  /** Unticks every list that was not sent. */
  release(reason: ReleaseReason): Promise<void>;
  /** Does the work; when it fails, the ticks go before the failure is told. */
  guard<T>(work: () => Promise<T>): Promise<T>;
};

export function createFarmListSender(
  farmPage: FarmPage,
  page: GamePage,
  shouldInterrupt: ShouldInterrupt,
): FarmListSender {
  const unsent = new Map<FarmListKey, TickedFarmList>();
  let lastPress: { pressedKey: FarmListKey; before: StartButtonStates | null } | null = null;
  let pageBlocked = false;

  async function release(reason: ReleaseReason): Promise<void> {
    if (unsent.size > 0) await farmPage.untickListsBeforeRelease(page, unsent.values(), { reason });
    unsent.clear();
  }

  return {
    release,
    isPageBlocked: () => pageBlocked,
    noteTicked(list) {
      unsent.set(list.key, list);
    },
    async pressStart(list) {
      const before = await farmPage.snapshotStartButtonStates(page);
      const wasTurnedAway = await farmPage.watchStartAnswer(page);
      const pressed = await farmPage.clickFarmStartButton(page, list.startButton, list.listIndex, {
        verifyBeforePress: async () => (await isStillPrepared(farmPage, list)) && shouldInterrupt() !== 'stop',
        onPageBlocked: () => {
          pageBlocked = true;
        },
      });
      if (!pressed) return false;
      if (await wasTurnedAway()) {
        console.warn(`⚠️ Farm List ${list.listIndex + 1}: the game turned the start away; the session seems lost.`);
        pageBlocked = true;
        return false;
      }
      lastPress = { pressedKey: list.key, before };
      unsent.delete(list.key);
      await farmPage.waitForFarmListsDomStable(page);
      return true;
    },
    async untilRested() {
      if (!lastPress) return;
      const { pressedKey, before } = lastPress;
      lastPress = null;
      await farmPage.waitForStartButtonsToRecover(page, before, { pressedKey, shouldInterrupt });
    },
    async guard(work) {
      try {
        return await work();
      } catch (error) {
        await release('error');
        throw error;
      }
    },
  };
}

/**
 * Whether the start button still belongs to the list that was prepared, and that list still has exactly the ticks it was
 * given: one that lost them, because the page drew it anew, would raid all its targets.
 */
async function isStillPrepared(farmPage: FarmPage, { key, startButton, tickedIds }: PreparedFarmList) {
  const list = await farmPage.readFarmList(startButton);
  if (list?.key !== key) return false;
  const checkedRowIds = rowBoxesOf(list).flatMap(({ id, ticked }) => (ticked ? id : []));
  return verifyFarmTargetSelection({ checkedRowIds, intendedTargetIds: tickedIds }).success;
}
