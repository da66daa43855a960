import { HANDOVER_FENCE_CAP_MS } from './timing.ts';

/** Both by the control plane's clock. */
export type FenceReport = { handoverNotBefore?: string | null; serverNow?: string | null };

/** The instant before which a new holder may not act: the device it displaced may still be playing. */
export function createHandoverFence() {
  let endsAt: number | null = null;

  return {
    endsAt: () => endsAt,
    remainingMs: () => Math.max(0, (endsAt ?? 0) - Date.now()),
    /** Call it on receipt, which can only make the fence later. A fence never moves closer. */
    observe(report: FenceReport): void {
      const aheadMs = measureFence(report);
      if (aheadMs > 0) endsAt = Math.max(endsAt ?? 0, Date.now() + aheadMs);
      else if (endsAt !== null && endsAt <= Date.now()) endsAt = null;
    },
    drop(): void {
      endsAt = null;
    },
  };
}

/** Only the duration travels, so the two clocks need not agree. */
function measureFence({ handoverNotBefore, serverNow }: FenceReport): number {
  const fenceAt = Date.parse(handoverNotBefore ?? '');
  if (Number.isNaN(fenceAt)) return 0;
  const aheadMs = fenceAt - Date.parse(serverNow ?? '');
  return Number.isNaN(aheadMs) ? HANDOVER_FENCE_CAP_MS : Math.min(aheadMs, HANDOVER_FENCE_CAP_MS);
}
