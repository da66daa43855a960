/*
 * Gives a gold finish its eyes and hands on one village's game page. Reads gather the account
 * facts and the build queue into one sight, presses go through the shared build-button helper and
 * return evidence of how far the click got, and waits poll those same reads until a condition
 * holds or time runs out. The caller reaches the queue view first, then opens the dialog, reads it
 * and confirms. Nothing is remembered here between calls, so an answer comes from the page as it
 * is at that moment.
 */
import { FRAME, readActiveVillageId } from '../../../game/frame.ts';
import { parseTravianAmount } from '../../../game/texts.ts';
import { LOOK_PAUSE_MS, waitForDocument } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { readLiveStatusEvidenceInPage } from '../../liveStatus/stockEvidence.page.ts';
import type { VillageViews } from '../../navigation/villageViews.ts';
import {
  type BuildPressEvidence,
  clickBuildButtonWithDispatchEvidence,
  mayHaveReachedGame,
} from '../executor/buildButtonPress.ts';
import { getTravianBuildQueue } from '../reading/gameQueueReader.ts';
import { currentVillageView, verifyServerHostOnPage } from '../reading/pageAddress.ts';
import { returnToResourceView } from '../reading/resourceView.ts';
import type { BuildScope } from '../tasks/taskEnvelope.ts';
import { readOwnPlayerQueueFacts } from '../village/constructionQueueLimit.ts';
import type { GameBuildQueueSnapshot } from '../village/gameBuildQueue.ts';
import {
  CONFIRM_BUTTON,
  FINISH_BUTTON,
  FINISH_DIALOG,
  type FinishDialogRead,
  readFinishDialogInPage,
} from './finishDialog.page.ts';
import type { GoldAccount } from './goldDecision.ts';

/** All that finishing with gold reads of the game page and does on it. */
export type FinishingPage = {
  read(): Promise<VillageSight>;
  reachQueueView(): Promise<boolean>;
  /** Costs nothing yet. Null once the dialog had its time to come. */
  openDialog(): Promise<'finish-now-button-missing' | 'finish-now-click-failed' | null>;
  readDialog(): Promise<FinishDialogRead>;
  /** The one press that spends gold. */
  confirm(isStillRight: () => Promise<boolean>): Promise<BuildPressEvidence>;
  /** The last sight, once it will do or the game has had its time. */
  awaitSight(willDo: (sight: VillageSight) => boolean): Promise<VillageSight>;
  closeDialog(): Promise<unknown>;
};

export type VillageSight = GoldAccount & {
  isExpectedVillage: boolean;
  /** Null on a page that shows no queue. */
  queue: GameBuildQueueSnapshot | null;
};

export type FinishingPageDeps = {
  views: Pick<VillageViews, 'resolveVillageViewControl' | 'clickVillageViewControl'>;
  closeGameDialog(page: GamePage, options: { context: string }): Promise<unknown>;
};

const DIALOG_WAIT = { timeoutMs: 5_000, pauseMs: LOOK_PAUSE_MS };
const PROOF_WAIT = { timeoutMs: 10_000, pauseMs: LOOK_PAUSE_MS };

export function createFinishingPage(deps: FinishingPageDeps, page: GamePage, scope: BuildScope): FinishingPage {
  const readDialog = () => page.$$eval(FINISH_DIALOG, readFinishDialogInPage);

  async function read(): Promise<VillageSight> {
    // Only the evidence read may fail: its rejection becomes null and the sight goes on without
    // it, while a rejection of either other read rejects the whole sight. Off the village views
    // the queue is null, which is not the same as an empty queue.
    const [evidence, activeVillageId, queue] = await Promise.all([
      page.evaluate(readLiveStatusEvidenceInPage, FRAME).catch(() => null),
      readActiveVillageId(page),
      currentVillageView(page) ? getTravianBuildQueue(page) : null,
    ]);
    const player = readOwnPlayerQueueFacts(evidence?.villageBoxesScript ?? null, {
      expectedVillageId: scope.villageId,
    });
    // A village id alone doesn't say which server the page is on, so id and host must both match.
    return {
      tribeId: player?.tribeId ?? null,
      plusActive: player?.plusActive ?? null,
      balance: parseTravianAmount(evidence?.gold),
      isExpectedVillage: activeVillageId === scope.villageId && verifyServerHostOnPage(page, scope.serverHost),
      queue,
    };
  }

  return {
    read,
    readDialog,
    awaitSight: (willDo) => pollUntil(read, willDo, PROOF_WAIT),
    closeDialog: () => deps.closeGameDialog(page, { context: 'gold finishing' }),

    async reachQueueView() {
      if (currentVillageView(page)) return true;
      const { success } = await returnToResourceView(page, deps.views);
      // Later reads need the new document, so the move isn't over when the view control has been
      // clicked.
      if (success) await waitForDocument(page);
      return success;
    },

    async openDialog() {
      const button = page.locator(`${FINISH_BUTTON}:not(:disabled)`);
      // Two enabled buttons count as missing just like none, since it would be unclear which one
      // to press.
      if ((await button.count()) !== 1) return 'finish-now-button-missing';
      // Opening the dialog is free, so this target check lets everything pass; the real question
      // is asked in confirm.
      const verifyTarget = async () => ({ ok: true }) as const;
      const press = await clickBuildButtonWithDispatchEvidence(page, button, { verifyTarget });
      if (!mayHaveReachedGame(press)) return 'finish-now-click-failed';
      // Whether the dialog came within the 5 seconds isn't reported, so whoever reads it next has
      // to judge the dialog count.
      await pollUntil(readDialog, ({ dialogCount }) => dialogCount > 0, DIALOG_WAIT);
      return null;
    },

    confirm: (isStillRight) =>
      clickBuildButtonWithDispatchEvidence(page, page.locator(CONFIRM_BUTTON), {
        // The caller's answer serves as the target check of this press, which puts it as close to
        // the click as the helper allows.
        verifyTarget: async () => ((await isStillRight()) ? { ok: true } : { ok: false, reason: 'no-longer-right' }),
      }),
  };
}
