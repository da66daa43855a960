import type { DualOverview } from '../../src/application/workspace/account/terms.ts';
import type { ExecutorPublicState } from '../../src/application/workspace/executor/terms.ts';
import type { SharedSettingsOverview } from '../../src/application/workspace/settings/terms.ts';
import type { AuditEvent } from '../../src/modules/controlPlane/answers/audit.ts';
import type { Member } from '../../src/modules/controlPlane/answers/collaboration.ts';

export type OverviewFacts = {
  /** Device ids, as `madeUpMember` makes them. */
  viewer?: string;
  holder?: string | null;
  members?: readonly Member[];
  allowAll?: boolean;
  executor?: Partial<ExecutorPublicState>;
};

const MEMBERS = [
  madeUpMember('Olive', ["Olive's desk"], { role: 'OWNER' }),
  madeUpMember('Dana', ['Study', 'Travel laptop'], { canEditSettings: true }),
  madeUpMember('Ravi', ['Office desk']),
  madeUpMember('Marta', ['Old tower'], { status: 'REVOKED' }),
];

export const SHARED_SETTINGS: SharedSettingsOverview = {
  revision: 14,
  status: 'IN_SYNC',
  mayEdit: true,
  notice: null,
  conflict: null,
  updatedAt: '2026-03-14T18:42:00.000Z',
  updatedByMemberId: 'dana',
  updatedByDeviceId: 'dana-1',
};

/** Dana's id is "dana", those of her devices "dana-1", "dana-2". */
export function madeUpMember(displayName: string, devices: readonly string[], facts: Partial<Member> = {}): Member {
  const memberId = displayName.toLowerCase();
  return {
    memberId,
    displayName,
    role: 'DUAL',
    status: 'ACTIVE',
    isActiveExecutor: false,
    canEditSettings: false,
    effectiveCanEditSettings: false,
    canBecomeExecutor: true,
    devices: devices.map((name, index) => ({
      deviceId: `${memberId}-${index + 1}`,
      displayName: name,
      status: 'ACTIVE',
      lastSeenAt: null,
      isActiveExecutor: false,
    })),
    ...facts,
  };
}

export function madeUpOverview(facts: OverviewFacts = {}): DualOverview & { ok: true } {
  const { viewer = 'olive-1', holder = 'olive-1', members = MEMBERS, allowAll = false } = facts;
  const role = viewer === 'olive-1' ? 'OWNER' : 'DUAL';
  const holding = holder === viewer;
  return {
    ok: true,
    members,
    identity: null,
    settings: null,
    sharedAccess: 'ENABLED',
    viewer: {
      memberId: memberOf(viewer),
      deviceId: viewer,
      role,
      privileges: [],
      isActiveExecutor: holding,
      canEditSettings: true,
      mayHoldControl: true,
      mayAcquireControl: true,
    },
    workspace: {
      id: 'northern',
      name: 'Northern watch',
      worldHost: 'ts4.example.travian.com',
      status: 'ACTIVE',
      controlMode: 'SHARED',
      designatedControllerMemberId: null,
      allowAllDualsToEditSettings: allowAll,
    },
    controller: {
      status: holder ? 'held' : 'free',
      holderMemberId: holder && memberOf(holder),
      holderDeviceId: holder,
      revision: 3,
      acquiredAt: null,
      heartbeatAt: null,
      expiresAt: null,
      handoverNotBefore: null,
      isSelf: holding,
    },
    executor: {
      phase: holding ? 'ACTIVE' : 'HELD_ELSEWHERE',
      code: null,
      role,
      holding,
      hasAuthority: holding,
      coordinationRequired: true,
      controlMode: 'SHARED',
      controlModeObserved: true,
      holdMode: null,
      holder: null,
      handoverRemainingMs: 0,
      leaseExpiresAt: null,
      lastCheckedAt: null,
      ...facts.executor,
    },
  };
}

export function madeUpEvent(action: AuditEvent['action'], facts: Partial<AuditEvent> = {}, by = 'olive-1'): AuditEvent {
  return {
    id: null,
    sequence: 1,
    action,
    before: null,
    after: null,
    createdAt: null,
    actor: {
      kind: 'member',
      memberId: memberOf(by),
      deviceId: by,
      role: null,
      displayName: null,
      deviceDisplayName: null,
    },
    target: { type: null, id: null },
    ...facts,
  };
}

function memberOf(deviceId: string): string {
  return deviceId.replace(/-\d+$/, '');
}
