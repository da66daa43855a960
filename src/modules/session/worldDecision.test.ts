import { expect, test } from 'vitest';
import type { SelectedWorld } from './selectedWorld.ts';
import { resolveSharedSettingsWorld } from './sharedSettingsWorld.ts';
import { decideWorld, type WorkspaceBinding } from './worldDecision.ts';

const NONE: SelectedWorld = { wuid: null, name: null, avatarName: null, gameWorldUrl: null, workspaceId: null };
const on = (host: string | null, workspaceId: string | null = null): SelectedWorld => ({
  ...NONE,
  wuid: 'w-1',
  gameWorldUrl: host && `https://${host}`,
  workspaceId,
});
const to = (worldHost: string | null, id: string | null = 'A'): WorkspaceBinding => ({ id, worldHost });

test.each<{
  selected: SelectedWorld;
  binding: WorkspaceBinding | null;
  decision: string;
  reason: string;
  /** The world of the shared settings; null for the decision's own reason. */
  host?: string | null;
  hostReason?: string;
}>([
  { selected: NONE, binding: to('ts1.x'), decision: 'select', reason: 'no-selected-world' },
  {
    selected: on('ts1.x', 'B'),
    binding: null,
    decision: 'enter',
    reason: 'workspace-context-unknown',
  },
  { selected: on('ts1.x', 'B'), binding: to('ts1.x'), decision: 'select', reason: 'selected-world-foreign-workspace' },
  {
    selected: on('ts1.x'),
    binding: to(' TS1.x '),
    decision: 'enter',
    reason: 'selected-world-matches-workspace',
    host: 'ts1.x',
  },
  { selected: on('ts1.x', 'A'), binding: to('ts2.x'), decision: 'select', reason: 'selected-world-host-mismatch' },
  { selected: on('ts1.x', 'A'), binding: to(null), decision: 'enter', reason: 'selected-world-owned', host: 'ts1.x' },
  { selected: on('ts1.x'), binding: to(null), decision: 'select', reason: 'workspace-world-unbound' },
  { selected: on(null, 'A'), binding: to('ts1.x'), decision: 'enter', reason: 'selected-world-owned', host: 'ts1.x' },
  { selected: on(null), binding: to('ts1.x'), decision: 'select', reason: 'selected-world-unscoped' },
  {
    selected: on(null, 'A'),
    binding: to(null),
    decision: 'enter',
    reason: 'selected-world-owned',
    hostReason: 'selected-world-host-unknown',
  },
])('$reason: $decision', ({ selected, binding, decision, reason, host = null, hostReason = reason }) => {
  expect(decideWorld(selected, binding)).toMatchObject({ decision, reason, authoritative: binding !== null });
  const source = host && (binding?.worldHost ? 'workspace-binding' : 'workspace-selected-world');
  expect(resolveSharedSettingsWorld({ selectedWorld: selected, workspaceBinding: binding })).toEqual({
    host,
    source,
    reason: hostReason,
  });
});

test('shared settings of another workspace than this device belongs to have no world here', () => {
  const facts = { selectedWorld: on('ts1.x', 'A'), workspaceBinding: to('ts1.x') };
  expect(resolveSharedSettingsWorld({ ...facts, expectedWorkspaceId: 'B' }).reason).toBe('workspace-context-mismatch');
  expect(resolveSharedSettingsWorld({ ...facts, expectedWorkspaceId: 'A' }).host).toBe('ts1.x');
});
