/** How long the control plane holds a successor back, at least, when it displaces a live holder. */
const HANDOVER_SAFETY_WINDOW_MS = 40_000;
const CONTROLLER_LEASE_TTL_MS = 120_000;

export const DEFAULT_REQUEST_TIMEOUT_MS = 10_000;
/** A displaced device has its next heartbeat refused, or timed out, before that window ends. */
export const DEFAULT_HEARTBEAT_INTERVAL_MS = HANDOVER_SAFETY_WINDOW_MS - DEFAULT_REQUEST_TIMEOUT_MS;
/** No genuine fence lies further ahead. */
export const HANDOVER_FENCE_CAP_MS = CONTROLLER_LEASE_TTL_MS + HANDOVER_SAFETY_WINDOW_MS;
/** Authority ends so long before its lease, for an action under way to finish. */
export const LAPSE_SAFETY_MARGIN_MS = 15_000;
