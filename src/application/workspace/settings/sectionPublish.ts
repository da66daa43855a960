/*
 * Takes a change of one section through fetch, patch, check and upload, then runs the caller's
 * local commit and brings this device's recorded position up to date. A refusal on the way to the
 * workspace ends the save before the commit. While the core reports sharing as open, nothing is
 * uploaded: the mark is removed and the commit runs at once. Failures of the gateway are sorted
 * into a few reasons, with the code or the newer revision added where it helps the caller.
 */
import { isDeepStrictEqual } from 'node:util';
import type { WorkspaceSettingsAnswer } from '../../../modules/controlPlane/answers/settings.ts';
import type { DeviceAuthCode, GatewayFailure } from '../../../modules/workspace/deviceAuthContract.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { letGo } from '../../../utils/letGo.ts';
import { isEmpty } from './remoteDocument.ts';
import { toFailure, whoWasQuicker } from './requests.ts';
import { type SyncCore, sharedSettingsLog } from './syncCore.ts';
import { SHARED_SETTINGS_SYNC_CODE as CODE, SHARED_SETTINGS_SAVE_REASON as REASON } from './terms.ts';

/**
 * The villageIds go along wherever the section's value is read, compared or patched, so the three
 * steps must get the same ones.
 */
export type SectionSave<Committed> = {
  sectionKey: string;
  nextValue: unknown;
  villageIds?: readonly string[];
  /** Saves the same change on this device. */
  commitLocal: () => Committed;
  /** Writes over what another device has changed in this section. */
  reapply?: boolean;
};

/**
 * A sharedRevision on a refusal means that the workspace took the change but the commit on this
 * device failed.
 */
export type SaveRefusal = { success: false; error: string; reason?: string; sharedRevision?: number } & Explanation;

type Explanation = {
  code?: string;
  message?: string;
  current?: { revision: number | null; updatedAt: string | null; updatedByMemberId: string | null };
};

/**
 * It keeps both ends of the write: base is what was read before it, revision is what the write
 * produced. Settling needs the two to tell whether this device had missed something.
 */
type Published = {
  success: true;
  workspaceId: string;
  base: WorkspaceSettingsAnswer;
  payload: object;
  revision: number;
};

const NOT_PERMITTED_CODES: readonly DeviceAuthCode[] = ['SETTINGS_NOT_EDITABLE', 'PERMISSION_DENIED'];
const UNREACHABLE_CODES: readonly DeviceAuthCode[] = ['NETWORK_ERROR', 'SERVER_ERROR', 'CONFIGURATION_ERROR'];

