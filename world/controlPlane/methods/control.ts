/*
 * Serves the lease over HTTP: each method checks the caller's claim, notes the change, lets the
 * controller make it, and answers with the state as the caller sees it. The controller owns the
 * lease and its revision; nothing here keeps a copy. A signed lease goes out only from acquiring
 * and from a heartbeat.
 */
import type { Lease } from '../controller.ts';
import type { Core } from '../core.ts';
import { activeDuals, CONTROL_MODES, type Device, mayHoldControl, viewerOf } from '../model.ts';
import { type Body, forMembers, forOwner, type Methods, refuse, refuseField } from '../routes.ts';

/** Taking, keeping, giving back and moving the lease. */
export function serveControl({ workspace, clock, controller, audit, signer }: Core) {
  const methods: Methods = {
    getController: forMembers('GET /workspace/controller', ({ device }) => answer(device)),

    acquireController: forMembers('POST /workspace/controller/acquire', ({ device }) => {
      // Two separate refusals: a dual who may hold control still cannot take it himself, but has
      // to be given it by a forced transfer.
      if (!mayHoldControl(workspace, device.member)) refuse(403, 'controller-not-eligible');
      if (device.member.role !== 'OWNER') refuse(403, 'controller-awaiting-owner-assignment');
      const held = controller.live();
      if (held && held.device !== device) refuse(409, 'controller-lease-held', holder());
      // Asking again while holding only renews: the lease id and revision stay, and nothing is
      // noted.
      if (held) return answer(device, controller.renew(held));
      note('EXECUTOR_ACQUIRED', device, device);
      return answer(device, controller.grant(device));
    }),
    heartbeatController: forMembers('POST /workspace/controller/heartbeat', ({ device, body }) =>
      answer(device, controller.renew(ownLease(device, body))),
    ),
    releaseController: forMembers('POST /workspace/controller/release', ({ device, body }) => {
      ownLease(device, body);
      note('EXECUTOR_RELEASED', device, null);
      controller.release();
      return answer(device);
    }),

    forceReleaseController: forOwner('POST /workspace/controller/force-release', ({ device, body }) => {
      assertConfirmed(body);
      note('EXECUTOR_FORCE_RELEASED', device, null);
      // Even with no live lease this raises the revision, so an earlier `expectedRevision` is
      // stale afterwards.
      controller.displace();
      return answer(device);
    }),
    forceTransferController: forOwner('POST /workspace/controller/force-transfer', ({ device, body }) => {
      assertConfirmed(body);
      const target = workspace.devices.find(({ id }) => id === body.targetDeviceId);
      if (!target || !mayHoldControl(workspace, target.member)) refuse(409, 'controller-transfer-target-invalid');
      note('EXECUTOR_FORCE_TRANSFERRED', device, target);
      // Granting displaces a live holder first, so the revision rises by two, say from 4 to 6;
      // without one it rises to 5. The owner's answer carries no signed lease. The target can read
      // its `leaseId` from the controller's state and gets the signed lease with a heartbeat.
      controller.grant(target);
      return answer(device);
    }),
    setControlMode: forOwner('PATCH /workspace/control-mode', ({ device, body }) => {
      const controlMode = CONTROL_MODES.find((mode) => mode === body.controlMode) ?? refuseField('controlMode');
      // Only an active dual can be designated. Leaving the field out clears an earlier
      // designation.
      const designated = activeDuals(workspace).find(({ id }) => id === body.designatedControllerMemberId);
      if (body.designatedControllerMemberId && !designated) refuse(400, 'controller-designation-invalid');
      const after = { controlMode, designatedControllerMemberId: designated?.id ?? null };
      const before = { controlMode: workspace.controlMode };
      audit.note('CONTROL_MODE_CHANGED', device, { type: 'WORKSPACE', id: workspace.id, before, after });
      // Changed in place because the controller holds this same object. It must come before
      // `enforceRights`, which judges the holder by the new mode.
      Object.assign(workspace, after);
      controller.enforceRights();
      return answer(device);
    }),
  };
  return { methods };

  function answer(device: Device, granted?: Lease): Body {
    const mayHoldController = mayHoldControl(workspace, device.member);
    const mayAcquire = mayHoldController && device.member.role === 'OWNER';
    return {
      controlMode: workspace.controlMode,
      designatedControllerMemberId: workspace.designatedControllerMemberId,
      serverNow: clock.say(clock.now()),
      controller: controller.describe(device),
      viewer: { ...viewerOf(workspace, device), mayHoldController, mayAcquire },
      lease: granted ? seal(granted) : null,
    };
  }

  // `issuedAt` is the last heartbeat, not the first grant, so each renewal yields a fresh period.
  // The revision is read at sealing, after the grant has raised it.
  function seal({ id, device, heartbeatAt, expiresAt }: Lease) {
    return signer.seal({
      grantedBy: 'backend-granted',
      workspaceId: workspace.id,
      memberId: device.member.id,
      deviceId: device.id,
      leaseId: id,
      revision: controller.revision(),
      issuedAt: clock.say(heartbeatAt),
      expiresAt: clock.say(expiresAt),
    });
  }

  // An expired lease counts as lost even for its last holder; a heartbeat cannot revive it.
  function ownLease(device: Device, { leaseId }: Body): Lease {
    const held = controller.live();
    return held?.device === device && held.id === leaseId ? held : refuse(409, 'controller-lease-lost', holder());
  }

  // The revision shows that the owner decided on the present state: if he saw 4 and the lease has
  // since moved on to 5, he is refused and told who holds it now.
  function assertConfirmed({ confirm, expectedRevision }: Body): void {
    if (confirm !== true) refuse(400, 'controller-force-not-confirmed');
    if (expectedRevision !== controller.revision()) refuse(409, 'controller-revision-stale', holder());
  }

  function holder(): Body {
    const held = controller.live();
    return {
      holder: held && {
        memberId: held.device.member.id,
        deviceId: held.device.id,
        expiresAt: clock.say(held.expiresAt),
      },
    };
  }

  // Call it before the controller changes anything: `before` is read from the live lease, and
  // afterwards would name the wrong holder.
  function note(action: string, by: Device, next: Device | null): void {
    const of = (device?: Device | null) => ({
      holderMemberId: device?.member.id ?? null,
      holderDeviceId: device?.id ?? null,
    });
    audit.note(action, by, { type: 'CONTROLLER_LEASE', before: of(controller.live()?.device), after: of(next) });
  }
}
