/*
 * Checks which banner follows from a page cover status together with alerts, and how a duration is
 * split into hours and minutes. Each case names what differs from a clear status, and the
 * expectation keeps just the variant, the extra lines and the failed Telegram message.
 */
import { expect, test } from 'vitest';
import type { PageCoverStatus } from '../../../src/control/status/pageCoverStatus.ts';
import { describePageCoverBanner, describePageCoverBannerDuration } from './pageCoverModel.ts';

/**
 * No case here sets `since`, so the value of the clock doesn't influence the results.
 */
const NOW = 10_000_000;
/**
 * The base of each case: nothing active, nothing flapping, and no word on Telegram.
 */
const CLEAR: PageCoverStatus = {
  active: false,
  phase: 'clear',
  since: null,
  lastCheckAt: null,
  signal: null,
  telegramDelivered: null,
  flapping: false,
};
/**
 * The key stays the same while the kind tells how the cover stands, for instance
 * `pageCoveredStopped`.
 */
const covered = (kind: string) => ({ key: 'session:pageCovered', kind });
const flapping = { key: 'session:pageCoverFlapping', kind: 'pageCoverFlapping' };

// The cases follow the precedence in the model. An active cover wins over a stop, and a stop over
// flapping; what loses is told as an extra line, as in `resuming` with `blind` and `stopped`.
test.each([
  { why: 'a clear page says nothing', cover: {}, alerts: [], shown: null },
  {
    why: 'an alert comes before the status',
    cover: {},
    alerts: [covered('pageCovered')],
    shown: { variant: 'unknown', lines: ['blind'], undelivered: false },
  },
  {
    why: 'a guard that cannot be read counts as covered',
    cover: { active: true, phase: null },
    alerts: [],
    shown: { variant: 'unknown', lines: ['blind'], undelivered: false },
  },
  {
    why: 'a stop during the cover is told while the page comes back',
    cover: { active: true, phase: 'resuming' as const },
    alerts: [covered('pageCoveredStopped')],
    shown: { variant: 'resuming', lines: ['blind', 'stopped'], undelivered: false },
  },
  {
    why: 'stopped, and the page still blocks clicks',
    cover: {},
    alerts: [covered('pageCoveredStopped'), flapping],
    shown: { variant: 'stopped', lines: ['flapping'], undelivered: false },
  },
  {
    why: 'only blocked clicks',
    cover: {},
    alerts: [flapping],
    shown: { variant: 'flapping', lines: [], undelivered: false },
  },
  {
    why: 'Telegram failed for the cover of now',
    cover: { active: true, phase: 'suspected' as const, telegramDelivered: false },
    alerts: [],
    shown: { variant: 'suspected', lines: ['blind'], undelivered: true },
  },
  {
    why: 'an old failure of Telegram is over',
    cover: { telegramDelivered: false },
    alerts: [flapping],
    shown: { variant: 'flapping', lines: [], undelivered: false },
  },
])('$why', ({ cover, alerts, shown }) => {
  // The case is spread last, so its fields replace those of the clear status.
  const banner = describePageCoverBanner({ pageCover: { ...CLEAR, ...cover }, alerts, nowMs: NOW });
  // A null banner passes through as null and is compared with `shown: null`.
  expect(
    banner && {
      variant: banner.variant,
      lines: banner.lines.map((key) => key.replace('pageCover.banner.', '')),
      undelivered: banner.telegramNotDelivered,
    },
  ).toEqual(shown);
});

// A negative duration counts as zero minutes, and the step to hours comes at 60: 59 minutes have
// no `hours` value, 75 become 1 and 15.
test.each([
  { ms: 30_000, values: { minutes: 0 } },
  { ms: -60_000, values: { minutes: 0 } },
  { ms: 59 * 60_000, values: { minutes: 59 } },
  { ms: 75 * 60_000, values: { hours: 1, minutes: 15 } },
])('$ms ms of cover are $values', ({ ms, values }) => {
  expect(describePageCoverBannerDuration(ms).values).toEqual(values);
});
