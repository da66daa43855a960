/*
 * Checks the wording drawn from a status snapshot and the rules of the settings form, without
 * drawing a page or sending a command. The status cases start from one preview scene fixed to a
 * set moment and override a few fields, so a row shows what its change does. The form cases do the
 * same with a savable base form. Expected texts are the translated English strings, so a change of
 * wording shows up here too.
 */
import { expect, test } from 'vitest';
import type { NpcCheckStatus } from '../../../src/modules/npcExchange/automatic/workerState.ts';
import type { NpcExchangeStep } from '../../../src/modules/npcExchange/exchange/exchangeResult.ts';
import type { AutoNpc } from '../../parts/npcSchedule.ts';
import { SCENES } from '../../preview/scenes.ts';
import {
  buildNpcSettingsPatch,
  describeRatioPercentages,
  isNpcSettingsFormValid,
  type NpcFormState,
} from './formModel.ts';
import {
  describeNpcLastResult,
  describeNpcScheduleLine,
  getNpcBudgetDescriptor,
  getNpcCapitalGranaryDescriptor,
  getNpcExchangeContextDescriptor,
  getNpcNextCheckAt,
} from './model.ts';

/**
 * Months count from zero, so 11 is December; the time is noon, local time. The scene built for
 * this moment supplies the clock times expected below, such as 12:31 and 09:38.
 */
const moment = { now: new Date(2026, 11, 26, 12).getTime() };
const { status } = SCENES.calm(moment);
/**
 * The merge is shallow: a nested value such as lastResult replaces the scene's one whole.
 */
const auto = (change: Partial<AutoNpc>) => ({ ...status.npcExchange.automatic, ...change });

// Spends of 79 and 80 sit on either side of the warning mark. A limit of 0 counts as full, since 0
// >= 0 is tested before any division. The tone of danger follows dailyLimitReached and not the
// percentage, which is why an unknown spend can be red.
test.each([
  [79, 100, false, '79 / 100', 79, 'accent', null],
  [80, 100, false, '80 / 100', 80, 'warning', null],
  [0, 0, true, '0 / 0', 100, 'danger', expect.stringContaining('limit reached')],
  [6, null, false, '6 / ∞', null, 'accent', null],
  [null, 5, true, 'N.A. / 5', null, 'danger', expect.stringContaining('is damaged')],
])('%s gold of %s', (spentToday, dailyMaxSpendGold, dailyLimitReached, usedText, percent, tone, objection) => {
  const budget = getNpcBudgetDescriptor(auto({ spentToday, dailyMaxSpendGold, dailyLimitReached }));
  expect(budget).toEqual({ usedText, percent, tone, objection });
});

// The scene's forecastAt stays set in the rows that change the reason, so they prove that the time
// is left out unless the reason is a forecast.
test.each<[Partial<AutoNpc>, string]>([
  [{}, 'Smart · forecast · threshold ≈ 12:31'],
  [{ nextCheckReason: 'max-interval' }, 'Smart · max interval'],
  [{ scheduleMode: 'timer', nextCheckReason: 'timer' }, 'Timer'],
  [{ scheduleMode: null, nextCheckReason: null }, ''],
])('the plan %o reads "%s"', (change, line) => {
  expect(describeNpcScheduleLine(auto(change))).toBe(line);
});

// The step words the result only for 'failed'. The two rows at 'verify' differ by failedCheck
// alone, and a failure without a step falls back to the text of its status.
test.each<[NpcCheckStatus, NpcExchangeStep | undefined, string, string?]>([
  ['redeem-confirmation-unknown', undefined, 'Gold may have been spent, but completion could not be confirmed.'],
  ['failed', 'calculate-target-failed', 'The wanted distribution is not possible with this stock.'],
  ['failed', 'verify', 'The amounts could not be entered; no gold was spent.', 'target-mismatch'],
  ['failed', 'verify', 'The game does not allow the exchange. Is there enough gold?', 'redeem-button-disabled'],
  ['failed', undefined, 'The exchange failed.'],
])('a check that ended as %s at the step %s is told in words, with its time', (lastStatus, step, text, failedCheck) => {
  // Without a step this is undefined, and spreading undefined adds no keys, so lastResult then has
  // neither step nor failedCheck.
  const run = step && { step, failedCheck: failedCheck ?? null };
  const lastResult = { success: false, executed: true, status: lastStatus, reason: null, ...run };
  expect(describeNpcLastResult(auto({ lastStatus, lastResult }))).toBe(`${text} · 09:38`);
});

