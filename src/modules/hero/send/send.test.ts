/*
 * Pins down how text from the game and page addresses become the plain values that sends work with
 * and log.
 */
import { expect, test } from 'vitest';
import { parseDurationSeconds } from '../../../game/texts.ts';
import { summarizeSendEvidence } from './sendEvidenceSummary.ts';
import { routingPathOf } from './sendLinks.ts';
import { buildSendResult, emptyEvidence } from './sendResult.ts';

// 5 minutes and 7 seconds make 307; hours may pass 24, but 60 minutes is no valid clock.
test.each([
  ['in 0:05:07 hrs', 307],
  ['25:00:00', 90_000],
  ['12:60:00', null],
  [null, null],
])('the way there, "%s"', (text, seconds) => {
  expect(parseDurationSeconds(text)).toBe(seconds);
});

// The target tile never reaches the log, and the kept parameters come in a fixed order.
test.each([
  ['https://ts1.test/build.php?eventType=4&targetMapId=77&tt=2&gid=16', '/build.php?gid=16&tt=2&eventType=4'],
  ['https://ts1.test/karte.php?tt=1234&x=5', '/karte.php'],
  ['https://ts1.test/a%20b', null],
  ['chrome-error://chromewebdata/', 'chrome-error:'],
  ['nowhere', null],
])('what a log line shows of %s', (address, path) => {
  expect(routingPathOf(address)).toBe(path);
});

// The invisible direction marks around the clock are stripped, while other text around it voids
// the whole value.
test.each([
  ['\u202d12:34:56\u202c', '12:34:56'],
  ['at 12:34:56', null],
])('of the arrival "%s" only a plain clock is kept', (arrivalClock, kept) => {
  const result = buildSendResult('sent', null, emptyEvidence(), { outboundSeconds: 5, arrivalClock });
  expect(summarizeSendEvidence(result).arrivalClock).toBe(kept);
});
