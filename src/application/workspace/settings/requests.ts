/*
 * Carries out what a person decides about the settings as a whole and turns each failure into a
 * refusal with a code. Publishing and applying are both bound to the revision that person saw: the
 * first sends it along as the expected one, the second compares it with a fresh read. Both clear
 * the remembered conflict and notice only after success. A publish that came too late also runs
 * the overview, so its answer shows how things stand now.
 */
import { asCount } from '../../../modules/controlPlane/answers/values.ts';
import { SHARED_SETTINGS_ERROR_CODE } from '../../../modules/settingsTransfer/shared/format.ts';
import type { FailureDetails } from '../../../modules/workspace/deviceAuthContract.ts';
import { refusal } from '../../../utils/results.ts';
import { WorkspaceChangedError } from '../generation.ts';
import { type SyncCore, skippedBy } from './syncCore.ts';
import {
  type ApplySettingsAnswer,
  SHARED_SETTINGS_SYNC_CODE as CODE,
  type PublishSettingsAnswer,
  type SharedSettingsOverviewAnswer,
  type SyncFailure,
} from './terms.ts';

/** The revision on the screen when the person chose. It is never swapped for a newer one. */
export type RevisionShown = { expectedRevision: unknown };

/** What a person asks about the settings as a whole. None of these rejects. */
export function createSyncRequests(core: SyncCore) {
  const { remote, remarks, emit, getDocumentService, getWorkspaceId } = core;

  return {
    getOverview: () => getOverview().catch(toFailure),
    publishLocal: (shown: RevisionShown) => publishLocal(asCount(shown.expectedRevision)).catch(toFailure),
    applyRemote: (shown: RevisionShown) => applyRemote(asCount(shown.expectedRevision)).catch(toFailure),
  };

  async function getOverview(): Promise<SharedSettingsOverviewAnswer> {
    const workspaceId = getWorkspaceId();
    if (!workspaceId) return refusal(CODE.IDENTITY_UNAVAILABLE);
    const read = await remote.fetchShared();
    if (!read.ok) return refusal(read.code);

    // The payload stays behind; the answer carries only the facts about it.
    const { payload: _, ...facts } = read.shared;
    const localDigest = getDocumentService().localDigest();
    const status = core.classify(workspaceId, read.shared, localDigest);
    if (status === 'IN_SYNC') core.recordSynced(workspaceId, facts.revision, localDigest, { markModel: false });
    // A conflict is dropped once the workspace has moved past it: noted at revision 5 and read at
    // 6 it goes, noted at 6 and read at 6 it stays. Without a known currentRevision the read
    // revision is compared with itself, so nothing is dropped.
    if ((remarks.conflict?.currentRevision ?? facts.revision) < facts.revision) remarks.conflict = null;
    return { ok: true, settings: { ...facts, status, conflict: remarks.conflict, notice: remarks.notice } };
  }

  async function publishLocal(expectedRevision: number | null): Promise<PublishSettingsAnswer> {
    // Only null is refused, not every falsy value, because 0 is a revision that may be published
    // over.
    if (expectedRevision === null) return refusal(CODE.REVISION_INVALID);
    const workspaceId = getWorkspaceId();
    if (!workspaceId) return refusal(CODE.IDENTITY_UNAVAILABLE);
    if (wouldUndoOthers(workspaceId, expectedRevision)) return refusal(CODE.STALE_LOCAL);

    const documents = getDocumentService();
    const payload = documents.buildPayload();
    const checked = documents.validateForUpload(payload);
    if (!checked.success) return refusal(checked.error);
    const written = await remote.write(expectedRevision, payload);
    if (!written.ok) {
      if (written.code !== 'SETTINGS_CONFLICT') return refusal(written.code);
      // The conflict is noted before the overview runs, because the overview both reports it and
      // may drop it. The answer reads the remark again afterwards, so its conflict can be null
      // when a still newer revision was found.
      remarks.conflict = { attemptedRevision: expectedRevision, ...whoWasQuicker(written.details) };
      const overview = await getOverview();
      return { ...refusal(written.code), conflict: remarks.conflict, settings: overview.ok ? overview.settings : null };
    }

    const { revision } = written.shared;
    remarks.conflict = null;
    remarks.notice = null;
    // The digest comes from the payload that was sent; edits made here while the write was under
    // way still count as differences.
    core.recordSynced(workspaceId, revision, documents.comparableDigest(payload));
    emit({ kind: 'settings-published', revision });
    return { ok: true, revision };
  }

  /** Only the owner, and only in his one choice, publishes over a revision that his device never had. */
  function wouldUndoOthers(workspaceId: string, expectedRevision: number): boolean {
    // Example: this device stands at revision 4 and the person saw 6. A marked device, or one that
    // isn't the OWNER's, is refused, since what came with 5 and 6 would be lost. An unmarked OWNER
    // device may go on, and a device that stands at 6 passes in any role.
    if (!core.isSharedModeActive() || expectedRevision === 0) return false;
    const { revision, isMarked } = core.positionIn(workspaceId);
    return revision !== expectedRevision && (isMarked || core.getRole() !== 'OWNER');
  }

  async function applyRemote(expectedRevision: number | null): Promise<ApplySettingsAnswer> {
    if (expectedRevision === null) return refusal(CODE.REVISION_INVALID);
    // The refusal comes before the fetch and again hands its reason to the caller, beside the
    // general code.
    const reason = core.refuseLocalWrite();
    if (reason) return { ...refusal(CODE.LOCAL_WRITE_REFUSED), reason };
    const workspaceId = getWorkspaceId();
    if (!workspaceId) return refusal(CODE.IDENTITY_UNAVAILABLE);
    const read = await remote.fetchShared();
    if (!read.ok) return refusal(read.code);
    const { revision } = read.shared;
    // If the person saw 6 and the read brings 7, nothing is written here; the answer names 7 so
    // that the choice can be made anew.
    if (revision !== expectedRevision) return { ...refusal(CODE.REVISION_CHANGED), revision };

    const applied = core.apply(workspaceId, read.shared);
    if (!applied.success) return refusal(applied.error);
    remarks.conflict = null;
    remarks.notice = null;
    emit({ kind: 'settings-applied', revision });
    return { ok: true, revision, appliedSections: applied.appliedSections, ...skippedBy(applied) };
  }
}

/**
 * The result has the same three fields whatever came in: missing details, or a missing field,
 * become null.
 */
export function whoWasQuicker(details: FailureDetails | null | undefined) {
  const { currentRevision = null, updatedAt = null, updatedByMemberId = null } = details ?? {};
  return { currentRevision, updatedAt, updatedByMemberId };
}

/** Two things throw: a call that the device's leave has overtaken, and a store of this device that can't be read. */
export function toFailure(error: unknown): SyncFailure {
  // Whatever isn't a WorkspaceChangedError is reported as an unreadable store, so a new kind of
  // error thrown in these paths needs its own branch to be told apart.
  const hasLeft = error instanceof WorkspaceChangedError;
  return refusal(hasLeft ? CODE.IDENTITY_UNAVAILABLE : SHARED_SETTINGS_ERROR_CODE.CURRENT_UNREADABLE);
}
