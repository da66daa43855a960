import type {
  DualOverview,
  DualOverviewAnswer,
  DualTransferStep,
} from '../../../../src/application/workspace/account/terms.ts';
import type { SharedSettingsOverview } from '../../../../src/application/workspace/settings/terms.ts';
import type { AuditEvent } from '../../../../src/modules/controlPlane/answers/audit.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { BridgeFailure } from '../bridge.ts';

/** All that the screen knows. It holds the data of one workspace at a time. */
export type DualUi = WorkspaceData & {
  loading: boolean;
  loaded: boolean;
  loadErrorCode: string | null;
  busyAction: string | null;
  actionErrorCode: string | null;
  actionNoticeKey: TextKey | null;
  /** When this device's wait for its predecessor ends. */
  handoverDeadline: number;
};

type WorkspaceData = {
  overview: DualOverviewAnswer | BridgeFailure | null;
  actionStep: DualTransferStep | null;
  audit: {
    events: readonly AuditEvent[];
    nextCursor: number | null;
    loading: boolean;
    loaded: boolean;
    errorCode: string | null;
  };
  shared: { settings: SharedSettingsOverview | null; errorCode: string | null };
  operational: { errorCode: string | null };
};

export function createDualViewUiState(): DualUi {
  return {
    ...noWorkspaceData(),
    loading: false,
    loaded: false,
    loadErrorCode: null,
    busyAction: null,
    actionErrorCode: null,
    actionNoticeKey: null,
    handoverDeadline: 0,
  };
}

/** The records are replaced, not emptied: a load that is still out writes into one that nobody shows. */
export function resetDualWorkspaceState(ui: DualUi): void {
  Object.assign(ui, noWorkspaceData());
}

export function dualWorkspaceKey({ workspace, viewer }: DualOverview): string {
  return [workspace.id, viewer.memberId, viewer.deviceId].join('|');
}

function noWorkspaceData(): WorkspaceData {
  return {
    overview: null,
    actionStep: null,
    audit: { events: [], nextCursor: null, loading: false, loaded: false, errorCode: null },
    shared: { settings: null, errorCode: null },
    operational: { errorCode: null },
  };
}
