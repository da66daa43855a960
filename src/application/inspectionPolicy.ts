/**
 * Builds the answers that refuse a command in inspection mode, with one code for them all. Only
 * isReadOnly looks at the mode, anew at each call; the refuse methods answer the same whether it
 * is on or off, so a caller has to ask isReadOnly first.
 */
const INSPECTION_MODE_REFUSAL_CODE = 'inspection-mode-active';

const MESSAGE =
  'Inspection mode is read-only: disable inspection mode before changing gameplay settings or the BUILD Queue.';

const REASON = { code: INSPECTION_MODE_REFUSAL_CODE } as const;

export type InspectionPolicy = ReturnType<typeof createInspectionPolicy>;

/** Says what inspection mode forbids, in the shape that each kind of command answers. */
export function createInspectionPolicy({ isInspectionModeActive }: { isInspectionModeActive: () => boolean }) {
  // Fails when the policy is built, not at the first command that asks.
  if (typeof isInspectionModeActive !== 'function') {
    throw new TypeError('createInspectionPolicy needs isInspectionModeActive');
  }

  return {
    isReadOnly: () => isInspectionModeActive(),
    refuseControlCommand: () => ({ success: false, reason: INSPECTION_MODE_REFUSAL_CODE }) as const,
    refuseSettingsChange: () => ({ success: false, error: INSPECTION_MODE_REFUSAL_CODE, message: MESSAGE }) as const,
    refuseControlSettingsChange: () =>
      ({ success: false, reason: INSPECTION_MODE_REFUSAL_CODE, message: MESSAGE }) as const,
    // Here error is an object with the code in it; refuseSettingsChange puts the bare code there.
    refuseApproval: () => ({ ok: false, changed: false, error: REASON }) as const,
    refuseQueueImport: () => ({ ok: false, blocker: REASON }) as const,
    refuseTaskRemoval: () => ({ ok: false, removed: false, blocker: REASON }) as const,
  };
}
