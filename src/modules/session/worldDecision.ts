import { hostOf } from '../../game/addresses.ts';
import type { SelectedWorld } from './selectedWorld.ts';

/** What the control plane says of this device's workspace; it may not be bound to a game world yet. */
export type WorkspaceBinding = { id: string | null; worldHost: string | null };

export type WorldDecision = {
  decision: 'enter' | 'select';
  reason: WorldDecisionReason;
  /** Whether the workspace was known, so that its binding could decide. */
  authoritative: boolean;
  bound: boolean;
  boundHost: string | null;
};

export type WorldDecisionReason =
  | 'workspace-context-unknown'
  | 'selected-world-matches-workspace'
  | 'selected-world-owned'
  | 'no-selected-world'
  | 'selected-world-foreign-workspace'
  | 'workspace-world-unbound'
  | 'selected-world-host-mismatch'
  | 'selected-world-unscoped';

/** Whether the selected world may be entered, or the owner has to choose one. */
export function decideWorld(selected: SelectedWorld, binding: WorkspaceBinding | null): WorldDecision {
  const workspaceId = binding?.id?.trim() || null;
  const boundHost = binding?.worldHost?.trim() || null;
  const decide = (decision: WorldDecision['decision'], reason: WorldDecisionReason): WorldDecision => ({
    decision,
    reason,
    authoritative: workspaceId !== null,
    bound: boundHost !== null,
    boundHost,
  });

  if (!selected.wuid) return decide('select', 'no-selected-world');
  if (!workspaceId) return decide('enter', 'workspace-context-unknown');
  const isOwned = selected.workspaceId === workspaceId;
  if (selected.workspaceId && !isOwned) return decide('select', 'selected-world-foreign-workspace');

  const selectedHost = hostOf(selected.gameWorldUrl);
  if (boundHost && selectedHost) {
    return selectedHost === boundHost.toLowerCase()
      ? decide('enter', 'selected-world-matches-workspace')
      : decide('select', 'selected-world-host-mismatch');
  }
  if (isOwned) return decide('enter', 'selected-world-owned');
  return decide('select', boundHost ? 'selected-world-unscoped' : 'workspace-world-unbound');
}
