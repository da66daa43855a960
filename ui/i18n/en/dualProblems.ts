/**
 * Gives the English explanation for each way an action on a shared account can fail, from lost
 * connections to refused transfers of control. The texts carry no placeholders, so the key alone
 * decides the whole message. Many of them also promise what state the failure left behind, and
 * those promises differ. A release that could not be confirmed says the user was not removed,
 * whereas a failed cleanup says the user has already left and only local files remain. Using a key
 * for a failure at another step would therefore tell the user something false about membership,
 * control or saved settings.
 */
export const dualProblems = {
  'dual.problem.generic': 'The action could not be completed.',
  'dual.problem.network': 'The TALOVEN control plane could not be reached.',
  'dual.problem.server': 'The TALOVEN control plane could not complete the request.',
  'dual.problem.noCredential':
    'This installation holds no credential of a shared account, so it is not connected to one.',
  'dual.problem.unauthorized': 'The control plane did not accept this device.',
  'dual.problem.permissionDenied': 'Your role in this shared account does not allow this action.',
  'dual.problem.targetNotFound': 'That member or device no longer belongs to this shared account.',
  'dual.problem.controlNotEligible': 'This device may not drive under the current control settings.',
  'dual.problem.awaitingAssignment': 'Only the OWNER assigns the Active Executor. Waiting for the OWNER to assign you.',
  'dual.problem.controlHeldElsewhere': 'Another device is driving. Ask its owner to release control.',
  'dual.problem.controlLost': 'This device no longer holds control.',
  'dual.problem.controlUnavailable': 'The control plane has no control record for this account yet.',
  'dual.problem.controlStateChanged':
    'Control changed while you were deciding. Nothing was sent, so review it and try again.',
  'dual.problem.controlTargetInvalid': 'The chosen device cannot take control under the current settings.',
  'dual.problem.controlTargetAmbiguous': 'That member has several devices. Choose one device.',
  'dual.problem.settingsNotEditable': 'The account owner has not allowed you to change shared settings.',
  'dual.problem.settingsConflict': 'Someone else saved the shared settings first. Nothing was overwritten.',
  'dual.problem.requestRejected': 'The control plane rejected the request.',
  'dual.problem.leaseInvalid': 'The control grant could not be verified, so this device will not drive.',
  'dual.problem.localStorage': 'The local workspace files could not be written, so nothing was changed.',
  'dual.problem.leaseLapsed':
    'The control lease could not be renewed in time, so gameplay was stopped. Press Start Bot to try again.',
  'dual.problem.ownerCannotLeave': 'The owner cannot leave the shared account. Use Disable shared access instead.',
  'dual.problem.stopFailed': 'The bot could not be stopped, so nothing was changed.',
  'dual.problem.releaseUnconfirmed':
    'It could not be confirmed that this device handed back control, so you were not removed. Try again when the control plane is reachable.',
  'dual.problem.leaveCleanupFailed':
    'You left the shared account, but the local files could not be cleaned up. Press Leave shared account again.',
  'dual.problem.cancelled': 'Cancelled.',
  'dual.problem.nothingToRelease': 'Nobody is driving.',
  'dual.problem.targetAlreadyHolds': 'That device already holds control.',
  'dual.problem.targetNotEligible': 'That member or device may not execute right now.',
  'dual.problem.settingsRevisionChanged': 'The shared settings changed again. Review the new revision first.',
  'dual.problem.localWriteRefused':
    'Settings are read-only on this device right now (inspection mode or storage protection).',
  'dual.problem.timeout': 'The request took too long.',
  'dual.problem.unavailable': 'The desktop bridge is unavailable.',
};
