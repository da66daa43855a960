import type { SharedSettings } from './sharedSettings.ts';

/** For a device that shares nothing. */
export const NO_SHARED_SETTINGS: SharedSettings = Object.freeze({
  isSharedModeActive: () => false,
  mayEdit: () => null,
  publishSection: async () => ({ success: false, error: 'shared-settings-publish-failed' }) as const,
});
