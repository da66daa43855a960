/**
 * Gives each runtime outcome one fixed string; `as const` keeps every value a literal type instead
 * of widening it to `string`.
 */
export const ANDROID_RUNTIME_CODE = {
  BUSY: 'android-runtime-busy',
  ALREADY_ACTIVE: 'android-runtime-already-active',
  NOT_CONFIGURED: 'android-runtime-not-configured',
  PLATFORM_RUNTIME_NOT_ADOPTED: 'android-runtime-platform-browser-not-adopted',
  PAGE_COVER_GUARD_MISSING: 'android-runtime-page-cover-guard-missing',
  POLICY_REFUSED: 'android-runtime-gameplay-policy-refused',
  STOP_FAILED: 'android-runtime-stop-failed',
} as const;