/** Saves one section into the workspace's settings, beside what others have changed there, and only then here. */
export function createSectionPublish(core: SyncCore, syncNow: () => Promise<unknown>) {
  const { remote, getDocumentService } = core;

  return async function publishSection<Committed extends { success: boolean }>(
    save: SectionSave<Committed>,
  ): Promise<Committed | (Committed & { sharedRevision: number }) | SaveRefusal> {
    if (core.isSharingOpen()) return saveHere(save);
    // A throw, such as a change of workspace during the call, becomes an ordinary refusal here,
    // and the commit is not run.
    const published = await publish(save).catch((error) => refusal(REASON.FAILED, { code: toFailure(error).code }));
    if (!published.success) return published;
    const committed = commit(save);
    // After a failed commit the position stays where it was. Moving it would claim that this
    // device has a section it never stored.
    if (committed.success) settle(published, save.sectionKey);
    return { ...committed, sharedRevision: published.revision };
  };

  /** That he is to be asked is noted first, or the next save of another device could undo this one. */
  function saveHere<Committed extends { success: boolean }>(save: SectionSave<Committed>): Committed | SaveRefusal {
    const workspaceId = core.getWorkspaceId();
    // If the mark can't be removed, the save stops before the commit. Without a workspace there is
    // no mark to remove.
    if (workspaceId && !core.unmark(workspaceId)) return refusal('persistence-failed');
    return commit(save);
  }

  async function publish(save: SectionSave<unknown>): Promise<Published | SaveRefusal> {
    const refused = core.refuseLocalWrite();
    if (refused) return refusal(refused);
    const workspaceId = core.getWorkspaceId();
    if (!workspaceId) return refusal(REASON.FAILED, { code: CODE.IDENTITY_UNAVAILABLE });
    const judged = await readBase(workspaceId, save);
    if (!judged.success) return judged;
    const { base } = judged;
    const documents = getDocumentService();
    // The owner's first save brings all his settings along.
    const start = isEmpty(base) && core.getRole() === 'OWNER' ? documents.buildPayload() : base.payload;
    // The patch goes on top of the workspace's payload, so the other sections keep the values they
    // have there, not the ones on this device.
    const composed = documents.composeSectionPatch(start, save.sectionKey, save.nextValue, save);
    if (!composed.success) return refusal(composed.error);
    const { payload } = composed;
    const checked = documents.validateForUpload(payload);
    if (!checked.success) return refusal(checked.error, { message: checked.message });

    // The write names the revision that was just read. If that was 8 and another device has saved
    // 9 meanwhile, the control plane can refuse it as a conflict.
    const written = await remote.write(base.revision, payload);
    if (!written.ok) return classifyWriteFailure(written);
    return { success: true, workspaceId, base, payload, revision: written.shared.revision };
  }

  /** The workspace's settings as they are now, unless the save must not go on top of them. */
  async function readBase(
    workspaceId: string,
    save: SectionSave<unknown>,
  ): Promise<Pick<Published, 'success' | 'base'> | SaveRefusal> {
    const ownValue = () => getDocumentService().localSectionValue(save.sectionKey, save.villageIds);
    // This must be taken before the fetch. Read after it, the value would only be compared with
    // itself, and a change made during the wait would go unseen.
    const madeFrom = ownValue();
    const read = await remote.fetchShared();
    if (!read.ok) {
      const { code } = read;
      return NOT_PERMITTED_CODES.includes(code) ? refusal(REASON.NOT_PERMITTED) : refusal(REASON.UNREACHABLE, { code });
    }
    const base = read.shared;
    // This comes before the look at reapply, which overrides a conflict but not a missing right to
    // edit.
    if (!base.mayEdit) return refusal(REASON.NOT_PERMITTED);
    // Another save, or a pass, may have changed the section here meanwhile: the new value knows nothing of it.
    const isOutdated = !isDeepStrictEqual(ownValue(), madeFrom);
    // With reapply both comparisons are skipped, yet the write is still bound to the revision read
    // here.
    if (!save.reapply && (isOutdated || isChangedElsewhere(workspaceId, base, save))) {
      const { revision, updatedAt, updatedByMemberId } = base;
      return refusal(REASON.CONFLICT, { current: { revision, updatedAt, updatedByMemberId } });
    }
    return { success: true, base };
  }

  function isChangedElsewhere(workspaceId: string, base: WorkspaceSettingsAnswer, save: SectionSave<unknown>): boolean {
    // At the same revision nobody else has saved, and an empty document holds nothing to lose.
    // Otherwise the section itself decides: with this device at 5 and the workspace at 7, the save
    // goes on if 6 and 7 left this section as it is here.
    if (isEmpty(base) || core.positionIn(workspaceId).revision === base.revision) return false;
    return !getDocumentService().remoteSectionMatchesLocal(base.payload, save.sectionKey, save);
  }

  function settle({ workspaceId, base, payload, revision }: Published, section: string): void {
    const position = core.positionIn(workspaceId);
    // Example: position 5, base 7, published as 8. Recording 8 would hide what 6 and 7 changed in
    // other sections, so the position stays at 5 and a sync is asked for. With position 7 and base
    // 7 nothing was missed, and 8 may be recorded.
    const wasBehind = position.revision !== base.revision && !isEmpty(base);
    if (!wasBehind) {
      const documents = getDocumentService();
      const localDigest = documents.localDigest();
      // An owner whose other sections still differ has his one choice ahead of him.
      const isVouched = position.isMarked || localDigest === documents.comparableDigest(payload);
      if (isVouched) core.recordSynced(workspaceId, revision, localDigest);
    }
    core.remarks.conflict = null;
    sharedSettingsLog.info(`published "${section}" as revision ${revision}.`);
    core.emit({ kind: 'settings-published', revision, section });
    // The sync isn't awaited, so the save is answered without waiting for it.
    if (wasBehind) letGo(syncNow());
  }
}

/**
 * A commit that throws becomes a refusal, while one that returns its own failure is handed on
 * unchanged.
 */
function commit<Committed>({ commitLocal }: SectionSave<Committed>): Committed | SaveRefusal {
  try {
    return commitLocal();
  } catch (error) {
    return { success: false, error: 'persistence-failed', message: safeErrorMessage(error) ?? undefined };
  }
}

/**
 * The order matters. A malformed answer carries SERVER_ERROR and would otherwise count as
 * unreachable, although an answer did come. After that, status 409 means a conflict whatever the
 * code says, and a code found in neither list ends as FAILED.
 */
function classifyWriteFailure({ code, detail, httpStatus, details }: GatewayFailure): SaveRefusal {
  if (detail === CODE.RESPONSE_MALFORMED) return refusal(REASON.FAILED, { code: detail });
  if (httpStatus === 409 || code === 'SETTINGS_CONFLICT') {
    const { currentRevision: revision, ...author } = whoWasQuicker(details);
    return refusal(REASON.CONFLICT, { current: { revision, ...author } });
  }
  if (NOT_PERMITTED_CODES.includes(code)) return refusal(REASON.NOT_PERMITTED, { code });
  return refusal(UNREACHABLE_CODES.includes(code) ? REASON.UNREACHABLE : REASON.FAILED, { code });
}

/**
 * The same text fills error and reason, so callers can read either one.
 */
function refusal(reason: string, explanation: Explanation = {}): SaveRefusal {
  return { success: false, error: reason, reason, ...explanation };
}
