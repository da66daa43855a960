/*
 * Handles the button that reloads the village's snapshot and the line below it. A click sends the
 * command and stores the answer as a failure or as a returned snapshot, each tagged with its
 * village; render then works out the button and the message from these and the current status. An
 * answer can thus arrive while another village is shown without appearing under it. Expired
 * failures are dropped at a render, not by a timer.
 */
import { translate } from '../../i18n/translate.ts';
import { finiteNumber, isFacts, listOf } from '../../parts/build/facts.ts';
import { setAttribute, setDisabled, setText } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { fieldsOf, filledText } from '../../parts/fields.ts';
import { letGo } from '../../parts/letGo.ts';
import type { BuildFrame } from './frame.ts';
import {
  getBuildSnapshotRefreshMessage,
  isBuildSnapshotRefreshBusyReason,
  type RefreshedSnapshot,
  type RefreshFailure,
} from './refreshMessage.ts';

const COMMAND = 'build.snapshot.refresh';
const BUILD_SNAPSHOT_REFRESH_BUSY_NOTICE_MS = 8_000;

/** "Reload snapshot": has the back end read the village shown, and tells what came of it. */
export function startSnapshotRefresh(frame: BuildFrame) {
  const { runner, status } = frame.page;
  const button = buttonById('buildProposalRefreshSnapshotButton');
  const line = byId('buildProposalSnapshotRefreshResult');
  // Each failure carries its own test for being over, since a refused command and a failed one
  // expire by different rules.
  let failure: (RefreshFailure & { villageId: string; isOver(): boolean }) | null = null;
  let returned: { villageId: string; snapshot: RefreshedSnapshot | null } | null = null;

  button.addEventListener('click', () => letGo(refresh()));

  return {
    forgetFailure() {
      // Lets the caller drop the failure early; the returned snapshot stays.
      failure = null;
    },
    render(isReviewBusy: boolean) {
      const villageId = frame.villageId();
      const refreshing = runner.isPending(COMMAND);
      // Has to come before the message is worked out, or an expired failure would be shown once
      // more.
      if (failure?.isOver()) failure = null;
      setText(
        button,
        translate(refreshing ? 'buildProposal.refreshSnapshotInProgress' : 'buildProposal.refreshSnapshot'),
      );
      setAttribute(button, 'aria-busy', refreshing ? 'true' : null);
      // Blocked while the runner has anything pending, whereas the label and the busy mark above
      // follow this command alone.
      setDisabled(button, isReviewBusy || villageId === null || runner.isPending());
      // A result for another village is held back but kept, so it can show again when that village
      // is chosen.
      const message = getBuildSnapshotRefreshMessage({
        refreshing,
        failure: failure?.villageId === villageId ? failure : null,
        stored: frame.build()?.snapshotsByVillageId[villageId ?? ''] ?? null,
        returned: returned?.villageId === villageId ? returned.snapshot : null,
      });
      setText(line, message ?? '');
    },
  };

  async function refresh(): Promise<void> {
    const villageId = frame.villageId();
    // Checked again at the click: the button's disabled state dates from the last render.
    if (villageId === null || runner.isPending(COMMAND)) return;
    const answering = runner.runCommand(COMMAND, { villageId });
    // Drawn between sending and waiting, so that the button shows the refresh in progress. After
    // the await it would come too late.
    status.redraw();
    const answer = await answering;
    if (!answer.accepted) {
      // The runner did not take the command, so the failure lasts only while something is still
      // pending there.
      failure = { villageId, reason: answer.reason, retryAtMs: null, isOver: () => !runner.isPending() };
    } else if (answer.outcome.success) {
      failure = null;
      // The village is the one that was asked for before the wait, not the one shown now. A
      // success also clears an earlier failure, even one of another village.
      returned = { villageId, snapshot: readSnapshot(fieldsOf(answer.outcome.result).snapshot) };
    } else {
      const { reason } = answer.outcome;
      const untilMs = Date.now() + BUILD_SNAPSHOT_REFRESH_BUSY_NOTICE_MS;
      // Only a busy reason expires, 8 seconds after the answer. Other failures stay until a
      // success, a newer failure or forgetFailure.
      const isOver = () => isBuildSnapshotRefreshBusyReason(reason) && Date.now() >= untilMs;
      failure = { villageId, reason, retryAtMs: finiteNumber(fieldsOf(answer.outcome).retryAtMs), isOver };
    }
    frame.redraw();
  }
}

/**
 * The answer is untyped, so each field is checked on its own. A missing 'complete' counts as
 * complete, since only an explicit false says otherwise, and codes without text are left out of
 * the warnings.
 */
function readSnapshot(value: unknown): RefreshedSnapshot | null {
  if (!isFacts(value)) return null;
  return {
    snapshotAt: filledText(value.snapshotAt),
    complete: value.complete !== false,
    warnings: listOf(value.warnings).flatMap((code) => filledText(code) ?? []),
    partsObservedAt: fieldsOf(value.partsObservedAt),
  };
}
