/** A page that hears, whose owner is reached by every message, that nobody scans for attacks and nobody enters anew. */
export const UNWATCHED = {
  reenterGame: async () => false,
  isDeaf: () => false,
  requestAttackScan: () => false,
  isDetectingAttacks: () => false,
  sendMessage: async () => ({ success: true, partial: false }),
};
