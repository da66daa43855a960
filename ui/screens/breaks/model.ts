import type { LongBreakModule } from '../../../src/config/longBreak.ts';
import type { SettingsRefusal } from '../../../src/control/settings/settingsAnswer.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { fieldsOf, filledText } from '../../parts/fields.ts';
import { type ErrorTexts, settingsErrorKey } from '../../parts/settingsForm.ts';
import { INSPECTION_MODE_REFUSAL_CODE } from '../../shell/refusals.ts';

export const LONG_BREAK_VIEW_MODULES = [
  'farm',
  'build',
  'military',
  'hero',
  'market',
] as const satisfies readonly LongBreakModule[];

export const LONG_BREAK_ERROR_TEXTS: ErrorTexts = {
  errors: {
    [INSPECTION_MODE_REFUSAL_CODE]: 'breaks.errors.inspection',
    'invalid-enabled': 'breaks.errors.structure',
    'invalid-long-break-structure': 'breaks.errors.structure',
    'invalid-intervalMinHours': 'breaks.errors.intervalBounds',
    'invalid-intervalMaxHours': 'breaks.errors.intervalBounds',
    'invalid-interval-range': 'breaks.errors.intervalOrder',
    'invalid-durationMinMinutes': 'breaks.errors.durationBounds',
    'invalid-durationMaxMinutes': 'breaks.errors.durationBounds',
    'invalid-duration-range': 'breaks.errors.durationOrder',
    'invalid-mode': 'breaks.errors.mode',
    'invalid-earlyReturnMinutes': 'breaks.errors.earlyReturn',
  },
  otherError: 'breaks.errors.generic',
};

export type FieldError = {
  /** As the back end names it: "intervalMaxHours", "modules.farm.mode". */
  field: string;
  scope: TextKey;
  key: TextKey;
};

/** A module comes back early only from the shared window; a schedule of its own takes that window's place. */
export function describeLongBreakModuleRow(
  mode: string,
  longestSharedBreak: number | null,
): { showOwnWindow: boolean; showEarlyReturn: boolean; earlyReturnMax: number | null } {
  const isKnown = longestSharedBreak !== null && Number.isInteger(longestSharedBreak) && longestSharedBreak > 0;
  return {
    showOwnWindow: mode === 'own',
    showEarlyReturn: mode !== 'own' && mode !== 'never',
    earlyReturnMax: isKnown ? longestSharedBreak - 1 : null,
  };
}

/** Everything that a refused save names, in its order. */
export function describeLongBreakFieldErrors({ errors = [] }: Pick<SettingsRefusal, 'errors'>): FieldError[] {
  return errors.map(fieldsOf).map(({ field, module, error }) => {
    const name = LONG_BREAK_VIEW_MODULES.find((one) => one === module);
    return {
      field: filledText(field) ?? '',
      scope: name ? `breaks.module.${name}` : 'breaks.shared.title',
      key: settingsErrorKey(filledText(error), LONG_BREAK_ERROR_TEXTS),
    };
  });
}
