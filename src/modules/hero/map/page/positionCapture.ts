/*
 * Catches the response with the map's position data while other steps cause it. Arming starts the
 * wait at once and returns a handle: isSettled tells whether the wait is over, and take gives the
 * body or the problem. Problems known before listening produce a handle that is settled from the
 * start, so callers treat both alike.
 */
import { errorCode } from '../../../../utils/errors.ts';
import type { GamePage, PageResponse } from '../../../../utils/gamePage.ts';
import { pageCapabilitiesOf, UNSUPPORTED_PAGE_API_CODE } from './pageCapabilities.ts';

/** Listens for the map's own data. It is armed before the action that should bring it; one not taken just lapses. */
export type MapPositionCapture = { isSettled(): boolean; take(): Promise<CapturedResponse> };

export type CapturedResponse = { body: unknown; responseProblem: CaptureProblem | null };

type CaptureProblem = 'unsupported' | 'page-origin-unknown' | 'response-missing' | 'response-unparsable';

const MAP_POSITION_PATH = '/api/v1/map/position';

export function armMapPositionResponse(
  page: Pick<GamePage, 'url' | 'waitForResponse' | 'capabilities'>,
  timeout: number,
): MapPositionCapture {
  if (!pageCapabilitiesOf(page).networkResponses) return settledWith('unsupported');
  // Fixed when arming, so an answer is measured against the page that was open then.
  const origin = originOf(page.url());
  if (!origin) return settledWith('page-origin-unknown');

  let isSettled = false;
  // The async wrapper turns an error thrown at once into a rejection, which the catch below
  // handles too.
  const listen = async () =>
    page.waitForResponse((response) => isGameMapPositionResponse(response, origin), { timeout });
  // Failures are turned into values here and not in take; a capture nobody takes would otherwise
  // leave an unhandled rejection.
  const heard = listen()
    .catch(
      (error): CaptureProblem => (errorCode(error) === UNSUPPORTED_PAGE_API_CODE ? 'unsupported' : 'response-missing'),
    )
    .finally(() => {
      isSettled = true;
    });

  return {
    isSettled: () => isSettled,
    async take() {
      const response = await heard;
      // A string is a problem from the catch above; anything else is the response.
      if (typeof response === 'string') return without(response);
      return response.json().then(
        (body) => ({ body, responseProblem: null }),
        () => without('response-unparsable'),
      );
    },
  };
}

/** Only address and status are looked at: never a header or a cookie. */
function isGameMapPositionResponse(response: PageResponse, origin: string): boolean {
  const url = response.url();
  // The origin is compared first, which also proves that the address can be parsed. The pathname
  // leaves out any query.
  return originOf(url) === origin && new URL(url).pathname === MAP_POSITION_PATH && response.status() === 200;
}

function originOf(url: string): string | null {
  // The scheme is tested because about:blank parses as well, and its origin is the text "null",
  // which would pass as a real one.
  return /^https?:/.test(url) && URL.canParse(url) ? new URL(url).origin : null;
}

function settledWith(problem: CaptureProblem): MapPositionCapture {
  return { isSettled: () => true, take: async () => without(problem) };
}

function without(responseProblem: CaptureProblem): CapturedResponse {
  return { body: null, responseProblem };
}
