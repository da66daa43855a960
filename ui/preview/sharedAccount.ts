import type { WorkspaceSharedState } from '../../src/application/workspace/sharedState.ts';
import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { AuditEvent } from '../../src/modules/controlPlane/answers/audit.ts';
import type { Member } from '../../src/modules/controlPlane/answers/collaboration.ts';
import { madeUpEvent, madeUpOverview, type OverviewFacts, SHARED_SETTINGS } from './sharedAccountRecords.ts';
import { webAccessCommands } from './webAccess.ts';

export type SharedAccountScene = keyof typeof FACTS;

const FACTS = {
  owner: {},
  member: { viewer: 'dana-2', holder: 'dana-2', executor: { phase: 'HANDOVER_WAIT', handoverRemainingMs: 95_000 } },
  troubled: { holder: null, allowAll: true, executor: { phase: 'LOST', code: 'executor-lease-lapsed' } },
  unconfigured: {},
} satisfies Record<string, OverviewFacts>;

const UNREMARKABLE = { revision: 14, mayEdit: true, updatedAt: null, updatedByMemberId: null, lastError: null };

const SHARED_STATE: WorkspaceSharedState = {
  operational: {
    ...UNREMARKABLE,
    updatedByDeviceId: null,
    lastFetchedAt: null,
    active: true,
    pending: false,
    supported: true,
    controlActive: true,
    initialized: true,
    state: {
      modules: {
        farm: true,
        build: true,
        military: false,
        npc: false,
        attackDetection: true,
        autoDodge: true,
        hero: true,
      },
      autoDodgeMode: 'live',
    },
  },
  settings: { ...UNREMARKABLE, active: true, notice: null, conflict: null, lastCheckedAt: null },
};

const HISTORY = [
  madeUpEvent('EXECUTOR_FORCE_TRANSFERRED', { after: { holderMemberId: 'dana', holderDeviceId: 'dana-2' } }),
  madeUpEvent('MODULE_STATE_CHANGED', { after: { module: 'npc', enabled: false } }, 'dana-1'),
  madeUpEvent('MODULE_STATE_CHANGED', { after: { module: 'farm', enabled: true } }, 'dana-1'),
  madeUpEvent('SETTINGS_CHANGED', { before: { revision: 13 }, after: { revision: 14 } }, 'dana-1'),
  madeUpEvent('MEMBER_REVOKED', { target: { type: 'MEMBER', id: 'marta' } }),
  madeUpEvent('MEMBER_JOINED', {}, 'ravi-1'),
];

export function sharedAccountCommands(scene: SharedAccountScene): CommandTargets {
  let facts: OverviewFacts = FACTS[scene];
  const { executor } = madeUpOverview(facts);
  if (scene === 'unconfigured') {
    return { getDualOverview: () => ({ ok: false, code: 'CONFIGURATION_ERROR', executor, identity: null }) };
  }
  let isUndecided = scene === 'troubled';
  const undecided = {
    notice: { kind: 'decision-required', revision: 14 },
    conflict: { attemptedRevision: 13, currentRevision: 14, updatedAt: null, updatedByMemberId: null },
  } as const;
  const change = (changed: OverviewFacts) => {
    facts = { ...facts, ...changed };
    return { ok: true, executor } as const;
  };
  const changeMember = (id: string, changed: Partial<Member>) =>
    change({
      members: madeUpOverview(facts).members.map((one) => (one.memberId === id ? { ...one, ...changed } : one)),
    });
  const decide = () => {
    isUndecided = false;
    return { ok: true, revision: SHARED_SETTINGS.revision } as const;
  };

  return {
    ...webAccessCommands(scene !== 'member'),
    getWorkspaceSharedState: () => SHARED_STATE,
    getDualOverview: () => madeUpOverview(facts),
    getDualAuditPage: ({ cursor }) => ({ ok: true, ...pageOfHistory(cursor) }),
    getDualSharedSettings: () => ({
      ok: true,
      settings: { ...SHARED_SETTINGS, ...(isUndecided && undecided) },
    }),
    setDualSettingsPolicy: ({ allowAllDualsToEditSettings: allowAll }) => change({ allowAll }),
    setDualSettingsPermission: ({ memberId, canEditSettings }) => changeMember(memberId, { canEditSettings }),
    revokeDualMember: ({ memberId }) => changeMember(memberId, { status: 'REVOKED' }),
    publishDualSharedSettings: decide,
    applyDualSharedSettings: () => ({
      ...decide(),
      appliedSections: [],
      skippedWorldBound: [],
      skippedMilitaryVillages: [],
      worldProvenance: { host: null, source: null, reason: null },
    }),
    stopAllAutomation: () => ({ ok: true }),
    leaveDualWorkspace: () => ({ ok: true, left: true }),
    disableDualSharedAccess: () => ({
      ...change({ members: madeUpOverview(facts).members.filter(({ role }) => role === 'OWNER') }),
      changed: true,
      sharedAccess: 'DISABLED',
      revokedMemberCount: 2,
      displacedExecutor: false,
    }),
    releaseDualControl: () => change({ holder: null }),
    forceReleaseDualControl: () => change({ holder: null }),
    forceTransferDualControl: ({ targetDeviceId: holder }) =>
      scene === 'troubled'
        ? { ok: false, code: 'NETWORK_ERROR', failedStep: 'eligibility' }
        : { ...change({ holder }), completedSteps: ['transfer'] },
  };
}

function pageOfHistory(cursor: number | null): { events: AuditEvent[]; nextCursor: number | null } {
  const events = HISTORY.map((event, age) => ({
    ...event,
    sequence: HISTORY.length - age,
    createdAt: new Date(Date.now() - 5 ** age * 60_000).toISOString(),
  }));
  return cursor === null
    ? { events: events.slice(0, -1), nextCursor: 2 }
    : { events: events.slice(-1), nextCursor: null };
}
