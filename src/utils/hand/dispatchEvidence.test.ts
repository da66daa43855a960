import { afterAll, beforeAll, expect, test } from 'vitest';
import type { GamePage, Mouse } from '../gamePage.ts';
import { setHumanPace } from '../pace.ts';
import { installPageInputGate } from '../pageInputGate.ts';
import { clickPointWithDispatchEvidence } from './dispatchEvidence.ts';

beforeAll(() => setHumanPace(1_000));
afterAll(() => setHumanPace(1));

const fail = () => Promise.reject(new Error('the page is gone'));
const succeed = () => Promise.resolve();
const accept = () => true;
const at = { x: 10, y: 20 };

/** A page of which only the mouse answers. */
function pageWith(broken: Partial<Mouse>): GamePage {
  const mouse: Mouse = { move: succeed, down: succeed, up: succeed, wheel: succeed, ...broken };
  return { mouse, isClosed: () => false, viewportSize: () => null } as Partial<GamePage> as GamePage;
}

test.each([
  { broken: { move: fail }, errorPhase: 'move', got: [false, false, false] },
  { broken: { down: fail }, errorPhase: 'pre-click', got: [true, false, false] },
  { broken: { up: fail }, errorPhase: 'press-release', got: [true, true, false] },
  { broken: {}, verifyBeforePress: fail, errorPhase: 'pre-press-verify', got: [true, false, false] },
  { broken: {}, verifyBeforePress: undefined, errorPhase: 'unverified-point', got: [false, false, false] },
  { broken: {}, point: { x: Number.NaN, y: 1 }, errorPhase: 'invalid-point', got: [false, false, false] },
  { broken: {}, errorPhase: null, got: [true, true, true] },
])('a click that ends with $errorPhase', async ({ broken, point = at, errorPhase, got, ...options }) => {
  const evidence = await clickPointWithDispatchEvidence(pageWith(broken), point, {
    verifyBeforePress: accept,
    ...options,
  });
  expect(evidence.errorPhase).toBe(errorPhase);
  expect([evidence.moved, evidence.dispatchAttempted, evidence.dispatchConfirmed]).toEqual(got);
});

test.each([
  { coveredFrom: 'the start', errorPhase: 'page-covered', got: [false, false] },
  { coveredFrom: 'the last check', errorPhase: 'pre-click', got: [true, false] },
])('presses nothing on a page that is covered from $coveredFrom on', async ({ coveredFrom, errorPhase, got }) => {
  let isBlocked = coveredFrom === 'the start';
  installPageInputGate({ isBlocked: () => isBlocked });
  const verifyBeforePress = () => {
    isBlocked = true;
    return true;
  };
  const evidence = await clickPointWithDispatchEvidence(pageWith({}), at, { verifyBeforePress });
  installPageInputGate(null);
  expect(evidence.errorPhase).toBe(errorPhase);
  expect([evidence.moved, evidence.dispatchAttempted]).toEqual(got);
});