test('a stopped bot counts down to no check', () => {
  expect(getNpcNextCheckAt(status)).toBeGreaterThan(moment.now);
  // Only the bot's state changes, so the null can't come from a missing plan.
  expect(getNpcNextCheckAt({ ...status, bot: { state: 'stopped', lastError: null } })).toBeNull();
});

test('only the capital is shown, whichever village is selected', () => {
  // Were there no second village in the scene, the id would become null, the scope note would be
  // returned and the test would fail rather than pass idly.
  const other = status.villages.find(({ isCapital }) => !isCapital);
  expect(getNpcExchangeContextDescriptor(status, other?.id ?? null)).toMatchObject({
    name: status.npcExchange.manual.capitalVillageName,
    note: expect.stringContaining(`${other?.name} is not the exchange village`),
  });
  expect(getNpcCapitalGranaryDescriptor(status).text).toMatch(/^[\d ]+ \/ [\d ]+ · \d+%$/);
  // Only the exchange part is swapped; the live status keeps its villages, so the unread granary
  // comes from the unresolved capital.
  const unresolved = { ...status, npcExchange: SCENES.unknown(moment).status.npcExchange };
  expect(getNpcCapitalGranaryDescriptor(unresolved)).toMatchObject({ available: false, text: 'N.A.' });
});

/**
 * Savable as it stands, with crop at its permitted zero. Rows replace whole fields, so a change to
 * one amount has to spread the others.
 */
const FORM: NpcFormState = {
  dailyMaxSpendGold: '',
  checkIntervalMinMinutes: '20',
  checkIntervalMaxMinutes: '40',
  minimumCropToExchange: '0',
  cropFillPercentToExchange: '80',
  scheduleMode: 'smart',
  distributionMode: 'exact',
  amounts: { lumber: '1', clay: '1', iron: '1', crop: '0' },
};

// A limit of 2.5 passes because wholeness isn't judged here. A minimum of 40 fails against the
// maximum of 40, as the two may not be equal. Crop may be 0 but not empty.
test.each<[Partial<NpcFormState>, boolean]>([
  [{}, true],
  [{ dailyMaxSpendGold: '2.5' }, true],
  [{ dailyMaxSpendGold: '-5' }, false],
  [{ dailyMaxSpendGold: '?' }, false],
  [{ minimumCropToExchange: '20000' }, true],
  [{ minimumCropToExchange: '20.000' }, false],
  // What a number field makes of 1.000.000.
  [{ minimumCropToExchange: '1.000000' }, false],
  [{ checkIntervalMinMinutes: '40' }, false],
  [{ cropFillPercentToExchange: '101' }, false],
  [{ amounts: { ...FORM.amounts, lumber: '0' } }, false],
  [{ amounts: { ...FORM.amounts, crop: '' } }, false],
  [{ scheduleMode: null }, false],
])('a form with %o may be saved: %s', (change, isValid) => {
  expect(isNpcSettingsFormValid({ ...FORM, ...change })).toBe(isValid);
});

// Zero stays a number because the patch falls back with ??; with || it would go out as the text
// '0'.
test.each([
  [' ', null],
  ['0', 0],
  ['?', '?'],
])('a daily limit typed as "%s" is sent as %j: only an empty field lifts it', (dailyMaxSpendGold, sent) => {
  expect(buildNpcSettingsPatch({ ...FORM, dailyMaxSpendGold })).toMatchObject({ dailyMaxSpendGold: sent });
});

test('the hidden tab is not sent, and weights read as shares', () => {
  expect(buildNpcSettingsPatch(FORM)).not.toHaveProperty('ratioWeights');
  // One of three is 33.33…%, rounded to one decimal, so the shares may add up to 99.9.
  expect(Object.values(describeRatioPercentages(FORM.amounts))).toEqual(['33.3%', '33.3%', '33.3%', '0%']);
  // Negative and empty weights count as 0; with a total of 0 there is nothing to divide by, hence
  // the dash.
  expect(describeRatioPercentages({ lumber: '', clay: '-1', iron: '0', crop: '' }).lumber).toBe('-');
});
