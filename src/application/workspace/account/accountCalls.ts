import {
  type Collaboration,
  normalizeCollaborationResponse,
} from '../../../modules/controlPlane/answers/collaboration.ts';
import { normalizeControllerResponse } from '../../../modules/controlPlane/answers/controller.ts';
import type { ControlPlaneInput, ControlPlaneMethod } from '../../../modules/controlPlane/methods.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import type { Reader } from '../../../utils/readers.ts';
import type { ExecutorAuthorityService } from '../executorAuthorityService.ts';
import type { SharedOperationalStateService } from '../sharedOperationalStateService.ts';
import type { SharedSettingsSyncService } from '../sharedSettingsSyncService.ts';
import { DUAL_OPERATION_CODE as CODE, type DualAnswer, type DualConfirmation, refuse } from './terms.ts';

export type Account = ReturnType<typeof createAccountCalls>;

export type DualOperationsDeps = {
  deviceAuth: Pick<DeviceAuthService, 'callAuthenticated' | 'getWorkspaceIdentity' | 'forgetDepartedMembership'>;
  executorAuthority: ExecutorAuthorityService;
  sharedSettings: Pick<SharedSettingsSyncService, 'getOverview' | 'publishLocal' | 'applyRemote' | 'reset'>;
  observeCollaboration: SharedOperationalStateService['observeCollaboration'];
  /** The host's own dialog, whatever the page has asked before. */
  confirm: (request: DualConfirmation) => Promise<boolean>;
  isBotStopped: () => boolean;
  /** Gives control back too, once nothing plays any more. */
  stopBot: () => Promise<unknown>;
  /** This device has left its workspace, or the owner has sent everybody else away. */
  onWorkspaceSwitched: () => void;
};

/** What every operation on the shared account stands on. Nothing is remembered: each decides from a read of its own. */
export function createAccountCalls(deps: DualOperationsDeps) {
  const { deviceAuth, executorAuthority } = deps;
  const readCollaboration = () => ask('getCollaboration', {}, normalizeCollaborationResponse);

  return {
    ...deps,
    ask,
    tell,
    readCollaboration,
    async readAsOwner(): Promise<DualAnswer<{ answer: Collaboration }>> {
      const read = await readCollaboration();
      return read.ok && read.answer.viewer.role !== 'OWNER' ? refuse('PERMISSION_DENIED') : read;
    },
    setControlMode: (input: ControlPlaneInput<'setControlMode'>) =>
      ask('setControlMode', input, normalizeControllerResponse),
    /** Its failure changes nothing of what the control plane has done. */
    refreshExecutor: () => executorAuthority.refresh().catch(executorAuthority.getPublicState),
  };

  async function ask<Method extends ControlPlaneMethod, Answer>(
    method: Method,
    input: ControlPlaneInput<Method>,
    read: Reader<Answer>,
  ): Promise<DualAnswer<{ answer: Answer }>> {
    const reply = await deviceAuth.callAuthenticated(method, input);
    if (!reply.ok) {
      const { code, serverReason = null, details = null } = reply;
      return { ok: false, code, serverReason, details };
    }
    const answer = read(reply.body);
    return answer === null ? refuse(CODE.RESPONSE_MALFORMED) : { ok: true, answer };
  }

  /** For a call whose answer says no more than that it was done. */
  async function tell<Method extends ControlPlaneMethod>(
    method: Method,
    input: ControlPlaneInput<Method>,
  ): Promise<DualAnswer> {
    const reply = await ask(method, input, () => true);
    return reply.ok ? { ok: true } : reply;
  }
}
