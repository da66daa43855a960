/*
 * Lets this device take or give back control through the executor authority, and lets the owner
 * end another device's lease through the control plane. Successful answers carry the executor
 * state as it stands afterwards. The two describing functions turn the ids of a collaboration read
 * into names for the dialogs, and the forced transfer uses them too.
 */
import type { Collaboration } from '../../../modules/controlPlane/answers/collaboration.ts';
import type { Account } from './accountCalls.ts';
import {
  DUAL_OPERATION_CODE as CODE,
  type DeviceDescription,
  type ForceReleaseAnswer,
  type ReleaseControlAnswer,
  refuse,
  type TakeControlAnswer,
} from './terms.ts';

/** Taking control, giving it back, and taking it away from another device. */
export function createControl(account: Account) {
  const { executorAuthority } = account;
  // Called without its object from here on, so it must not depend on `this`.
  const { getPublicState } = executorAuthority;

  return {
    async takeControl(): Promise<TakeControlAnswer> {
      const outcome = await executorAuthority.takeControl();
      return {
        ok: outcome.ok,
        code: outcome.code,
        details: outcome.ok ? null : outcome.details,
        executor: getPublicState(),
      };
    },
    /** A lease whose release the control plane doesn't confirm runs out by itself. */
    async releaseControl(): Promise<ReleaseControlAnswer> {
      // Has to be read before the stop, which changes the answer. Stopping a playing bot gives
      // control back too, so only a bot that was idle needs the explicit release below.
      const hasPlayed = !account.isBotStopped();
      // A stopped bot may be about to take control again by itself.
      await account.stopBot();
      if (hasPlayed) return { ok: true, executor: getPublicState() };
      const { released } = await executorAuthority.release();
      return { ok: true, released, executor: getPublicState() };
    },
    async forceRelease(): Promise<ForceReleaseAnswer> {
      const read = await account.readAsOwner();
      if (!read.ok) return read;
      const current = describeHolder(read.answer);
      const expectedRevision = read.answer.controller?.revision ?? null;
      if (!current || expectedRevision === null) return refuse(CODE.NOTHING_TO_RELEASE);
      if (!(await account.confirm({ kind: 'force-release', current }))) return refuse(CODE.CANCELLED);
      // Sends the revision read before the dialog, since that is the state the owner agreed to
      // end.
      const released = await account.tell('forceReleaseController', { expectedRevision });
      return released.ok ? { ok: true, executor: await account.refreshExecutor() } : released;
    },
  };
}

/** Null unless a lease is alive. */
export function describeHolder(collaboration: Collaboration): DeviceDescription | null {
  const { controller } = collaboration;
  if (controller?.status !== 'held' || !controller.holderDeviceId) return null;
  return describeDevice(collaboration, controller.holderMemberId, controller.holderDeviceId);
}

export function describeDevice(
  { members }: Collaboration,
  memberId: string | null,
  deviceId: string,
): DeviceDescription {
  // An unknown member or device leaves the names null but keeps the ids, so the caller can still
  // tell which device is meant.
  const member = members.find((one) => one.memberId === memberId);
  const deviceName = member?.devices.find((one) => one.deviceId === deviceId)?.displayName ?? null;
  return { memberId, memberName: member?.displayName ?? null, role: member?.role ?? null, deviceId, deviceName };
}
