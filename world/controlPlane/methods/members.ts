/*
 * Answers the requests that describe the workspace, change members' rights, end memberships and
 * page through the audit log. Changes are written straight into the shared workspace and member
 * objects and noted in the audit log. Where rights to control may be affected, the controller is
 * asked to enforce them after the write, so that it meets the new state. Routes that name a member
 * go through one lookup, which finds active duals only.
 */
import type { Core } from '../core.ts';
import {
  activeDuals,
  type Device,
  type Member,
  mayEditSettings,
  mayHoldControl,
  sharedAccessOf,
  viewerOf,
} from '../model.ts';
import {
  type Body,
  type DeviceCall,
  forMembers,
  forOwner,
  type Methods,
  readFlag,
  refuse,
  refuseField,
} from '../routes.ts';
import type { Documents } from './documents.ts';

const MEMBER = '/workspace/members/:memberId';
const AUDIT_PAGE = 50;

/** Who belongs to the workspace, what each may do, and what they did. */
export function serveMembers({ workspace, clock, controller, audit }: Core, documents: Documents) {
  const methods: Methods = {
    getCollaboration: forMembers('GET /workspace/collaboration', ({ device }) => describeWorkspace(device)),
    getAuditLog: forOwner('GET /workspace/audit', ({ query }) => {
      // Without a cursor the bound is infinity, so every event counts as older and the first page
      // starts at the newest.
      const cursor = Number(query.get('cursor') ?? Number.POSITIVE_INFINITY);
      // The filter makes a new array, so reversing it leaves the order of audit.events alone.
      const older = audit.events.filter(({ sequence }) => sequence < cursor).reverse();
      const events = older.slice(0, Number(query.get('limit') ?? AUDIT_PAGE));
      // With 120 events numbered 1 to 120 and no limit given, the first page holds 120 to 71 and
      // the cursor is 71. The next holds 70 to 21, and the last holds 20 to 1 with a null cursor.
      return { events, nextCursor: older.length > events.length ? events.at(-1)?.sequence : null };
    }),

    setMemberControlEligibility: forOwner(`PATCH ${MEMBER}/control-eligibility`, (call) =>
      setRight(call, 'canBecomeExecutor', 'EXECUTOR_ELIGIBILITY_CHANGED'),
    ),
    setMemberSettingsPermission: forOwner(`PATCH ${MEMBER}/settings-permission`, (call) =>
      setRight(call, 'canEditSettings', 'SETTINGS_PERMISSION_CHANGED'),
    ),
    setSettingsPolicy: forOwner('PATCH /workspace/settings-policy', ({ device, body }) => {
      // A value that is not a boolean throws here, before anything is noted or changed.
      const after = { allowAllDualsToEditSettings: readFlag(body, 'allowAllDualsToEditSettings') };
      audit.note('SETTINGS_GLOBAL_PERMISSION_CHANGED', device, { type: 'WORKSPACE', id: workspace.id, after });
      Object.assign(workspace, after);
      return {};
    }),

    revokeMember: forOwner(`POST ${MEMBER}/revoke`, (call) => {
      endMembership(namedDual(call), call.device, 'MEMBER_REVOKED');
      return {};
    }),
    leaveWorkspaceMembership: forMembers('POST /workspace/membership/leave', ({ device, body }) => {
      if (body.confirm !== true) refuseField('confirm');
      if (device.member.role === 'OWNER') refuse(409, 'owner-cannot-leave-workspace');
      endMembership(device.member, device, 'MEMBER_LEFT');
      return { left: true, memberId: device.member.id, workspaceId: workspace.id };
    }),
    disableSharedAccess: forOwner('POST /workspace/shared-access/disable', ({ device, body }) => {
      if (body.confirm !== true) refuseField('confirm');
      // Taken before the loop revokes them: afterwards activeDuals would be empty and the count
      // below would be 0.
      const duals = activeDuals(workspace);
      // Also read before the writes. A second call finds no active duals and the mode already
      // OWNER_ONLY, so it answers `changed: false` and notes nothing.
      const changed = duals.length > 0 || workspace.controlMode !== 'OWNER_ONLY';
      const after = { controlMode: 'OWNER_ONLY', revokedMemberCount: duals.length } as const;
      for (const dual of duals) dual.isRevoked = true;
      workspace.controlMode = after.controlMode;
      workspace.designatedControllerMemberId = null;
      if (changed) audit.note('SHARED_ACCESS_DISABLED', device, { type: 'WORKSPACE', id: workspace.id, after });
      const displacedExecutor = controller.enforceRights();
      return {
        disabled: true,
        changed,
        workspaceId: workspace.id,
        ...after,
        displacedExecutor,
        ...describeNow(device),
      };
    }),
  };
  return { methods };

  function describeNow(device: Device): Body {
    return {
      controller: controller.describe(device),
      serverNow: clock.say(clock.now()),
      sharedAccess: sharedAccessOf(workspace),
    };
  }

  function describeWorkspace(device: Device): Body {
    // The rest pattern keeps the devices, and with them their credentials, out of the answer. A
    // field added to Workspace would be sent through `facts` unless it is taken out here too.
    const { members, devices: _, isSuspended, ...facts } = workspace;
    const mayHold = mayHoldControl(workspace, device.member);
    return {
      viewer: {
        ...viewerOf(workspace, device),
        canEditSettings: mayEditSettings(workspace, device.member),
        mayHoldControl: mayHold,
        mayAcquireControl: mayHold && device.member.role === 'OWNER',
        isActiveExecutor: controller.live()?.device === device,
      },
      workspace: { ...facts, status: isSuspended ? 'SUSPENDED' : 'ACTIVE' },
      settings: documents.describe(documents.settings),
      members: members.map(describeMember),
      operationalRevision: documents.switches.revision,
      ...describeNow(device),
    };
  }

  function describeMember(member: Member): Body {
    // As above, `rights` takes in whatever is not named here, now role, canEditSettings and
    // canBecomeExecutor.
    const { id: memberId, name: displayName, isRevoked, ...rights } = member;
    const status = isRevoked ? 'REVOKED' : 'ACTIVE';
    const playing = controller.live()?.device;
    const own = workspace.devices.filter((device) => device.member === member);
    return {
      memberId,
      displayName,
      status,
      ...rights,
      effectiveCanEditSettings: mayEditSettings(workspace, member),
      isActiveExecutor: playing?.member === member,
      devices: own.map((device) => ({
        deviceId: device.id,
        displayName: device.name,
        status,
        lastSeenAt: clock.say(device.lastSeenAt),
        isActiveExecutor: playing === device,
      })),
    };
  }

  // The owner, a revoked member and an unknown id all end in the same 404, so the routes that use
  // this cannot revoke the owner.
  function namedDual({ params }: DeviceCall): Member {
    return activeDuals(workspace).find(({ id }) => id === params.memberId) ?? refuse(404, 'member-not-found');
  }

  function setRight(call: DeviceCall, right: 'canBecomeExecutor' | 'canEditSettings', action: string): Body {
    const member = namedDual(call);
    // Copies the old value before the write. If readFlag then refuses the body, the member keeps
    // it and no event is noted.
    const before = { [right]: member[right] };
    member[right] = readFlag(call.body, right);
    audit.note(action, call.device, { type: 'MEMBER', id: member.id, before, after: { [right]: member[right] } });
    controller.enforceRights();
    return {};
  }

  // The old status can be given as ACTIVE because callers pass either an active dual or the member
  // of an admitted device. The member and his devices stay listed, so his next request is refused
  // as revoked and not as unknown.
  function endMembership(member: Member, by: Device, action: string): void {
    member.isRevoked = true;
    audit.note(action, by, {
      type: 'MEMBER',
      id: member.id,
      before: { status: 'ACTIVE' },
      after: { status: 'REVOKED' },
    });
    controller.enforceRights();
  }
}
