/*
 * Reads the workspace's settings and then takes them over, seeds them or leaves a decision to a
 * person. In shared mode a pass can write in either direction; otherwise only the executing device
 * acts, and it uploads nothing. Both ways rest on the position that the core keeps for a
 * workspace, a revision and a mark, and leave their result in the core's remarks.
 */
import type { WorkspaceSettingsAnswer } from '../../../modules/controlPlane/answers/settings.ts';
import { isEmpty } from './remoteDocument.ts';
import { type SyncCore, sharedSettingsLog, skippedBy } from './syncCore.ts';
import type { SharedSettingsStatus } from './terms.ts';

/** What this device does about the workspace's settings unasked. A pass answers null when it did nothing. */
export function createSyncPass(core: SyncCore) {
  const { remote, remarks, emit, getDocumentService, recordSynced, doubtedSections } = core;

  return async function runPass(): Promise<SharedSettingsStatus | null> {
    const workspaceId = core.getWorkspaceId();
    // A device that may not write its own settings stops before the fetch, because a pass could
    // end in a local write.
    if (!workspaceId || core.refuseLocalWrite()) return null;
    if (core.isSharedModeActive()) return syncShared(workspaceId);
    return core.isThisDeviceTheExecutor() ? syncAsExecutor(workspaceId) : null;
  };

  /** Here a save is not published, so what was changed on this device is never written over. */
  async function syncAsExecutor(workspaceId: string): Promise<SharedSettingsStatus | null> {
    const read = await remote.fetchShared();
    if (!read.ok) return null;
    const { revision } = read.shared;
    const localDigest = getDocumentService().localDigest();
    const status = core.classify(workspaceId, read.shared, localDigest);
    if (status === 'REMOTE_NEWER') apply(workspaceId, read.shared, 'the executing device');
    else if (status === 'IN_SYNC') recordSynced(workspaceId, revision, localDigest);
    else if (status !== 'EMPTY') {
      remarks.notice = { kind: 'decision-required', revision };
      // Once the mark is gone, a later pass in shared mode asks an OWNER device instead of writing
      // over its differing settings.
      core.unmark(workspaceId);
    }
    return status;
  }

  /** Here every save is published first, so every device takes what is newer. */
  async function syncShared(workspaceId: string): Promise<SharedSettingsStatus | null> {
    const read = await remote.fetchShared();
    remarks.lastError = read.ok ? null : read.code;
    if (!read.ok) return null;
    if (isEmpty(read.shared)) return seedFromOwner(workspaceId, read.shared);
    const status = takeOver(workspaceId, read.shared);
    // Doubts outlive a failed apply, so an equal revision number alone can't end the next pass.
    if (status === 'IN_SYNC') doubtedSections.clear();
    return status;
  }

  function takeOver(workspaceId: string, shared: WorkspaceSettingsAnswer): SharedSettingsStatus {
    const { revision, payload } = shared;
    const documents = getDocumentService();
    const position = core.positionIn(workspaceId);
    // With no doubted section this is true and the revision decides. With the mark at revision 7,
    // the workspace at 7 and one doubted section that differs, the pass goes on to the digests
    // instead of answering IN_SYNC.
    const lacksNothing = [...doubtedSections].every((key) => documents.remoteSectionMatchesLocal(payload, key));
    if (position.isMarked && position.revision === revision && lacksNothing) return 'IN_SYNC';
    const localDigest = documents.localDigest();
    // Equal content under another revision, say 7 here and 8 there, needs no write; only the
    // position moves on.
    if (localDigest === documents.comparableDigest(payload)) {
      recordSynced(workspaceId, revision, localDigest);
      return 'IN_SYNC';
    }
    if (!position.isMarked && core.getRole() === 'OWNER') return askOwner(revision);

    const isApplied = apply(workspaceId, shared, 'this member device');
    if (isApplied) remarks.conflict = null;
    emit({ kind: isApplied ? 'settings-applied' : 'settings-apply-failed', revision });
    return isApplied ? 'IN_SYNC' : 'DIVERGED';
  }

  /** He chooses once whose settings hold. */
  function askOwner(revision: number): SharedSettingsStatus {
    // Passes repeat, so the event goes out once per revision: a second pass at revision 8 stays
    // silent, while revision 9 is announced again.
    if (remarks.notice?.kind !== 'decision-required' || remarks.notice.revision !== revision) {
      remarks.notice = { kind: 'decision-required', revision };
      emit({ kind: 'settings-decision-required', revision });
    }
    return 'DIVERGED';
  }

  function apply(workspaceId: string, shared: WorkspaceSettingsAnswer, where: string): boolean {
    const { revision } = shared;
    const applied = core.apply(workspaceId, shared);
    remarks.notice = applied.success
      ? { kind: 'applied', revision, ...skippedBy(applied) }
      : { kind: 'apply-failed', revision, code: applied.error };
    if (applied.success) sharedSettingsLog.info(`applied revision ${revision} on ${where}.`);
    return applied.success;
  }

  async function seedFromOwner(workspaceId: string, empty: WorkspaceSettingsAnswer): Promise<SharedSettingsStatus> {
    // EMPTY stands for each way the seeding can fail here, so a later pass that still finds no
    // settings can try again.
    if (core.getRole() !== 'OWNER' || !empty.mayEdit) return 'EMPTY';
    const documents = getDocumentService();
    const payload = documents.buildPayload();
    if (!documents.validateForUpload(payload).success) return 'EMPTY';
    const written = await remote.write(empty.revision, payload);
    if (!written.ok) return 'EMPTY';

    const { revision } = written.shared;
    // The digest is that of the uploaded payload, not of the store as it is now, so a change made
    // during the upload isn't recorded as synced.
    recordSynced(workspaceId, revision, documents.comparableDigest(payload));
    sharedSettingsLog.info(`seeded revision ${revision} from this OWNER device.`);
    emit({ kind: 'settings-published', revision });
    return 'IN_SYNC';
  }
}
