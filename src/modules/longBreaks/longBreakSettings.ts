import type { Config } from '../../config/config.ts';
import type { LongBreakSettings } from '../../config/longBreak.ts';
import type { LongBreaks } from '../../core/longBreaks.ts';
import { defineRecordSettings, type RecordSettings } from '../storage/recordSettings.ts';
import {
  type LongBreakFieldError,
  validateLongBreakSettings,
  validateLongBreakSettingsPatch,
} from './longBreakChecks.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS } from './longBreakDefaults.ts';

export type LongBreakSettingsDeps = {
  folder: () => string;
  longBreaks: Pick<LongBreaks, 'dropSharedWindow'>;
};

export type LongBreakSettingsStore = RecordSettings<
  LongBreakSettings,
  Pick<Config, 'humanBehavior'>,
  LongBreakFieldError
>;

export function createLongBreakSettings({ folder, longBreaks }: LongBreakSettingsDeps): LongBreakSettingsStore {
  return defineRecordSettings({
    folder,
    fileName: 'longBreak.json',
    label: 'LONG BREAK SETTINGS',
    defaults: LONG_BREAK_SETTINGS_DEFAULTS,
    validate: validateLongBreakSettings,
    validatePatch: validateLongBreakSettingsPatch,
    incomingNoticeKind: 'shared-long-break-invalid-defaults-used',
    project(config, settings) {
      config.humanBehavior.longBreak = settings;
      if (!settings.enabled) longBreaks.dropSharedWindow();
    },
  });
}
