export const access = {
  'access.problem.DEVICE_REVOKED': 'This device or its member no longer has access. Contact the workspace owner.',
  'access.problem.ACCESS_SUSPENDED': 'The workspace or its account is suspended. Contact the workspace owner.',
};
