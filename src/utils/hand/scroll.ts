import type { Box, GamePage } from '../gamePage.ts';
import { assertPageInputAllowed, isPageCoveredError } from '../pageInputGate.ts';
import { type Deadline, startDeadline } from './deadline.ts';
import { type FarScrollOptions, scrollOptionsForDistance } from './farScroll.ts';
import { HAND_LIMITS } from './limits.ts';
import { pointerOf } from './pointer.ts';
import { readScrollView, type ScrollView } from './scroll.page.ts';
import { gesturePx, type Margins, nextScrollStep, SAFE_MARGINS, type WheelStop, wheelEvents } from './scrollPlan.ts';
import { readTarget, type Target } from './target.ts';
import { notchPxOf, type Settled, settle, turnWheel } from './wheel.ts';

export type ScrollOptions = Partial<Margins> &
  FarScrollOptions & {
    /** On a page that can be long: a target far down or up gets the limits that its distance takes. */
    mayBeFar?: boolean;
  };

export type ScrollReason =
  | 'already-in-safe-zone'
  | 'moved-into-safe-zone'
  | 'corrected-inside-safe-zone'
  | 'no-bounding-box'
  | 'target-lost-during-scroll'
  | 'target-did-not-stabilize-inside-safe-zone'
  | 'target-outside-safe-zone-after-scroll'
  | WheelStop;

export type ScrollResult = {
  success: boolean;
  reason: ScrollReason;
  /** Whether the wheel was turned at all. */
  scrolled: boolean;
  /** Whether a second pass had to bring the target in. */
  corrected: boolean;
  /** Whether the target kept still at the end. */
  stable: boolean;
  beforeBox: Box | null;
  afterBox: Box | null;
  wheel: { gestures: number; notches: number; stopReason: WheelStop | null };
};

type PlacedView = ScrollView & { box: Box };

const MAX_STEP_PX = 400;
const WHEEL_SPOTS = 5;
const SUCCESSES: readonly ScrollReason[] = [
  'already-in-safe-zone',
  'moved-into-safe-zone',
  'corrected-inside-safe-zone',
];

/** Turns the mouse wheel until the target lies in the safe zone of the window and keeps still. */
export async function smoothScrollIntoSafeView(
  page: GamePage,
  target: Target,
  { mayBeFar = false, ...options }: ScrollOptions = {},
  deadline: Deadline = startDeadline(),
): Promise<ScrollResult> {
  assertPageInputAllowed('HUMAN scroll');
  const notchPx = notchPxOf(page);
  const wheel: ScrollResult['wheel'] = { gestures: 0, notches: 0, stopReason: null };
  const look = () => deadline.run(() => readView(page, target));
  // A busy page may miss one look.
  const read = async () => (await look()) ?? look();
  const first = await read();
  const {
    maxStepPx = MAX_STEP_PX,
    maxAttempts = HAND_LIMITS.scrollAttempts,
    ...margins
  } = { ...SAFE_MARGINS, ...options, ...(mayBeFar && first && scrollOptionsForDistance(first.box, first.viewport)) };
  margins.marginTop = Math.max(margins.marginTop, first?.bars.top ?? 0);
  margins.marginBottom = Math.max(margins.marginBottom, first?.bars.bottom ?? 0);
  let last: Settled<PlacedView | null> = { value: first, isStill: true, hasMoved: false };
  let pass = 1;

  const reason = await scroll();
  return {
    success: SUCCESSES.includes(reason),
    reason,
    scrolled: wheel.gestures > 0,
    corrected: pass > 1,
    stable: last.isStill && last.value !== null,
    beforeBox: first?.box ?? null,
    afterBox: last.value?.box ?? null,
    wheel,
  };

  async function scroll(): Promise<ScrollReason> {
    let gesturesLeft = maxAttempts;
    let landed: number | null = null;

    while (last.value) {
      const step = nextScrollStep(last.value, margins);
      if (step.kind === 'stuck') return stop(step.reason);
      if (step.kind === 'in-place') {
        if (wheel.gestures === 0) return 'already-in-safe-zone';
        if (!last.isStill) return 'target-did-not-stabilize-inside-safe-zone';
        return pass > 1 ? 'corrected-inside-safe-zone' : 'moved-into-safe-zone';
      }
      if (gesturesLeft === 0 || landed === step.scroller) {
        if (pass === HAND_LIMITS.scrollPasses) return 'target-outside-safe-zone-after-scroll';
        pass += 1;
        gesturesLeft = maxAttempts;
      }

      const distance = gesturePx(step, { maxStepPx, notchPx }, Math.random);
      landed = distance >= Math.min(step.least, step.room) ? step.scroller : null;
      gesturesLeft -= 1;
      wheel.gestures += 1;
      try {
        wheel.notches += await turnWheel(page, step, wheelEvents(distance, notchPx), deadline);
      } catch (error) {
        if (isPageCoveredError(error)) throw error;
        deadline.check();
        return stop('wheel-input-failed');
      }
      last = await settle(read, isSamePlace, last.value);
      if (!last.hasMoved) return stop('wheel-no-progress');
    }
    return wheel.gestures === 0 ? 'no-bounding-box' : 'target-lost-during-scroll';
  }

  function stop(reason: WheelStop): WheelStop {
    wheel.stopReason = reason;
    return reason;
  }
}

async function readView(page: GamePage, target: Target): Promise<PlacedView | null> {
  const spots = Array.from({ length: WHEEL_SPOTS }, () => ({
    x: 0.2 + 0.6 * Math.random(),
    y: 0.2 + 0.6 * Math.random(),
  }));
  const request = { pointer: pointerOf(page).position(), spots };
  const view = await readTarget(target, readScrollView, request, HAND_LIMITS.scrollReadTimeoutMs);
  return view?.box ? { ...view, box: view.box } : null;
}

function isSamePlace(one: PlacedView | null, other: PlacedView | null): boolean {
  if (!one || !other) return one === other;
  return Math.abs(one.box.x - other.box.x) < 0.5 && Math.abs(one.box.y - other.box.y) < 0.5;
}
