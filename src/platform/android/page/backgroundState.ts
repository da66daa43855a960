import { asFiniteNumber, asRecord, asText } from '../../../utils/readers.ts';

/** Whether the app is on the screen, and what becomes of the game page while it is not. */
export type BackgroundState = {
  visible: boolean;
  hidden: boolean;
  /** Whether the app's background mode is on; without it a hidden page is paused. */
  keepAlive: boolean;
  idle: boolean;
  display: { attached: boolean; width: number | null; height: number | null; surface: string | null };
  /** When the hidden page was last seen to paint. */
  lastPaintProofAt: number | null;
  paintFresh: boolean;
  paintProofMaxAgeMs: number | null;
  screenInteractive: boolean;
  receivedAt: number;
};

export function readBackgroundState(raw: unknown, receivedAt: number): BackgroundState | null {
  const state = asRecord(raw);
  if (!state) return null;
  const display = asRecord(state.display) ?? {};
  const proofAgeMs = asFiniteNumber(state.paintProofAgeMs);
  return {
    visible: state.visible === true,
    hidden: state.hidden === true,
    keepAlive: state.keepAlive === true,
    idle: state.idle === true,
    display: {
      attached: display.attached === true,
      width: asFiniteNumber(display.width),
      height: asFiniteNumber(display.height),
      surface: asText(display.surface),
    },
    lastPaintProofAt: proofAgeMs === null || proofAgeMs < 0 ? null : receivedAt - proofAgeMs,
    paintFresh: state.paintFresh === true,
    paintProofMaxAgeMs: asFiniteNumber(state.paintProofMaxAgeMs),
    screenInteractive: state.screenInteractive === true,
    receivedAt,
  };
}

export function describeBackgroundState(state: BackgroundState | null): string {
  if (!state) return 'unknown';
  if (state.visible) return 'visible';
  const mode = state.keepAlive
    ? ['hidden, background mode on', state.idle ? 'idle' : 'running', describeDisplay(state), describePaint(state)]
    : ['hidden, background mode off (page paused)'];
  return [...mode, `screen ${state.screenInteractive ? 'on' : 'off'}`].join(', ');
}

function describeDisplay({ display: { attached, width, height, surface } }: BackgroundState): string {
  return attached ? `offscreen ${width}x${height} (${surface})` : 'NO offscreen display';
}

function describePaint({ lastPaintProofAt, paintFresh, receivedAt }: BackgroundState): string {
  if (lastPaintProofAt === null) return 'no paint proof';
  return `paint proof ${Math.round((receivedAt - lastPaintProofAt) / 1_000)} s ago${paintFresh ? '' : ' (stale)'}`;
}
