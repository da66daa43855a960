/**
 * Says in English why a device can't use its workspace and whom to contact or what to unlock; the
 * capitals at the end of each key are the problem code and must keep their exact spelling.
 */
export const access = {
  'access.problem.DEVICE_REVOKED': 'This device or its member no longer has access. Contact the workspace owner.',
  'access.problem.ACCESS_SUSPENDED': 'The workspace or its account is suspended. Contact the workspace owner.',
  'access.problem.CONFIGURATION_ERROR':
    'The connection to the control plane is not configured correctly in this build. Contact the administrator.',
  'access.problem.SECURE_STORAGE_UNAVAILABLE':
    "The system's protected storage is unavailable, so the device key can be neither saved nor read. Unlock the system keyring and try again.",
};
