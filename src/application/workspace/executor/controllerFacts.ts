import type { ControllerAnswer } from '../../../modules/controlPlane/answers/controller.ts';
import { isCoordinatedControlMode } from '../../../modules/controlPlane/answers/workspaceModel.ts';
import type { HoldMode } from './terms.ts';

/** What the decisions about control ask of an answer. */
export function readControllerFacts({ controlMode, controller, viewer, serverNow }: ControllerAnswer) {
  const isCoordinated = isCoordinatedControlMode(controlMode);
  const isLive = controller?.status === 'held';
  const isOwner = viewer.role === 'OWNER';
  const holdMode: HoldMode = isCoordinated ? 'strict' : 'tracking';
  return {
    isCoordinated,
    isLive,
    isOwner,
    holdMode,
    /** The owner of a workspace in which nobody else may play. */
    mayPlayAlone: isOwner && !isCoordinated,
    isHeldElsewhere: isLive && !controller.isSelf,
    /** The live lease that names this device. */
    ownLeaseId: isLive && controller.isSelf ? controller.leaseId : null,
    serverNow: serverNow ?? controller?.serverNow ?? null,
  };
}
