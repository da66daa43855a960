import { safeErrorMessage } from '../../../utils/errors.ts';
import { failure } from '../../../utils/results.ts';
import type { Outcome } from '../outcome.ts';

/** Whatever the hand or the page throws is the step's failure. */
export async function attempt<Found>(action: string, step: () => Promise<Outcome<Found>>): Promise<Outcome<Found>> {
  try {
    return await step();
  } catch (error) {
    return failure(`Unable to ${action}: ${safeErrorMessage(error)}`);
  }
}
