import type { GamePage, PageEventSubject } from '../../utils/gamePage.ts';
import type { LostPageRecovery } from '../pageSafety/lostPage.ts';
import type { DetectSessionLoss } from './sessionLoss.ts';

/** Presses what leads to an address; where no press arrives, once more on a page that was loaded anew. */
export type PressUntilHeard = <Result>(
  page: GamePage,
  address: string,
  press: () => Promise<Result>,
  hasLedNowhere: (result: Result) => boolean,
) => Promise<Result>;

/**
 * Presses, and says whether the page then asked the server for the address. A slow page has been asked for. Under a
 * dialog of the browser's own, such as a print preview, no press arrives.
 */
export async function pressAndListen<Result>(
  page: GamePage,
  address: string,
  press: () => Promise<Result>,
): Promise<{ result: Result; isHeard: boolean }> {
  let isHeard = false;
  const note = (request: PageEventSubject) => {
    isHeard ||= request.url().includes(address);
  };
  page.on('request', note);
  try {
    const result = await press();
    return { result, isHeard };
  } finally {
    page.off('request', note);
  }
}

export function createPressUntilHeard({
  detectSessionLoss,
  lostPage,
}: {
  detectSessionLoss: DetectSessionLoss;
  lostPage: Pick<LostPageRecovery, 'recoverLostPage'>;
}): PressUntilHeard {
  return async function pressUntilHeard(page, address, press, hasLedNowhere) {
    const { result: first, isHeard } = await pressAndListen(page, address, press);
    if (isHeard || !hasLedNowhere(first)) return first;
    const { result = first } = await lostPage.recoverLostPage(page, {
      reason: 'press-not-heard',
      checkAuth: () => detectSessionLoss(page),
      retry: press,
      succeeded: (result) => !hasLedNowhere(result),
    });
    return result;
  };
}
