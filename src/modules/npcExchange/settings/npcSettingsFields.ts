/*
 * Defines the shape of the NPC settings and the check that each field has to pass. A check takes a
 * raw value and the field's name and gives either a typed value or a refusal whose code holds that
 * name, such as 'invalid-ratioWeights'. Most checks are a reader wrapped by checkBy; the spend
 * limit has its own because null is a good value there. No check sees another field, so the order
 * of the two interval bounds has to be kept by the caller.
 */
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import { asDecimal, asWholeNumber, oneOf, type Reader, recordOf, within } from '../../../utils/readers.ts';
import { type FieldCheck, type FieldChecks, refuse } from '../../storage/settings.ts';

export type NpcSettings = {
  /** Null for no limit. */
  dailyMaxSpendGold: number | null;
  checkIntervalMinMinutes: number;
  checkIntervalMaxMinutes: number;
  minimumCropToExchange: number;
  cropFillPercentToExchange: number;
  distributionMode: DistributionMode;
  ratioWeights: ResourceAmounts;
  exactTargets: ResourceAmounts;
  scheduleMode: ScheduleMode;
};

export type DistributionMode = (typeof ALLOWED_DISTRIBUTION_MODES)[number];
export type ScheduleMode = (typeof ALLOWED_SCHEDULE_MODES)[number];

/**
 * The types, the readers and the texts of the refusals all derive from these lists, so a new value
 * is added here alone.
 */
const ALLOWED_DISTRIBUTION_MODES = ['ratio', 'exact'] as const;
const ALLOWED_SCHEDULE_MODES = ['smart', 'timer'] as const;

const MAX_DAILY_MAX_SPEND_GOLD = 1_000_000;
const MIN_CHECK_INTERVAL_MINUTES = 1;
const MAX_CHECK_INTERVAL_MINUTES = 1440;
const MIN_MINIMUM_CROP_TO_EXCHANGE = 0;
const MAX_MINIMUM_CROP_TO_EXCHANGE = 1_000_000_000;
const MIN_CROP_FILL_PERCENT = 1;
const MAX_CROP_FILL_PERCENT = 100;

export const asScheduleMode = oneOf(ALLOWED_SCHEDULE_MODES);

const asSome = within(1, Infinity, asWholeNumber);
/**
 * A single bad amount spoils the whole record: lumber 0 or a missing crop refuses all four.
 */
const asAmounts = recordOf<ResourceAmounts>({
  lumber: asSome,
  clay: asSome,
  iron: asSome,
  crop: within(0, Infinity, asWholeNumber),
});

/**
 * Both bounds share this check. Fractions pass, so 2.5 minutes is valid, and so are 1 and 1440
 * themselves.
 */
const checkInterval = checkBy(
  within(MIN_CHECK_INTERVAL_MINUTES, MAX_CHECK_INTERVAL_MINUTES, asDecimal),
  (field) => `${field} must be between ${MIN_CHECK_INTERVAL_MINUTES} and ${MAX_CHECK_INTERVAL_MINUTES} minutes.`,
);

export const NPC_SETTINGS_FIELDS: FieldChecks<NpcSettings> = {
  dailyMaxSpendGold(raw, field) {
    const text = typeof raw === 'string' ? raw.trim() : raw;
    // Left empty means no limit, which is the opposite of 0, the lowest limit.
    if (text === null || text === undefined || text === '') return { valid: true, value: null };
    // Only text and numbers are converted, since Number() would turn an empty array or false into
    // 0. Anything else becomes NaN and fails the next test, as 'five' and 12.5 do; ' 12 ' gives
    // 12, and 1000001 fails only at the range.
    const value = typeof text === 'string' || typeof text === 'number' ? Number(text) : Number.NaN;
    if (!Number.isInteger(value)) {
      return refuse(`invalid-${field}`, 'Daily Max Spend must be a whole number of Gold, or left empty.');
    }
    if (value >= 0 && value <= MAX_DAILY_MAX_SPEND_GOLD) return { valid: true, value };
    return refuse(`invalid-${field}`, `Daily Max Spend must be between 0 and ${MAX_DAILY_MAX_SPEND_GOLD} Gold.`);
  },
  checkIntervalMinMinutes: checkInterval,
  checkIntervalMaxMinutes: checkInterval,
  minimumCropToExchange: checkBy(
    within(MIN_MINIMUM_CROP_TO_EXCHANGE, MAX_MINIMUM_CROP_TO_EXCHANGE, asWholeNumber),
    (field) =>
      `${field} must be a whole number between ${MIN_MINIMUM_CROP_TO_EXCHANGE} and ${MAX_MINIMUM_CROP_TO_EXCHANGE}.`,
  ),
  cropFillPercentToExchange: checkBy(
    within(MIN_CROP_FILL_PERCENT, MAX_CROP_FILL_PERCENT, asDecimal),
    (field) => `${field} must be between ${MIN_CROP_FILL_PERCENT} and ${MAX_CROP_FILL_PERCENT}.`,
  ),
  distributionMode: checkBy(
    oneOf(ALLOWED_DISTRIBUTION_MODES),
    (field) => `${field} must be one of: ${ALLOWED_DISTRIBUTION_MODES.join(', ')}.`,
  ),
  ratioWeights: checkBy(
    asAmounts,
    () => 'Lumber, Clay, and Iron ratios must each be greater than zero. Crop may be zero.',
  ),
  exactTargets: checkBy(
    asAmounts,
    () => 'Lumber, Clay, and Iron targets must each be greater than zero. Crop may be zero.',
  ),
  scheduleMode: checkBy(asScheduleMode, (field) => `${field} must be one of: ${ALLOWED_SCHEDULE_MODES.join(', ')}.`),
};

function checkBy<T>(read: Reader<T>, describeRule: (field: string) => string): FieldCheck<T> {
  return (raw, field) => {
    const value = read(raw);
    // Null is the reader's sign for a bad value, so this wrapper does not suit a field where null
    // is allowed. The strict comparison lets 0 through, as for minimumCropToExchange.
    return value === null ? refuse(`invalid-${field}`, describeRule(field)) : { valid: true, value };
  };
}
