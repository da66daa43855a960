/*
 * Holds the rules between the gold settings answer and the form: what the form offers after a
 * load, which typed texts count as numbers, and how errors and save results are worded. The parser
 * gives either complete values or a list of field errors, and the same wording function serves
 * those errors and the ones a save answer brings back. No function here keeps state or touches the
 * page, so each can be called again on every redraw.
 */
import type { BuildGoldSettingsAnswer, SaveBuildGoldAnswer } from '../../../../src/control/build/goldCommands.ts';
import type {
  FinishWithGoldSettings,
  GoldNumberField,
} from '../../../../src/modules/economy/finishing/goldSettings.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import type { GoldAnswer } from '../../../parts/build/goldAnswer.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { INSPECTION_MODE_REFUSAL_CODE, isStoragePersistenceRefusal } from '../../../shell/refusals.ts';

export type BuildGoldSettingsDescriptor = {
  /** Null while there is nothing to edit. */
  formValues: FinishWithGoldSettings | null;
  /**
   * Null until an answer brings limits; the parser then accepts any whole number from zero up.
   */
  limits: Limits | null;
  errorText: string | null;
  availabilityNoteText: string | null;
  spentTodayText: string;
  livePressNoteText: string;
};

export type TypedGoldForm = { enabled: boolean } & Record<GoldNumberField, string>;

/**
 * The field is a plain string because errors from a save answer pass through here too. They may
 * come without a range, and then the text is the label alone.
 */
export type GoldFormError = { field: string; range?: Limits[GoldNumberField] | undefined };

type Limits = BuildGoldSettingsAnswer['limits'];

export const BUILD_GOLD_SETTINGS_NUMBER_FIELDS = ['dailyCapGold', 'reserveGold', 'secondEntryWaitMinutes'] as const;

const BUILD_GOLD_SETTINGS_FIELD_LABEL_KEYS: Readonly<Record<string, TextKey>> = {
  enabled: 'build.gold.settings.enabledLabel',
  dailyCapGold: 'build.gold.settings.dailyCapLabel',
  reserveGold: 'build.gold.settings.reserveLabel',
  secondEntryWaitMinutes: 'build.gold.settings.waitLabel',
};

const BUILD_GOLD_SETTINGS_LOAD_ERROR_KEYS: Readonly<Record<string, TextKey>> = {
  'build-gold-settings-unreadable': 'build.gold.settings.error.unreadable',
  'build-gold-settings-invalid': 'build.gold.settings.error.invalid',
};

/** Stored settings that are broken still count as loaded: the form offers the defaults, and saving replaces them. */
export function getBuildGoldSettingsDescriptor(answer: GoldAnswer | null): BuildGoldSettingsDescriptor {
  const {
    settings = null,
    defaults,
    limits = null,
    availability = 'unknown',
    spentToday,
    error,
    message,
  } = answer ?? {};
  // A code missing from the table, or no code at all, gets the general load error, which names the
  // reason.
  const errorKey = BUILD_GOLD_SETTINGS_LOAD_ERROR_KEYS[error ?? ''] ?? 'build.gold.settings.error.loadFailed';
  const spent = { spent: spentToday ?? NOT_AVAILABLE, cap: settings?.dailyCapGold ?? NOT_AVAILABLE };
  // An answer without settings is an error even when defaults fill the form, so both can show at
  // once. A null answer has nothing to report yet and leaves the error and the availability note
  // null.
  return {
    formValues: settings ?? defaults ?? null,
    limits,
    errorText: answer && !settings ? translate(errorKey, { reason: message || error || 'unknown-error' }) : null,
    availabilityNoteText: answer && findCodeText('build.gold.settings.availability.', availability),
    spentTodayText: translate('build.gold.settings.spentToday', spent),
    livePressNoteText: translate(settings?.enabled ? 'build.gold.settings.liveOn' : 'build.gold.settings.liveOff'),
  };
}

export function parseBuildGoldSettingsForm(
  form: TypedGoldForm,
  limits: Limits | null,
): { values: FinishWithGoldSettings | null; errors: GoldFormError[] } {
  // The trim serves only the pattern, since Number skips outer spaces itself. Signs, decimals,
  // exponents and empty text become NaN.
  const read = (field: GoldNumberField) => (/^\d+$/.test(form[field].trim()) ? Number(form[field]) : Number.NaN);
  const errors = BUILD_GOLD_SETTINGS_NUMBER_FIELDS.flatMap((field) => {
    const range = limits?.[field];
    // NaN fails both comparisons, so unreadable text and a number out of range end in the same
    // error. With limits of 0 to 100, "1e1" and "101" are both reported with that range. Both
    // bounds are inclusive.
    return read(field) >= (range?.min ?? 0) && read(field) <= (range?.max ?? Infinity) ? [] : [{ field, range }];
  });
  const values = {
    enabled: form.enabled,
    dailyCapGold: read('dailyCapGold'),
    reserveGold: read('reserveGold'),
    secondEntryWaitMinutes: read('secondEntryWaitMinutes'),
  };
  // All or nothing: one bad field withholds the values of the good ones too.
  return { values: errors.length === 0 ? values : null, errors };
}

export function describeBuildGoldFieldErrors(errors: readonly GoldFormError[]): string {
  return errors
    .map(({ field, range }) => {
      // A field without a label of its own is named by the title of the settings.
      const label = translate(BUILD_GOLD_SETTINGS_FIELD_LABEL_KEYS[field] ?? 'build.gold.settings.title');
      return range ? translate('build.gold.settings.error.range', { field: label, ...range }) : label;
    })
    .join(' ');
}

/**
 * Known refusals get their own sentence and leave by an early return. What remains falls to the
 * general text, which takes the first non-empty of message, error and reason.
 */
export function describeBuildGoldSaveResult(answer: SaveBuildGoldAnswer & { reason?: string }): string {
  if (answer.success) return translate('build.gold.settings.saved');
  const { error, errors = [], message, reason } = answer;
  if (isStoragePersistenceRefusal(answer)) return translate('storage.blocked.persistence');
  if (error === INSPECTION_MODE_REFUSAL_CODE) return translate('build.gold.settings.error.inspection');
  if (error === 'build-gold-settings-write-failed') return translate('build.gold.settings.error.writeFailed');
  if (error === 'build-gold-settings-invalid') {
    // An empty error list joins to an empty string, so the sentence names N.A. in place of the
    // fields.
    const fields = describeBuildGoldFieldErrors(errors) || NOT_AVAILABLE;
    return translate('build.gold.settings.error.saveInvalid', { fields });
  }
  return translate('build.gold.settings.error.saveFailed', { reason: message || error || reason || 'unknown-error' });
}
