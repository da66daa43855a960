/*
 * Derives from an overview who holds control, what the viewer may do about it, and the counts for
 * the summary. Everything here is a pure function of its input, so the same overview gives the
 * same model. Whether somebody holds control is decided in liveController alone, on which both
 * builders rely.
 */
import type { DualController, DualOverview } from '../../../../src/application/workspace/account/terms.ts';
import type { ExecutorPhase } from '../../../../src/application/workspace/executor/terms.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { dualProblemKey } from '../../../parts/dualProblems.ts';
import { dualShortId, labelOfHolder, nameOfDevice, nameOfMember } from './names.ts';

export type ExecutorStatus = {
  lineKeys: TextKey[];
  handoverSeconds: number;
  releaseAction: 'releaseControl' | 'forceRelease' | null;
  readOnlyKey: TextKey | null;
};

export type Summary = {
  activeMembers: number;
  activeDevices: number;
  controller: { label: string; isViewerDevice: boolean } | null;
};

/**
 * Phases without an entry add no line to the status.
 */
const DUAL_VIEW_PHASE_KEYS: Partial<Record<ExecutorPhase, TextKey>> = {
  ACQUIRING: 'dual.executor.phase.ACQUIRING',
  NOT_ELIGIBLE: 'dual.executor.phase.NOT_ELIGIBLE',
  AWAITING_ASSIGNMENT: 'dual.executor.phase.AWAITING_ASSIGNMENT',
  LOST: 'dual.executor.phase.LOST',
  ERROR: 'dual.executor.phase.ERROR',
};

export const isOwnerView = ({ viewer }: DualOverview): boolean => viewer.role === 'OWNER';
export const isActive = ({ status }: { status: string | null }): boolean => status === 'ACTIVE';
/**
 * Rounds up, so that a wait of 1 ms still shows as 1 second; zero and below give 0.
 */
export const wholeSecondsOf = (ms: number): number => (ms > 0 ? Math.ceil(ms / 1000) : 0);

/** Null while nobody holds control. */
export function liveController({ controller }: DualOverview): DualController | null {
  // A controller that is named but not held, or held without a device id, counts as nobody.
  return controller?.status === 'held' && controller.holderDeviceId ? controller : null;
}

export function buildDualExecutorStatus(overview: DualOverview): ExecutorStatus {
  const { phase, code, holding, handoverRemainingMs } = overview.executor;
  const isHeld = liveController(overview) !== null;
  const isOwner = isOwnerView(overview);
  // At most one line from each source, in this order; the problem is explained only for a lost or
  // failed executor.
  const lineKeys: (TextKey | null)[] = [
    isHeld ? null : 'dual.executor.radio.noHolder',
    DUAL_VIEW_PHASE_KEYS[phase] ?? null,
    phase === 'LOST' || phase === 'ERROR' ? dualProblemKey(code) : null,
  ];
  // Only an owner can take control from another, and only if somebody has it. Holding it oneself
  // goes first, so an owner who drives is offered the ordinary release.
  const preemption = isOwner && isHeld ? 'forceRelease' : null;
  return {
    lineKeys: lineKeys.filter((key) => key !== null),
    handoverSeconds: wholeSecondsOf(handoverRemainingMs),
    releaseAction: holding ? 'releaseControl' : preemption,
    readOnlyKey: isOwner ? null : 'dual.executor.radio.readOnly',
  };
}

export function buildDualSummaryModel(overview: DualOverview): Summary {
  // Devices are counted within active members only, so an active device of a revoked member
  // doesn't count.
  const members = overview.members.filter(isActive);
  const devices = members.flatMap((member) => member.devices.filter(isActive));
  const counts = { activeMembers: members.length, activeDevices: devices.length };
  const holder = liveController(overview);
  if (!holder) return { ...counts, controller: null };

  const member = members.find(({ memberId }) => memberId === holder.holderMemberId);
  const device = devices.find(({ deviceId }) => deviceId === holder.holderDeviceId);
  // Used when the holding device isn't among the active ones: the member's name if the member is
  // active, otherwise the shortened device id.
  const withoutDevice = member ? nameOfMember(member) : dualShortId(holder.holderDeviceId);
  const label = device ? labelOfHolder(member?.displayName ?? null, nameOfDevice(device)) : withoutDevice;
  return { ...counts, controller: { label, isViewerDevice: holder.holderDeviceId === overview.viewer.deviceId } };
}
