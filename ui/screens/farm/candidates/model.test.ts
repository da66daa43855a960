/*
 * Checks the candidates page from typed form to shown words, without a document. Most cases go
 * through modelOf, which runs the real filter builder and finder view over a planted world before
 * building the model, so a change in any of those steps can show up here. The last two tests cover
 * scouting: what count is accepted, and how a village's orders are described.
 */
import { expect, test } from 'vitest';
import { computeInactiveFinderView } from '../../../../src/modules/farm/inactive/finderView.ts';
import {
  dataOf,
  HOST,
  NOON,
  OWN_VILLAGES,
  PLANTED,
} from '../../../../src/modules/farm/inactive/plantedWorld.fixture.ts';
import type { WorldInactivePublicState } from '../../../../src/modules/farm/inactive/worldDataService.ts';
import { orderFor } from '../../../../src/modules/farm/scout/scoutOrder.fixture.ts';
import { ACCEPTED, createScoutQueue } from '../../../../src/modules/farm/scout/scoutQueue.ts';
import {
  buildFarmCandidatesFilters,
  createFarmCandidatesForm,
  type FarmCandidatesForm,
  getFarmCandidatesInvalidFields,
} from './filterForm.ts';
import { buildFarmCandidatesModel, type CandidatesState } from './model.ts';
import { buildFarmScoutRequest, describeFarmScoutItems } from './scoutModel.ts';

/**
 * What a case changes against the normal state: data and response shape the finder's answer, nowMs
 * moves the clock, and the rest replaces fields of the state itself.
 */
type Facts = Partial<CandidatesState> & {
  data?: Partial<WorldInactivePublicState>;
  response?: ReturnType<typeof dataOf> | null;
  nowMs?: number;
};

const formWith = (change: Partial<FarmCandidatesForm>) => ({ ...createFarmCandidatesForm(), ...change });

/**
 * The defaults step in only for undefined, so a case can pass response: null to mean no data. The
 * remaining state is spread last, which lets result: null replace the answer built here.
 */
function modelOf({ data, response = dataOf(), nowMs = NOON, form = formWith({}), ...state }: Facts = {}) {
  const filters = buildFarmCandidatesFilters(form);
  const view = computeInactiveFinderView({ response, worldHost: HOST, ownVillages: OWN_VILLAGES, filters, nowMs });
  const times = { lastCheckedAt: null, lastSuccessAt: null, lastRegisteredAt: null, cachedReceivedAt: null };
  return buildFarmCandidatesModel({
    result: { view, data: { host: HOST, state: 'ok', reason: null, refreshing: false, ...times, ...data } },
    form,
    loading: false,
    loadFailed: false,
    expanded: new Set([21]),
    visibleCount: 200,
    ...state,
  });
}

test('says who is found, and who is hidden and why', () => {
  const { rows, columns, counts, hidden, lastUpdate, notices, message } = modelOf();
  expect([counts, lastUpdate, notices, message]).toEqual([
    'Candidates: 3',
    'Last update: 2026-05-10 00:00 UTC',
    [],
    null,
  ]);
  // Every hidden player is counted under one reason, and the parts keep the order of HIDDEN_PARTS.
  expect(hidden).toBe(
    'Hidden: 1 in your alliance A7 · 1 in other alliances · 1 by distance · 1 by population · 2 with too few days without growth',
  );
  // The text is the newer day without its year; the title has both days that the growth is taken
  // between.
  expect(columns[0]).toEqual({ text: '05-10', title: '2026-05-09 → 2026-05-10' });
  // The minus is the typographic sign, not a hyphen, so typing "-5" here would fail.
  expect(rows[0]?.deltas.map(({ text }) => text).join(' ')).toBe('−5 −5 0 0 0 +20 +10');
  // The list must have exactly three rows, but within a row only the named fields are compared.
  expect(rows).toMatchObject([
    {
      distanceText: '2.8',
      measuredFrom: 'from Edge',
      villages: [{ coordinatesText: '-200|-200', scoutSourceVillageId: '12' }],
    },
    { distanceText: '5.0', status: { text: 'confirmed' }, villages: [] },
    { villageCount: 2 },
  ]);
});

