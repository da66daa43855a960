/*
 * Shared control that is switched off: its yes-or-no questions answer false, and its four changing
 * calls all give the same refusal.
 */
import type { SharedChange, SharedOperationalState } from './sharedOperationalState.ts';

/**
 * Resolves instead of rejecting, so callers meet an ordinary failed answer.
 */
const refuse = async (): Promise<SharedChange> => ({ ok: false, code: 'shared-operational-state-inactive' });

/** For a device that shares nothing. */
export const INACTIVE_SHARED_CONTROL: SharedOperationalState = Object.freeze({
  isSharedControlActive: () => false,
  isPending: () => false,
  isModuleSupported: () => false,
  toggleDisarms: () => false,
  toggleModule: refuse,
  setModule: refuse,
  changeModules: refuse,
  stopAll: refuse,
  getEffectiveState: () => null,
  refresh: async () => {},
  getPublicState: () => ({ lastError: null }),
});
