import type { GamePage, Point } from '../gamePage.ts';
import { clamp, drawInteger } from '../numbers.ts';
import { humanPause, paced } from '../pace.ts';
import { assertPageNotCovered, pageInputBlockedReason } from '../pageInputGate.ts';
import { type Deadline, startDeadline } from './deadline.ts';
import type { Pause } from './limits.ts';
import { planPath } from './path.ts';
import { isFinitePoint, pointerOf } from './pointer.ts';

export type DragOptions = {
  random?: () => number;
  /** From the press to the end of the way. */
  durationMs?: number;
  steps?: number;
  preDownDelay?: Pause;
  holdBeforeMoveMs?: Pause;
  releaseDelay?: Pause;
  deadlineMs?: number;
  signal?: AbortSignal;
};

/** What kept a drag from its end. */
type DragErrorPhase =
  | 'page-covered'
  | 'invalid-point'
  | 'controller-unavailable'
  | 'options'
  | 'move'
  | 'aborted'
  | 'deadline'
  | 'down'
  | 'path'
  | 'up';

export type DragEvidence = {
  /** The pointer arrived at the start. */
  moved: boolean;
  downAttempted: boolean;
  downDispatched: boolean;
  upDispatched: boolean;
  errorPhase: DragErrorPhase | null;
  /** Where the pointer was left. */
  end: Point | null;
};

const DURATION_MS = [450, 900] as const;
const STEPS = [14, 40] as const;
const STEP_MS = 25;
const PRE_DOWN_DELAY: Pause = [120, 280];
const HOLD: Pause = [80, 200];

/** Drags with the button held, like a person. Never fails: the answer says what happened. */
export async function humanMouseDrag(
  page: GamePage,
  from: Point,
  to: Point,
  {
    random = Math.random,
    durationMs = drawInteger(...DURATION_MS),
    steps = clamp(Math.round(durationMs / STEP_MS), ...STEPS),
    preDownDelay = PRE_DOWN_DELAY,
    holdBeforeMoveMs = HOLD,
    releaseDelay = HOLD,
    deadlineMs,
    signal,
  }: DragOptions = {},
): Promise<DragEvidence> {
  const evidence: DragEvidence = {
    moved: false,
    downAttempted: false,
    downDispatched: false,
    upDispatched: false,
    errorPhase: null,
    end: null,
  };
  const end = (errorPhase: DragErrorPhase | null) => ({ ...evidence, errorPhase });

  if (pageInputBlockedReason()) return end('page-covered');
  if (!isFinitePoint(from) || !isFinitePoint(to)) return end('invalid-point');
  if (page.isClosed() || page.capabilities?.mouseDrag === false) return end('controller-unavailable');
  let deadline: Deadline;
  try {
    deadline = startDeadline(deadlineMs);
  } catch {
    return end('options');
  }

  const pointer = pointerOf(page);
  /** What forbids the next step, if anything does. */
  const refusal = (): DragErrorPhase | null => {
    if (pageInputBlockedReason()) return 'page-covered';
    if (signal?.aborted) return 'aborted';
    return deadline.leftMs() > 0 ? null : 'deadline';
  };

  try {
    await pointer.moveTo(from, { deadline, random });
  } catch {
    return end(refusal() ?? 'move');
  }
  evidence.moved = true;
  evidence.end = from;
  await humanPause(...preDownDelay, { signal, atMostMs: deadline.leftMs() });
  // No aim has proven the point: a cover that has just come would take the press.
  await assertPageNotCovered(page, 'HUMAN mouse drag').catch(() => {});
  const refused = refusal();
  if (refused) return end(refused);

  evidence.downAttempted = true;
  let errorPhase: DragErrorPhase | null = null;
  try {
    await page.mouse.down();
    evidence.downDispatched = true;
  } catch {
    errorPhase = 'down';
  }
  if (evidence.downDispatched) {
    errorPhase = await leadWhileHeld();
    if (!errorPhase) await humanPause(...releaseDelay, { signal });
  }
  try {
    await page.mouse.up();
    evidence.upDispatched = true;
  } catch {
    errorPhase ??= 'up';
  }
  evidence.end = pointer.position();
  return end(errorPhase);

  async function leadWhileHeld(): Promise<DragErrorPhase | null> {
    await humanPause(...holdBeforeMoveMs, { signal });
    const path = planPath(from, to, { durationMs: paced(durationMs), steps, random });
    try {
      await pointer.follow(path, () => {
        if (refusal()) throw new Error('The drag must not go on.');
      });
      return null;
    } catch {
      return refusal() ?? 'path';
    }
  }
}