// Each case gives the changed facts, words the owner must read, and the number of rows. Three rows
// mean that a notice stands above the table; none means that there is no table to show. The case
// with the date 2026-05-13 follows from a history that begins on 2026-05-08 plus the form's
// default of 5 days.
test.each<[Facts, string, number]>([
  [{ result: null }, 'Loading candidates…', 0],
  [{ result: null, loadFailed: true }, 'could not be loaded', 0],
  [{ loadFailed: true }, 'the previous result is shown', 3],
  [
    { data: { state: 'unavailable', reason: 'CONFIGURATION_ERROR' }, response: null },
    'neither the finder nor scouting',
    0,
  ],
  [{ data: { state: 'unreachable' }, response: null }, 'no data has been saved yet', 0],
  [{ data: { state: 'unreachable', cachedReceivedAt: '2026-05-09T08:05:00Z' } }, 'update: 2026-05-09 08:05 UTC', 3],
  [{ data: { state: 'world-interest-limit' } }, 'as many worlds as it may', 3],
  [{ nowMs: NOON * 2 }, 'out of date', 3],
  [{ response: dataOf(PLANTED.slice(1)) }, 'does not match your villages', 0],
  [{ response: dataOf(PLANTED, 3) }, 'appear from about 2026-05-13', 0],
  [{ form: formWith({ distanceTo: '1' }) }, 'No player matches', 0],
  [{ form: formWith({ measure: 'custom' }) }, 'whole coordinates', 0],
])('case %# tells the owner “%2$s”', (facts, words, rowCount) => {
  const { notices, message, rows } = modelOf(facts);
  // The first notice is looked at before the message, so the order of the notices matters to these
  // cases.
  expect([notices[0]?.text ?? message, rows.length]).toEqual([expect.stringContaining(words), rowCount]);
});

test('days that the history does not reach are marked, and all players are not filtered by days', () => {
  // The last two options are compared: 6 is plain and 7 is marked, so the history here reaches 6
  // days back.
  const labels = modelOf({ response: dataOf(PLANTED, 7) }).minDaysOptions.map(({ label }) => label);
  expect(labels.slice(5)).toEqual(['6', '7 (no data yet)']);
  const { daysFilterEnabled, rows } = modelOf({ form: formWith({ playerScope: 'all' }) });
  expect([daysFilterEnabled, rows[0]?.status.text]).toEqual([false, 'growing +10']);
});

test('what is not valid is marked and left out, and the game’s own minus is read', () => {
  // "2.5" is tried on both kinds of bound: distance takes it, population refuses it. populationTo
  // is not touched and stays empty, which comes out as null and not undefined.
  const bounds = { distanceFrom: '2.5', distanceTo: '-1', populationFrom: '2.5' };
  const form = formWith({ ...bounds, measure: 'custom', customX: '−5', customY: '+5' });
  const { distanceFrom, distanceTo, populationFrom, populationTo, measureFrom } = buildFarmCandidatesFilters(form);
  expect([distanceFrom, distanceTo, populationFrom, populationTo]).toEqual([2.5, undefined, undefined, null]);
  expect(measureFrom).toEqual({ mode: 'custom', villageId: null, x: -5, y: null });
  expect(getFarmCandidatesInvalidFields(form)).toEqual(['distanceTo', 'populationFrom', 'customY']);
  // Number would read "1.000" as 1, so a thousand typed with a dot has to be refused and not
  // quietly shrunk.
  expect(getFarmCandidatesInvalidFields(formWith({ populationFrom: '1.000' }))).toEqual(['populationFrom']);
});

test.each(['0', '', '1.5', '1e3', '+5', '1000000'])('“%s” scouts are not asked for', (count) => {
  // A refused count comes back as a text key in place of a request. "1e3" and "+5" are numbers to
  // JavaScript, yet are refused as well.
  const request = buildFarmScoutRequest({ vid: 1, scoutSourceVillageId: '11' }, { mission: 'both', count });
  expect(request).toBe('farm.scout.error.countInvalid');
});

test('a village shows the latest of each mission, with a reason unless the owner cancelled it', () => {
  const queue = createScoutQueue({ getMaxQueued: () => 10 });
  const texts = () => describeFarmScoutItems(queue.snapshot(), 1).map(({ text, cancellable }) => [text, cancellable]);
  // Two missions for village 1 and one order for village 2, which must not appear in the texts of
  // village 1.
  queue.enqueueAll([orderFor(1), orderFor(1, 'defense'), orderFor(2)]);
  queue.finish(queue.takeNext()?.id ?? '', ACCEPTED);
  queue.cancel('scout-2');
  // A second order for the same mission, so its queued state replaces the accepted first one in
  // the list.
  queue.enqueueAll([orderFor(1)]);
  expect(texts()).toEqual([
    ['Resources and troops: queued', true],
    ['Defences and troops: cancelled', false],
  ]);
  // This takes the order for village 2, which is still ahead in the queue; the next line then
  // reaches the new one for village 1.
  queue.finish(queue.takeNext()?.id ?? '', ACCEPTED);
  queue.finish(queue.takeNext()?.id ?? '', { ok: false, code: 'scout-not-enough-scouts' });
  expect(texts()[0]).toEqual(['Resources and troops: failed — Not enough scouts in Oakford', false]);
  queue.enqueueAll([orderFor(1)]);
  // Unlike cancel above, this gives a reason, and the text has to carry it.
  queue.dropQueued('scout-bot-stopped');
  expect(texts()[0]).toEqual(['Resources and troops: cancelled — The bot was stopped', false]);
});
