/*
 * Moves one step of a template up, down, to the top or to the bottom, and answers with a new list.
 * The input is checked first, and each kind of bad input is refused with its own code; the given
 * array is not changed.
 */
import { isNonEmptyText, isRecord } from '../../../utils/readers.ts';

type Step = { readonly id: string };

export type StepOrderResult = { ok: true; changed: boolean; steps: Step[] } | { ok: false; blocker: { code: string } };

/**
 * Places stay within 0 and `last`, so moving the first step up keeps it at 0.
 */
const NEW_PLACE = new Map<unknown, (place: number, last: number) => number>([
  ['up', (place) => Math.max(0, place - 1)],
  ['down', (place, last) => Math.min(last, place + 1)],
  ['top', () => 0],
  ['bottom', (_, last) => last],
]);

/** Moves one step of a template that is still being edited: its steps need nothing but their ids. */
export function reorderBuildTemplateSteps(steps: unknown, stepId: unknown, operation: unknown): StepOrderResult {
  if (!Array.isArray(steps) || !steps.every(isStep)) return refuse('build-template-step-order-steps-invalid');
  if (!isNonEmptyText(stepId)) return refuse('build-template-step-order-step-id-invalid');
  const newPlace = NEW_PLACE.get(operation);
  if (!newPlace) return refuse('build-template-step-order-operation-invalid');
  // With a repeated id, the step to move would be ambiguous.
  if (new Set(steps.map(({ id }) => id)).size < steps.length)
    return refuse('build-template-step-order-duplicate-step-id');
  const from = steps.findIndex(({ id }) => id === stepId);
  if (from < 0) return refuse('build-template-step-order-step-not-found');

  const to = newPlace(from, steps.length - 1);
  const moved = [...steps];
  // The inner splice takes the step out first, so `to` is its place in the finished list: moving a
  // to the bottom of a, b, c leaves b, c and puts a in at 2.
  moved.splice(to, 0, ...moved.splice(from, 1));
  return { ok: true, changed: to !== from, steps: moved };
}

function isStep(step: unknown): step is Step {
  return isRecord(step) && isNonEmptyText(step.id);
}

function refuse(code: string): StepOrderResult {
  return { ok: false, blocker: { code } };
}
