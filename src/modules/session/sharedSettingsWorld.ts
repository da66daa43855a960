import { hostOf } from '../../game/addresses.ts';
import type { SelectedWorld } from './selectedWorld.ts';
import { decideWorld, type WorkspaceBinding, type WorldDecisionReason } from './worldDecision.ts';

export type SharedSettingsWorld = Readonly<{
  host: string | null;
  source: 'workspace-binding' | 'workspace-selected-world' | null;
  reason: WorldDecisionReason | 'workspace-context-mismatch' | 'selected-world-host-unknown';
}>;

export type SharedSettingsWorldFacts = {
  selectedWorld: SelectedWorld;
  workspaceBinding: WorkspaceBinding | null;
  /** The workspace this device belongs to, when it knows. */
  expectedWorkspaceId?: string | null;
};

/** The world to which world-bound shared settings belong on this device. */
export function resolveSharedSettingsWorld({
  selectedWorld,
  workspaceBinding,
  expectedWorkspaceId,
}: SharedSettingsWorldFacts): SharedSettingsWorld {
  const { decision, reason, authoritative, boundHost } = decideWorld(selectedWorld, workspaceBinding);
  if (!authoritative) return unknown('workspace-context-unknown');
  if (expectedWorkspaceId && expectedWorkspaceId !== workspaceBinding?.id?.trim()) {
    return unknown('workspace-context-mismatch');
  }
  if (decision !== 'enter') return unknown(reason);
  if (boundHost) return Object.freeze({ host: boundHost.toLowerCase(), source: 'workspace-binding', reason });
  const host = hostOf(selectedWorld.gameWorldUrl);
  return host
    ? Object.freeze({ host, source: 'workspace-selected-world', reason })
    : unknown('selected-world-host-unknown');
}

function unknown(reason: SharedSettingsWorld['reason']): SharedSettingsWorld {
  return Object.freeze({ host: null, source: null, reason });
}
