/** Made once for an approval: an import that is repeated under the same id adds nothing twice. */
export function generateBuildProposalApprovalEventId(): string {
  // A page that was not served securely has no random UUIDs.
  return globalThis.crypto?.randomUUID?.() ?? `evt-${Date.now()}-${Math.random().toString(16).slice(2)}`;
}
