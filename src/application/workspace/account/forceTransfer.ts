/*
 * Moves control to a chosen device in three stages: plan from one owner's read, confirm, carry
 * out. The plan holds the revision and the holder that the owner is shown, plus the changes of
 * mode or eligibility that the target needs first. Those changes and the transfer then run as
 * ordered steps. A failure reports its own step and the ones already done, because nothing is
 * rolled back.
 */
import type { Collaboration, Member } from '../../../modules/controlPlane/answers/collaboration.ts';
import { asIdentifier } from '../../../modules/controlPlane/answers/values.ts';
import type { Account } from './accountCalls.ts';
import { describeDevice, describeHolder } from './control.ts';
import {
  DUAL_OPERATION_CODE as CODE,
  type DeviceDescription,
  type DualAnswer,
  type DualTransferStep,
  type ForceTransferAnswer,
  refuse,
  DUAL_TRANSFER_STEP as STEP,
} from './terms.ts';

/** What the owner has seen and confirmed. */
type Transfer = {
  /**
   * The state at the time of the dialog. It is compared later with a fresh read if preparation
   * steps have run.
   */
  revision: number;
  current: DeviceDescription | null;
  target: DeviceDescription & { memberId: string };
  preparation: ReturnType<typeof transferPreparation>;
};

/** The owner moves control to a device of his choice, and first allows whatever that needs. */
export function createForceTransfer(account: Account) {
  return async function forceTransfer(input: { targetDeviceId?: unknown }): Promise<ForceTransferAnswer> {
    const deviceId = asIdentifier(input.targetDeviceId);
    if (!deviceId) return refuse(CODE.INPUT_INVALID);
    const read = await account.readAsOwner();
    if (!read.ok) return read;
    const transfer = planTransfer(read.answer, deviceId);
    if (!transfer.ok) return transfer;
    const { current, target, preparation } = transfer;
    const isConfirmed = await account.confirm({ kind: 'force-transfer', current, target, preparation });
    return isConfirmed ? carryOut(transfer) : refuse(CODE.CANCELLED);
  };

  // Stops at the first failure. If the mode was changed and the eligibility call then fails, the
  // answer names eligibility as the failed step and lists the mode as completed.
  async function carryOut(transfer: Transfer): Promise<ForceTransferAnswer> {
    const completedSteps: DualTransferStep[] = [];
    for (const [step, take] of stepsOf(transfer)) {
      const outcome = await take();
      if (!outcome.ok) {
        // An answer that can't be read may well have changed the mode.
        if (completedSteps.length > 0 || outcome.code === CODE.RESPONSE_MALFORMED) await account.refreshExecutor();
        return { ...outcome, failedStep: step, completedSteps };
      }
      completedSteps.push(step);
    }
    return { ok: true, completedSteps, executor: await account.refreshExecutor() };
  }

  // A Map iterates in the order of insertion, which puts the transfer after its preparation. The
  // steps are only built here, and each call starts when carryOut reaches it.
  function stepsOf(transfer: Transfer): Map<DualTransferStep, () => Promise<DualAnswer>> {
    const { controlMode, grantEligibility } = transfer.preparation;
    const { memberId, deviceId: targetDeviceId } = transfer.target;
    const steps = new Map<DualTransferStep, () => Promise<DualAnswer>>();
    if (controlMode) {
      steps.set(STEP.CONTROL_MODE, () => account.setControlMode({ controlMode, designatedControllerMemberId: null }));
    }
    if (grantEligibility) {
      steps.set(STEP.ELIGIBILITY, () =>
        account.tell('setMemberControlEligibility', { memberId, canBecomeExecutor: true }),
      );
    }
    // Must be taken before the transfer step is added, or the size would never be 0.
    const isPrepared = steps.size > 0;
    return steps.set(STEP.TRANSFER, async () => {
      // Without preparation the shown revision is sent as it is, so a change since the dialog
      // isn't glossed over by a newer number.
      const base = isPrepared ? await revisionAfterPreparation(transfer) : ({ ok: true, ...transfer } as const);
      if (!base.ok) return base;
      return account.tell('forceTransferController', { expectedRevision: base.revision, targetDeviceId });
    });
  }

  /** The preparation itself may have ended a lease. Only a holder whom the owner was shown is pushed aside. */
  async function revisionAfterPreparation(shown: Transfer): Promise<DualAnswer<{ revision: number }>> {
    const read = await account.readCollaboration();
    if (!read.ok) return read;
    const revision = read.answer.controller?.revision ?? null;
    if (revision === null) return refuse('CONTROL_UNAVAILABLE');
    const holder = describeHolder(read.answer);
    // Say the owner saw revision 7 with device A. If the new read gives 8, the transfer goes on
    // with 8 when nobody or A holds control, but stops when B does. If no holder was shown, any
    // holder at a new revision stops it.
    const isAsShown = revision === shown.revision || !holder || holder.deviceId === shown.current?.deviceId;
    return isAsShown ? { ok: true, revision } : refuse('CONTROL_STATE_CHANGED');
  }
}

function planTransfer(collaboration: Collaboration, deviceId: string): DualAnswer<Transfer> {
  const isTarget = (device: { deviceId: string }) => device.deviceId === deviceId;
  const member = collaboration.members.find(({ devices }) => devices.some(isTarget));
  if (!member) return refuse(CODE.TARGET_UNKNOWN);
  // Both the member and the device itself have to be active.
  const isActive = member.status === 'ACTIVE' && member.devices.find(isTarget)?.status === 'ACTIVE';
  if (!isActive) return refuse(CODE.TARGET_NOT_ELIGIBLE);
  const revision = collaboration.controller?.revision ?? null;
  if (revision === null) return refuse('CONTROL_UNAVAILABLE');
  const current = describeHolder(collaboration);
  if (current && isTarget(current)) return refuse(CODE.TARGET_IS_HOLDER);

  const { memberId } = member;
  const target = { ...describeDevice(collaboration, memberId, deviceId), memberId };
  return { ok: true, revision, current, target, preparation: transferPreparation(collaboration, member) };
}

/**
 * A DUAL target needs the mode SHARED, while any other role only has to get out of DUAL_ONLY. So a
 * DUAL without eligibility under DUAL_ONLY takes all three steps, and an owner's device under
 * SHARED takes the transfer alone.
 */
function transferPreparation({ workspace: { controlMode } }: Collaboration, { role, canBecomeExecutor }: Member) {
  const toShared = role === 'DUAL' ? controlMode !== 'SHARED' : controlMode === 'DUAL_ONLY';
  return { controlMode: toShared ? 'SHARED' : null, grantEligibility: role === 'DUAL' && !canBecomeExecutor } as const;
}
