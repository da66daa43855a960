/*
 * Runs the export and the import of settings from four buttons and draws the card from a single
 * state object. A click starts an action, the action sends its command through request, and show
 * replaces the state and renders it. An import passes through two commands: choosing a file leaves
 * a pending import with a token, and applying sends that token back.
 */
import type { TransferRefusal } from '../../../../src/control/settings/transferCommands.ts';
import { setAttribute, setDisabled, setText } from '../../../parts/draw.ts';
import { buttonById, byId } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import type { Page } from '../../../shell/page.ts';
import {
  describeSettingsTransferFailure,
  formatSettingsTransferViewMessage,
  type TransferMessage,
  type TransferPhase,
} from './messages.ts';
import { buildSettingsTransferSummaryModel, type PendingImport } from './reviewModel.ts';
import { createReviewView } from './reviewView.ts';

/**
 * What is left out counts as not busy, no review and no message, so the empty object is the card
 * at rest.
 */
type CardState = { busy?: true; pending?: PendingImport; status?: TransferMessage; error?: TransferMessage | null };

/** Export, and an import in two steps: the owner sees what a file would do before it does it. Answers what draws it. */
export function startTransferCard({ commands, settingsImport }: Page): () => void {
  const drawReview = createReviewView();
  const actions = {
    settingsTransferExport: exportSettings,
    settingsTransferImport: chooseFile,
    settingsTransferConfirmApply: applyImport,
    settingsTransferConfirmCancel: async () => show({}),
  };
  const buttons = Object.entries(actions).map(([id, act]) => {
    const button = buttonById(id);
    button.addEventListener('click', () => letGo(act()));
    return button;
  });
  let state: CardState = {};

  return render;

  async function exportSettings(): Promise<void> {
    const answer = await request('export', commands.exportSettings());
    if (answer?.success)
      show({ status: { key: 'settingsTransfer.exportSuccess', values: { filePath: answer.fileName } } });
  }

  async function chooseFile(): Promise<void> {
    const pending = await request('choose', commands.chooseSettingsImportFile());
    // The token inside pending is what applyImport needs later. An earlier review is gone by now,
    // because request showed a state without it.
    if (pending?.success) show({ pending });
  }

  async function applyImport(): Promise<void> {
    const { pending } = state;
    // Without a pending import nothing is sent and answer is undefined. Passing pending on keeps
    // the review on screen while the command runs; a failure then drops it, as the error state
    // does not carry it.
    const answer = pending && (await request('apply', commands.applySettingsImport(pending.token), { pending }));
    if (answer?.success) {
      show({ status: { key: 'settingsTransfer.importSuccess', values: { backupFileName: answer.backupFileName } } });
    }
    // What could not be taken back is stored now.
    if (answer?.success || answer?.details?.rolledBack === false) await settingsImport.reloadFollowers();
  }

  /** Where it failed, the card says why; null is no answer at all. */
  async function request<Success extends { success: true }>(
    phase: TransferPhase,
    answering: Promise<Success | TransferRefusal>,
    shownMeanwhile: CardState = {},
  ): Promise<Success | TransferRefusal | null> {
    // Drawn before the first await, so the buttons are already disabled while the answer is on its
    // way.
    show({ ...shownMeanwhile, busy: true });
    const answer = await answering.catch(() => null);
    // Only a failure ends the busy state here. After a success the caller must call show itself,
    // or the card stays busy.
    if (!answer?.success) show({ error: describeSettingsTransferFailure(answer, phase) });
    return answer;
  }

  // Replaces the state instead of merging into it: showing a status also clears busy, the review
  // and an earlier error.
  function show(next: CardState): void {
    state = next;
    render();
  }

  function render(): void {
    const { busy = false, pending, status = null, error = null } = state;
    setAttribute(byId('settingsTransferCard'), 'aria-busy', String(busy));
    for (const button of buttons) setDisabled(button, busy);
    setText(byId('settingsTransferStatus'), formatSettingsTransferViewMessage(status));
    setText(byId('settingsTransferError'), formatSettingsTransferViewMessage(error));
    drawReview(pending ? buildSettingsTransferSummaryModel(pending) : null);
  }
}
