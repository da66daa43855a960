import type { NpcResource, PerNpcResource } from '../../../src/modules/npcExchange/amounts.ts';
import type { DistributionMode, ScheduleMode } from '../../../src/modules/npcExchange/settings/npcSettingsFields.ts';
import { typedNumber } from '../../parts/fields.ts';
import { MAX_MINUTES_BOUND } from '../../parts/minutesRange.ts';

/** What the form holds, as typed. */
export type NpcFormState = {
  dailyMaxSpendGold: string;
  checkIntervalMinMinutes: string;
  checkIntervalMaxMinutes: string;
  minimumCropToExchange: string;
  cropFillPercentToExchange: string;
  /** Null until the settings are loaded. */
  scheduleMode: ScheduleMode | null;
  distributionMode: DistributionMode;
  /** Of the tab on screen: what the owner can't see is neither judged nor saved. */
  amounts: PerNpcResource<string>;
};

export const RESOURCE_KEYS = ['lumber', 'clay', 'iron', 'crop'] as const satisfies readonly NpcResource[];
export const MIN_CHECK_INTERVAL_BOUND = 1;

/** What can be saved of the fields that stand for themselves. */
export const IS_SAVABLE = {
  dailyMaxSpendGold: (typed: string) => typed.trim() === '' || isWithin(typed, 0),
  minimumCropToExchange: (typed: string) => isWithin(typed, 0),
  cropFillPercentToExchange: (typed: string) => isWithin(typed, 1, 100),
} as const;

export function eachResource<T>(read: (key: NpcResource) => T): PerNpcResource<T> {
  return { lumber: read('lumber'), clay: read('clay'), iron: read('iron'), crop: read('crop') };
}

export function buildNpcSettingsPatch(form: NpcFormState) {
  const { scheduleMode, distributionMode } = form;
  const amounts = eachResource((key) => typedNumber(form.amounts[key]));
  const limit = form.dailyMaxSpendGold.trim();
  return {
    // Null lifts the limit, so only an empty field may say it; what is no number goes as typed, and is refused.
    dailyMaxSpendGold: limit === '' ? null : (typedNumber(limit) ?? limit),
    checkIntervalMinMinutes: typedNumber(form.checkIntervalMinMinutes),
    checkIntervalMaxMinutes: typedNumber(form.checkIntervalMaxMinutes),
    minimumCropToExchange: typedNumber(form.minimumCropToExchange),
    cropFillPercentToExchange: typedNumber(form.cropFillPercentToExchange),
    distributionMode,
    ...(distributionMode === 'exact' ? { exactTargets: amounts } : { ratioWeights: amounts }),
    scheduleMode,
  };
}

/** Whether Save may be pressed; that numbers are whole is the back end's to say. */
export function isNpcSettingsFormValid(form: NpcFormState): boolean {
  const intervals = [form.checkIntervalMinMinutes, form.checkIntervalMaxMinutes];
  return (
    IS_SAVABLE.dailyMaxSpendGold(form.dailyMaxSpendGold) &&
    intervals.every((minutes) => isWithin(minutes, MIN_CHECK_INTERVAL_BOUND, MAX_MINUTES_BOUND)) &&
    !isIntervalOutOfOrder(form) &&
    IS_SAVABLE.minimumCropToExchange(form.minimumCropToExchange) &&
    IS_SAVABLE.cropFillPercentToExchange(form.cropFillPercentToExchange) &&
    getInvalidCoreResourceKeys(form.amounts).length === 0 &&
    isWithin(form.amounts.crop, 0) &&
    form.scheduleMode !== null
  );
}

export function isIntervalOutOfOrder(form: NpcFormState): boolean {
  const min = typedNumber(form.checkIntervalMinMinutes);
  const max = typedNumber(form.checkIntervalMaxMinutes);
  return min !== null && max !== null && min >= max;
}

/** Lumber, clay and iron each need something; crop may go without. */
export function getInvalidCoreResourceKeys(amounts: PerNpcResource<string>): NpcResource[] {
  return RESOURCE_KEYS.filter((key) => key !== 'crop' && (typedNumber(amounts[key]) ?? 0) <= 0);
}

export function describeRatioPercentages(typed: PerNpcResource<string>): PerNpcResource<string> {
  const weights = eachResource((key) => Math.max(0, typedNumber(typed[key]) ?? 0));
  const total = RESOURCE_KEYS.reduce((sum, key) => sum + weights[key], 0);
  return eachResource((key) => (total > 0 ? `${Math.round((weights[key] / total) * 1000) / 10}%` : '-'));
}

function isWithin(text: string, min: number, max = Infinity): boolean {
  const value = typedNumber(text);
  return value !== null && value >= min && value <= max;
}
