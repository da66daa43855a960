/*
 * Holds the types and code strings in which the settings sync speaks to its callers. A request is
 * answered with a union told apart by ok, while a subscriber gets an event together with a fresh
 * public state. The notice and the conflict appear both in that state and in the overview, so
 * either one can explain why a pass did not settle.
 */
import type { WorkspaceSettingsAnswer } from '../../../modules/controlPlane/answers/settings.ts';
import type { AppliedPayload } from '../../../modules/settingsTransfer/shared/applyDocument.ts';

/** Where this device's settings stand against the workspace's. */
export type SharedSettingsStatus = 'EMPTY' | 'IN_SYNC' | 'REMOTE_NEWER' | 'LOCAL_CHANGED' | 'DIVERGED';

export type LocalWriteRefusal = 'inspection-mode' | 'storage-persistence-blocked';

type SharedSettingsNotice =
  | ({ kind: 'applied'; revision: number } & Skipped)
  | { kind: 'apply-failed'; revision: number; code: string }
  | { kind: 'decision-required'; revision: number };

/** Somebody else was quicker than a publish of the whole settings. */
type SharedSettingsConflict = Author & { attemptedRevision: number; currentRevision: number | null };

export type SharedSettingsPublicState = Readonly<
  Author &
    Remarks & {
      active: boolean;
      /**
       * Null while nothing has been read, whereas 0 is a real answer: the first publish expects
       * revision 0 and makes 1.
       */
      revision: number | null;
      /** Null before the workspace was first read. */
      mayEdit: boolean | null;
      lastError: string | null;
      lastCheckedAt: string | null;
    }
>;

/**
 * Leaves the payload out, so a caller learns where the settings stand without receiving them.
 */
export type SharedSettingsOverview = Omit<WorkspaceSettingsAnswer, 'payload'> &
  Remarks & { status: SharedSettingsStatus };

export type SharedSettingsOverviewAnswer = { ok: true; settings: SharedSettingsOverview } | SyncFailure;

/**
 * After a lost race the conflict names both sides, for example attempted 1 against current 2.
 */
export type PublishSettingsAnswer =
  | { ok: true; revision: number }
  | (SyncFailure & { conflict?: SharedSettingsConflict | null; settings?: SharedSettingsOverview | null });

/**
 * The reason comes with a refused local write; the revision tells which one stands now when
 * another was expected.
 */
export type ApplySettingsAnswer =
  | ({ ok: true; revision: number } & Pick<AppliedPayload, 'appliedSections'> & Skipped)
  | (SyncFailure & { reason?: LocalWriteRefusal; revision?: number });

export type SharedSettingsEvent = {
  kind: 'settings-published' | 'settings-applied' | 'settings-apply-failed' | 'settings-decision-required';
  revision: number;
  /** When only one was published. */
  section?: string;
};

export type SharedSettingsChange = SharedSettingsEvent & { settings: SharedSettingsPublicState };

/** Its code is one of the sync's, of the document's or of the gateway's. */
export type SyncFailure = { ok: false; code: string };

export type Skipped = Pick<AppliedPayload, 'skippedWorldBound' | 'skippedMilitaryVillages' | 'worldProvenance'>;

type Author = Pick<WorkspaceSettingsAnswer, 'updatedAt' | 'updatedByMemberId'>;
type Remarks = { notice: SharedSettingsNotice | null; conflict: SharedSettingsConflict | null };

export const SHARED_SETTINGS_SYNC_CODE = {
  REVISION_INVALID: 'shared-settings-revision-invalid',
  REVISION_CHANGED: 'shared-settings-revision-changed',
  IDENTITY_UNAVAILABLE: 'shared-settings-identity-unavailable',
  LOCAL_WRITE_REFUSED: 'shared-settings-local-write-refused',
  RESPONSE_MALFORMED: 'shared-settings-response-malformed',
  STALE_LOCAL: 'shared-settings-stale-local',
} as const;

/**
 * A refused save of a section carries such a code both as its error and as its reason.
 */
export const SHARED_SETTINGS_SAVE_REASON = {
  CONFLICT: 'shared-settings-conflict',
  NOT_PERMITTED: 'shared-settings-not-permitted',
  UNREACHABLE: 'shared-settings-unreachable',
  FAILED: 'shared-settings-publish-failed',
} as const;
