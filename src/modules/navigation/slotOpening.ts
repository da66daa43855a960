import type { NavigationLog } from './navigationLog.ts';
import {
  type BuildUiNavigationCode,
  type NavigationDetails,
  type NavigationFailure,
  type NavigationResult,
  navigationFailure,
  type SlotOpened,
} from './navigationResult.ts';

/** The opening of one slot as its steps see it. */
export type SlotOpening = {
  /** Tells the log how far it got. */
  note(text: string): void;
  /** Ends it here. */
  refuse(code: BuildUiNavigationCode, details?: NavigationDetails): never;
};

/** Runs the steps until one refuses; a refusal is logged and answered, and always names the slot. */
export async function runSlotOpening(
  slotId: number,
  log: NavigationLog,
  steps: (opening: SlotOpening) => Promise<SlotOpened>,
): Promise<NavigationResult<SlotOpened>> {
  try {
    return await steps({
      note: (text) => log(`🏗 BUILD NAV | slot=${slotId} ${text}`),
      refuse(code, details) {
        throw new SlotRefusal(navigationFailure(code, { slotId: slotNumber(slotId), ...details }));
      },
    });
  } catch (error) {
    if (!(error instanceof SlotRefusal)) throw error;
    const { code, details } = error.failure;
    const slot = slotNumber(slotId) ?? 'N.A.';
    log(`🏗 BUILD NAV BLOCKED | slot=${slot} reason=${code} details=${JSON.stringify(details)}`);
    return error.failure;
  }
}

class SlotRefusal extends Error {
  readonly failure: NavigationFailure;

  constructor(failure: NavigationFailure) {
    super(failure.code);
    this.failure = failure;
  }
}

function slotNumber(slotId: number): number | null {
  return Number.isInteger(slotId) ? slotId : null;
}
