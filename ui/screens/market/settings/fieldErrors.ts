/*
 * Translates the back end's refusal codes into errors that know their place in the form and their
 * wording. The dotted field path decides whether an error belongs to a village's offer group or to
 * a plain setting. Messages stay untranslated keys or raw text until fieldErrorText renders them.
 * For a single offer row, stored errors are joined with those the page finds itself.
 */
import type { SettingsRefusal } from '../../../../src/control/settings/settingsAnswer.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { type Line, translate, translateLine } from '../../../i18n/translate.ts';
import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { RANGE_ERROR_KEYS } from '../../../parts/marketSwitch.ts';
import { FORM_INPUTS, type FormInput, INTERVAL_INPUTS, OFFER_SETTINGS_FIELDS } from './formModel.ts';
import {
  OFFER_LIMITS,
  OFFER_TEMPLATE_INPUTS,
  type OfferField,
  type OfferTemplateDraft,
  precheckOfferTemplate,
} from './offerDrafts.ts';

/** One thing that is wrong, and where the form shows it. */
export type MarketFieldError = {
  /**
   * Empty when no input of the form has the field's name, as with errors of an offer group.
   */
  inputs: readonly FormInput[];
  villageId: string | null;
  labelKey: TextKey | null;
  /** It belongs to the offers card. */
  offers: boolean;
  /** It belongs to a village's offer group. */
  group: boolean;
  /**
   * Null when the error concerns the whole group, or when the page found it in a draft.
   */
  rowIndex: number | null;
  rowField: OfferField | null;
  /** The back end's own words, where the page has none. */
  message: Line | string;
};

/**
 * Bounds by field name, used to fill in the message about an allowed range.
 */
export type Limits = Readonly<Record<string, { min: number; max: number }>>;

const FIELD_LABEL_KEYS: Readonly<Record<string, TextKey>> = {
  starvationAlertHours: 'market.settings.starvationAlertHours',
  starvationTargetHours: 'market.settings.starvationTargetHours',
  donorReservePercent: 'market.settings.donorReservePercent',
  marginMinPercent: 'market.settings.margin',
  marginMaxPercent: 'market.settings.margin',
  needDelayMinMinutes: 'market.settings.needDelay',
  needDelayMaxMinutes: 'market.settings.needDelay',
  starvationMinDelaySeconds: 'market.settings.starvationMinDelaySeconds',
  donorGapMinMinutes: 'market.settings.donorGap',
  donorGapMaxMinutes: 'market.settings.donorGap',
  checkIntervalMinutes: 'market.settings.checkInterval',
  storageThresholdPercent: 'market.offers.threshold.label',
  offersCheckMinMinutes: 'market.offers.checkEvery.label',
  offersCheckMaxMinutes: 'market.offers.checkEvery.label',
};

/**
 * Keyed by error code. A code that isn't here is shown as it stands.
 */
const OFFER_GROUP_ERRORS: Readonly<Record<string, Line>> = {
  'offer-ratio-above-two': { key: 'market.offers.errors.ratioAboveTwo' },
  'offer-same-resource': { key: 'market.offers.errors.sameResource' },
  'duplicate-offer-template': { key: 'market.offers.errors.duplicate' },
  'invalid-giveResource': { key: 'market.offers.errors.resource' },
  'invalid-wantResource': { key: 'market.offers.errors.resource' },
  'invalid-offer-template': { key: 'market.offers.errors.row' },
  'invalid-positions': { key: 'market.errors.bounds', values: { min: 1, max: OFFER_LIMITS.maxPositions } },
  'invalid-giveAmount': { key: 'market.errors.bounds', values: { min: 1, max: OFFER_LIMITS.maxAmount } },
  'invalid-wantAmount': { key: 'market.errors.bounds', values: { min: 1, max: OFFER_LIMITS.maxAmount } },
  'invalid-offerTemplates': { key: 'market.offers.errors.list', values: { max: OFFER_LIMITS.maxTemplates } },
};

export function describeFieldErrors({ errors = [] }: SettingsRefusal, limits: Limits): MarketFieldError[] {
  // Entries of unknown shape still yield an error each, with empty texts where field or code is
  // missing.
  return errors.map(fieldsOf).map(({ field, error, message }) => {
    return describeFieldError(filledText(field) ?? '', filledText(error) ?? '', limits, filledText(message));
  });
}

/** With what it is about before it, where that is known. */
export function fieldErrorText({ labelKey, message }: MarketFieldError, village: string | null = null): string {
  // The label wins over the village name, which is used only when there is no label.
  const scope = labelKey ? translate(labelKey) : village;
  const text = typeof message === 'string' ? message : translateLine(message);
  return scope ? `${scope}: ${text}` : text;
}

/** What the back end said of a row, then what the page sees by itself; no line twice. */
export function describeRowErrors(draft: OfferTemplateDraft, stored: readonly MarketFieldError[]) {
  const own = precheckOfferTemplate(draft).map(({ field, error }) => describeGroupError(error, null, field));
  const errors = [...stored, ...own];
  return {
    lines: [...new Set(errors.map((error) => fieldErrorText(error)))],
    fields: errors.map(({ rowField }) => rowField),
  };
}

function describeFieldError(field: string, error: string, limits: Limits, message: string | null): MarketFieldError {
  // 'villages.12.offers.0.giveAmount' splits into head 'villages', id '12', part 'offers', index
  // '0' and name 'giveAmount'. A plain field such as 'checkIntervalMinutes' has only a head.
  const [head, id, part, index, name] = field.split('.');
  const villageId = (head === 'villages' && id) || null;
  if (villageId && (part === 'offers' || part === 'offerTemplates')) {
    const rowField = OFFER_TEMPLATE_INPUTS.find((input) => input === name) ?? null;
    // The index is still text here, so '0' counts as present and becomes row 0; a missing one
    // becomes null. villageId stands after the spread because describeGroupError sets it to null.
    return { ...describeGroupError(error, index ? Number(index) : null, rowField), villageId };
  }
  const offers = field === 'useStorageThreshold' || OFFER_SETTINGS_FIELDS.some((input) => input === field);
  return {
    inputs: field === 'checkIntervalMinutes' ? INTERVAL_INPUTS : FORM_INPUTS.filter((input) => input === field),
    villageId,
    labelKey: FIELD_LABEL_KEYS[field] ?? null,
    offers,
    group: false,
    rowIndex: null,
    rowField: null,
    message: explain(),
  };

  // The order goes from the most specific wording to the least. For 'starvationAlertHours' with
  // the code 'invalid-starvationAlertHours', the bounds are named if limits holds that field; any
  // other code goes on to the later cases.
  function explain(): Line | string {
    const key = RANGE_ERROR_KEYS[error];
    const bounds = limits[field];
    if (key) return { key };
    if (bounds && error === `invalid-${field}`) return { key: 'market.errors.bounds', values: bounds };
    if (villageId) return { key: 'market.errors.village' };
    // For offers the bare code is shown even when the back end sent a message; elsewhere its
    // message comes first.
    return offers ? error : (message ?? error);
  }
}

function describeGroupError(error: string, rowIndex: number | null, rowField: OfferField | null): MarketFieldError {
  return {
    inputs: [],
    villageId: null,
    labelKey: rowField && `market.offers.templates.${rowField}`,
    offers: true,
    group: true,
    rowIndex,
    rowField,
    message: OFFER_GROUP_ERRORS[error] ?? error,
  };
}
