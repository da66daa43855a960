/*
 * Pins the texts that the market status functions give for journal entries, modes, crop, market
 * state, Run now answers and offer groups. Most tests are tables that pair an input with its full
 * displayed text, so a change in wording, number format or order of facts fails here. Times are
 * offsets from one fixed NOW, which is also passed in as the current time, so the real clock plays
 * no part.
 */
import { expect, test } from 'vitest';
import type { MarketJournalEntry } from '../../../../src/modules/market/journal/journalEntry.ts';
import type { OffersProjection } from '../../../../src/modules/market/offers/offersTypes.ts';
import { formatClock } from '../../../parts/format.ts';
import { offersRead, WOOD_FOR_CROP } from '../../../preview/market.ts';
import { NEW_OFFER_TEMPLATE } from '../settings/offerDrafts.ts';
import { describeJournalEntry } from './journalLines.ts';
import type { ListRow } from './listRow.ts';
import { describeModes, describeOfferGroupStatus, describeOfferNextCheck } from './offerLines.ts';
import { describeJournalProblem, describeMarketState, describeRunNowOutcome } from './stateLines.ts';
import { describeStarvation } from './transferLines.ts';

/**
 * Month 11 is December. The date is built from local parts, so the expected noon doesn't depend on
 * the time zone of the machine.
 */
const NOW = new Date(2026, 11, 26, 12).getTime();
const HOUR = 3_600_000;
/**
 * Only village 1 is known here. The donor therefore reads North and not the entry's 'Old name',
 * while receiver 2 reads #2, or South when the entry itself brings that name.
 */
const MOMENT = { nowMs: NOW, villages: [{ id: '1', name: 'North' }] };
/**
 * The zero amounts are part of the check: wood and iron must not appear in 'Clay 1 200, Crop 3'.
 */
const SEND = {
  donorId: '1',
  donorName: 'Old name',
  receiverId: '2',
  resources: { wood: 0, clay: 1200, iron: 0, crop: 3 },
};
const OFFER = { ...WOOD_FOR_CROP, villageId: '1', openCount: 1 };
/**
 * A null fact turns into an empty array, which flatMap removes, so the joined text holds just the
 * present facts in their order.
 */
const textOf = ({ facts }: ListRow) => facts.flatMap((one) => one?.text ?? []).join(' | ');

test.each([
  { enabled: true, shown: ['LIVE', 'LIVE'], why: 'as it was set' },
  { enabled: false, shown: ['—', 'LIVE'], why: 'nothing is delivered while it is off' },
])('the modes read $shown: $why', ({ enabled, shown }) => {
  // The offers keep their own mode in both cases, so switching enabled off must change the
  // deliveries text alone.
  const live: OffersProjection = { mode: 'live', effectiveMode: 'live', villages: [], checks: [] };
  const modes = describeModes({ enabled, mode: enabled ? 'live' : 'dry-run', offers: live });
  expect([modes.deliveries.text, modes.offers.text]).toEqual(shown);
});

// The distance decides, not the calendar date: 23.99 hours ahead is already the 27th but still
// reads 11:59, while exactly 24 hours ahead brings the day. The past follows the same rule.
test('a time has its day once it is a day away', () => {
  expect([23.99, 24, -25].map((hours) => formatClock(NOW + hours * HOUR, NOW))).toEqual([
    '11:59',
    '27.12 12:00',
    '25.12 11:00',
  ]);
});

test.each<[MarketJournalEntry, string]>([
  [
    { ...SEND, status: 'unverified', mode: 'live', verification: 'pending', arrivalAtMs: NOW + HOUR },
    'Not confirmed | LIVE | North → #2 | Clay 1 200, Crop 3 | arrival 13:00',
  ],
  [
    { ...SEND, status: 'refused', code: 'send-page-unreadable' },
    'Refused | Dry run | North → #2 | Clay 1 200, Crop 3 | the page for sending could not be read',
  ],
  [
    {
      receiverId: '2',
      receiverName: 'South',
      status: 'skipped',
      code: 'no-donor',
      wakeAtMs: NOW + HOUR,
      detail: { donorReadFailures: [{ donorId: '1', readFailureReason: 'market-slot-failed' }] },
    },
    'Skipped | Dry run | South | no village can give | Donors not read: North: the marketplace did not open | paused until 13:00',
  ],
  [
    { ...OFFER, status: 'would-offer', count: 2 },
    'Would offer | Dry run | North | 2 × 1 000 Wood → 1 500 Crop | 1 of 3 open',
  ],
  [{ ...OFFER, status: 'offered', afterCount: 2 }, 'Offered | Dry run | North | 1 000 Wood → 1 500 Crop | 2 of 3 open'],
  [
    { villageId: '1', status: 'offer-skipped', code: 'no-marketplace' },
    'Offer skipped | Dry run | North | the village has no marketplace',
  ],
])('a journal entry: $status', (entry, text) => {
  // Each entry is created at NOW, so the leading 12:00 is added here once and left out of the
  // table.
  expect(textOf(describeJournalEntry({ ...entry, createdAt: NOW }, MOMENT))).toBe(`12:00 | ${text}`);
});

