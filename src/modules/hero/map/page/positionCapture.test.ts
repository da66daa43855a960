/*
 * Runs one capture per row against a fake page and checks what take answers. The fake offers its
 * single response to the filter: if accepted it is delivered, otherwise the wait fails with the
 * row's error code, as a real timeout would.
 */
import { expect, test } from 'vitest';
import { CodedError } from '../../../../utils/errors.ts';
import { armMapPositionResponse } from './positionCapture.ts';

const DATA = 'https://ts1.example.com/api/v1/map/position';

// Each row departs from the accepted answer of the first. In the last one, status 0 is there to
// make the filter refuse, so that the row's code reaches the error handling.
test.each([
  { why: 'the game’s own answer', problem: null },
  { why: 'another host’s', from: DATA.replace('ts1', 'ads'), problem: 'response-missing' },
  { why: 'another path', from: `${DATA}s`, problem: 'response-missing' },
  { why: 'another status', status: 304, problem: 'response-missing' },
  { why: 'no JSON', text: '<html>', problem: 'response-unparsable' },
  { why: 'an error page', address: 'about:blank', problem: 'page-origin-unknown' },
  { why: 'a page that cannot listen', status: 0, code: 'android-adapter-unsupported', problem: 'unsupported' },
])(
  '$why: $problem',
  async ({
    address = 'https://ts1.example.com/karte.php',
    from = DATA,
    status = 200,
    text = '{}',
    code = 'timeout',
    problem,
  }) => {
    const response = { url: () => from, status: () => status, json: async () => JSON.parse(text) };
    const capture = armMapPositionResponse(
      {
        url: () => address,
        waitForResponse: (accepts) =>
          accepts(response) ? Promise.resolve(response) : Promise.reject(new CodedError(code, '')),
      },
      1,
    );
    expect(await capture.take()).toEqual({ body: problem ? null : {}, responseProblem: problem });
    // Must hold after failures as well, or a caller that polls would wait for nothing.
    expect(capture.isSettled()).toBe(true);
  },
);
