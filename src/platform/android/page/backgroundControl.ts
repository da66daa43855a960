import { CodedError, errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { asFiniteNumber, asText, type JsonRecord } from '../../../utils/readers.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import { type BackgroundState, readBackgroundState } from './backgroundState.ts';
import { PAGE_ERROR_CODE } from './pageErrors.ts';

export type BackgroundControl = {
  /** Asks the native side, and remembers the answer. */
  backgroundState(): Promise<BackgroundState>;
  lastBackgroundState(): BackgroundState | null;
  /** Pauses the hidden page. */
  idle(): Promise<PowerAnswer>;
  resume(): Promise<PowerAnswer & { paintMs: number | null }>;
};

type PowerAnswer = { applied: boolean; reason: string | null; state: BackgroundState | null };

const TIMEOUT_MS = { 'bg-state': 5_000, 'bg-idle': 6_000, 'bg-resume': 15_000 } as const;

class BackgroundControlError extends CodedError {
  override name = 'BackgroundControlError';
  readonly reason: string;

  constructor(cmd: string, reason: string, detail: string | null) {
    super(PAGE_ERROR_CODE.BACKGROUND_CONTROL, `${cmd} failed: ${detail ?? reason}`);
    this.reason = reason;
  }
}

export function createBackgroundControl(
  transport: Pick<LineTransport, 'request' | 'onEvent'>,
  { idlePausing }: { idlePausing: boolean },
): BackgroundControl {
  let last: BackgroundState | null = null;
  transport.onEvent((event) => event.name === 'background' && remember(event));

  return {
    lastBackgroundState: () => last,
    async backgroundState() {
      const state = remember(await ask('bg-state'));
      if (!state) throw new BackgroundControlError('bg-state', 'no-state', null);
      return state;
    },
    async idle() {
      if (!idlePausing) return { applied: false, reason: 'idle-pause-disabled', state: last };
      return powerAnswerOf(await ask('bg-idle'));
    },
    async resume() {
      const answer = await ask('bg-resume');
      return { ...powerAnswerOf(answer), paintMs: asFiniteNumber(answer.paintMs) };
    },
  };

  function ask(cmd: keyof typeof TIMEOUT_MS): Promise<JsonRecord> {
    return transport.request(cmd, {}, TIMEOUT_MS[cmd]).catch((error) => {
      throw new BackgroundControlError(cmd, errorCode(error) ?? 'no-answer', safeErrorMessage(error));
    });
  }

  function powerAnswerOf(answer: JsonRecord): PowerAnswer {
    return { applied: answer.applied === true, reason: asText(answer.reason), state: remember(answer) };
  }

  function remember(message: JsonRecord): BackgroundState | null {
    const state = readBackgroundState(message.state, Date.now());
    last = state ?? last;
    return state;
  }
}
