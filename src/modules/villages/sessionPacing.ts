/** Whether the bot is at work, and how long until that changes. */
export type SessionPacing = {
  state: SessionState;
  longBreakEnabled: boolean;
  onlineTodayMs: number | null;
  /**
   * Null when no countdown applies: the bot is not running, long breaks are off, or no break is
   * planned.
   */
  timeLeft: { kind: 'break-remaining' | 'until-break'; ms: number } | null;
};

type SessionState = (typeof SESSION_STATE)[keyof typeof SESSION_STATE];

export type SessionMoment = {
  lifecycleState: string;
  onlineTodayMs: number | null;
  longBreakEnabled: boolean;
  /**
   * Points in time on the same scale as nowMs, not durations.
   */
  breakState: { nextBreakAt: number | null; breakEndsAt: number | null };
  nowMs: number;
};

const SESSION_STATE = { ACTIVE: 'active', BREAK: 'break', OFFLINE: 'offline' } as const;

export function projectSessionPacing({
  lifecycleState,
  onlineTodayMs,
  longBreakEnabled,
  breakState: { nextBreakAt, breakEndsAt },
  nowMs,
}: SessionMoment): SessionPacing {
  const shown = { longBreakEnabled, onlineTodayMs };
  // Checked first, so a break time left over from a stopped run is not shown.
  if (lifecycleState !== 'running') return { state: SESSION_STATE.OFFLINE, ...shown, timeLeft: null };

  // A break that is already over counts as none: an end at 5 minutes seen at 6 minutes gives 0,
  // and the state is active.
  const breakLeftMs = breakEndsAt === null ? 0 : Math.max(0, breakEndsAt - nowMs);
  const state = breakLeftMs > 0 ? SESSION_STATE.BREAK : SESSION_STATE.ACTIVE;
  // Switching long breaks off hides the countdown only; a break that is still running keeps its
  // state.
  if (!longBreakEnabled) return { state, ...shown, timeLeft: null };
  if (breakLeftMs > 0) return { state, ...shown, timeLeft: { kind: 'break-remaining', ms: breakLeftMs } };
  if (nextBreakAt === null) return { state, ...shown, timeLeft: null };
  // A planned break that is overdue shows 0 rather than a negative time.
  return { state, ...shown, timeLeft: { kind: 'until-break', ms: Math.max(0, nextBreakAt - nowMs) } };
}