test.each([
  ['market-journal-unreadable', 'error', 'The journal could not be read.'],
  ['market-journal-world-not-selected', 'empty', 'No game world is selected yet.'],
] as const)('no journal for %s is an %s', (error, tone, text) => {
  expect(describeJournalProblem({ ok: false, error })).toEqual({ tone, text });
});

// The limit itself raises no alert: 1.5 hours against 2 is marked, exactly 2 hours is not. A null
// limit gives no mark even when the crop has already run out.
test.each([
  { hours: 1.5, alertHours: 2, mark: 'alert', end: 'runs out in 01:30 h, at 13:30' },
  { hours: 2, alertHours: 2, mark: null, end: 'runs out in 02:00 h, at 14:00' },
  { hours: -1, alertHours: null, mark: null, end: 'crop has run out' },
])('crop for $hours h with an alert at $alertHours', ({ hours, alertHours, mark, end }) => {
  const village = { villageId: '1', name: null, netCropPerHour: -1500, cropStock: 99.5, observedAtMs: NOW };
  // hoursLeft stays at 9 in every case while the expected text follows starvesAtMs, so the
  // remaining time has to be worked out from NOW. The stock of 99.5 must read as 100.
  const row = describeStarvation({ ...village, hoursLeft: 9, starvesAtMs: NOW + hours * HOUR }, MOMENT, alertHours);
  expect([row.mark, textOf(row)]).toEqual([mark, `North | -1 500 crop/h | 100 in store | ${end}`]);
});

// The one time goes in both as the next cycle and as the end of the break, so the state alone
// decides which wording it gets.
test.each([
  ['idle', NOW + 65_000, 'running', 'Check in 00:01:05'],
  ['idle', null, 'stopped', 'The bot is stopped'],
  ['idle', null, 'running', '—'],
  ['long-break', NOW + HOUR, 'running', 'Break until 13:00 (01:00:00)'],
  ['not-allowed', NOW, 'running', 'Not allowed: inspection mode is on'],
] as const)('%s until %s while the bot is %s', (state, at, botState, text) => {
  const circumstances = { nowMs: NOW, inspectionActive: true, botState };
  expect(describeMarketState({ state, nextCycleAtMs: at, breakUntilMs: at }, circumstances)).toBe(text);
});

// The decided result has no unverified or refused count, and both must read as 0. 'dodge-reserved'
// has no entry in the refusal table of the Run now line, so its row covers the general failure
// text with a retry time.
test.each([
  [
    { success: true, result: { status: 'decided', mode: 'live', plans: 2, skips: 1, sent: 1 } },
    'Cycle finished: planned: 2, skipped: 1; sent: 1, not confirmed: 0, refused: 0',
  ],
  [{ success: true, result: { status: 'yielded' } }, 'Cycle finished: gave way to more important work'],
  [{ success: false, reason: 'market-disabled' }, 'MARKET is off. Switch it on first.'],
  [{ success: false, reason: 'dodge-reserved', retryAtMs: NOW }, 'Page reserved for AutoDodge — try again after 12:00'],
] as const)('Run now answers %o', (outcome, text) => {
  const tone = outcome.success ? 'success' : 'error';
  expect(describeRunNowOutcome({ accepted: true, outcome })).toEqual({ tone, text });
});

// Village 1 has a read and a check an hour ahead; village 2 has neither, so it reads as not yet
// read and its check as due. With the draft off, village 1 shows Off and no check, although its
// read is still there.
test('a group tells what was read of it, as long as its draft is on', () => {
  const checks = [{ villageId: '1', nextCheckAtMs: NOW + HOUR, early: null }];
  const offers: OffersProjection = { mode: 'live', effectiveMode: 'live', villages: [offersRead('1', NOW)], checks };
  const lines = (isOn: boolean, id: string) => {
    const group = { offers: isOn, offerTemplates: [NEW_OFFER_TEMPLATE] };
    return [describeOfferGroupStatus(group, id, offers), describeOfferNextCheck(group, id, offers, NOW)];
  };
  expect([lines(true, '1'), lines(true, '2'), lines(false, '1')]).toEqual([
    ['3 of 4 open · merchants 5/10 · missing: 1 · the stock would drop below the reserve', 'Next check at 13:00'],
    ['The Offer tab has not been read yet', 'The check is due'],
    ['Off', null],
  ]);
});
