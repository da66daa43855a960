import {
  normalizeWorkspaceSettingsResponse,
  type WorkspaceSettingsAnswer,
} from '../../../modules/controlPlane/answers/settings.ts';
import { SHARED_SETTINGS_ERROR_CODE as ERROR } from '../../../modules/settingsTransfer/shared/format.ts';
import type { GatewayAnswer, GatewayFailure } from '../../../modules/workspace/deviceAuthContract.ts';
import type { DeviceAuthService } from '../../../modules/workspace/deviceAuthService.ts';
import { toIsoTime } from '../../../utils/isoTime.ts';
import { createGeneration } from '../generation.ts';
import { SHARED_SETTINGS_SYNC_CODE as CODE } from './terms.ts';

export type RemoteDocumentDeps = {
  deviceAuth: Pick<DeviceAuthService, 'callAuthenticated'>;
  /** Answers whether this device knows the workspace's world: without it, what belongs to one world is left out. */
  learnWorld: () => Promise<boolean>;
};

export type DocumentReply = { ok: true; shared: WorkspaceSettingsAnswer } | GatewayFailure;

/** Settings taken or saved in part would pass for whole. */
const WORLD_UNKNOWN: GatewayFailure = { ok: false, code: 'SERVER_ERROR', detail: ERROR.WORLD_UNAVAILABLE };

export const isEmpty = ({ payload }: WorkspaceSettingsAnswer) => Object.keys(payload).length === 0;

/** The workspace's settings at the control plane. A call throws when they were forgotten before its answer came. */
export function createRemoteDocument({ deviceAuth, learnWorld }: RemoteDocumentDeps) {
  const generation = createGeneration();
  let latest: WorkspaceSettingsAnswer | null = null;
  let lastCheckedAt: string | null = null;

  return {
    getLatest: () => latest,
    getLastCheckedAt: () => lastCheckedAt,
    /** A slow read that a later revision has overtaken answers that one. */
    async fetchShared(): Promise<DocumentReply> {
      const reading = Promise.all([deviceAuth.callAuthenticated('getWorkspaceSettings', {}), learnWorld()]);
      const { reply, newer } = await receive(
        reading.then(([answer, isWorldKnown]) => (answer.ok && !isWorldKnown ? WORLD_UNKNOWN : answer)),
      );
      if (reply.ok) lastCheckedAt = toIsoTime(Date.now());
      return newer ? { ok: true, shared: newer } : reply;
    },
    async write(expectedRevision: number, payload: object): Promise<DocumentReply> {
      const writing = deviceAuth.callAuthenticated('updateWorkspaceSettings', { expectedRevision, payload });
      return (await receive(writing)).reply;
    },
    forget(): void {
      generation.raise();
      latest = null;
    },
  };

  /** Only what was learnt meanwhile overtakes an answer: a control plane that was set back is still believed. */
  async function receive(call: Promise<GatewayAnswer>) {
    const before = latest;
    const reply = toReply(await generation.within(call));
    const meanwhile = latest === before ? null : latest;
    const newer = reply.ok && meanwhile && meanwhile.revision > reply.shared.revision ? meanwhile : null;
    if (reply.ok && !newer) latest = reply.shared;
    return { reply, newer };
  }
}

function toReply(answer: GatewayAnswer): DocumentReply {
  if (!answer.ok) return answer;
  const shared = normalizeWorkspaceSettingsResponse(answer.body);
  return shared ? { ok: true, shared } : { ok: false, code: 'SERVER_ERROR', detail: CODE.RESPONSE_MALFORMED };
}
