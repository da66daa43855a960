const DEVICE_CREDENTIAL_PATTERN = /^[A-Za-z0-9._~+/=-]{16,512}$/;

/** Nothing else is ever stored, sent or taken from the cipher. */
export function isWellFormedDeviceCredential(raw: unknown): raw is string {
  return typeof raw === 'string' && DEVICE_CREDENTIAL_PATTERN.test(raw);
}
