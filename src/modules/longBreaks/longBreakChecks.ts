import {
  LONG_BREAK_MODULES,
  type LongBreakModule,
  type LongBreakModuleSettings,
  type LongBreakSettings,
  type LongBreakWindow,
} from '../../config/longBreak.ts';
import { asInteger, isRecord, type JsonRecord, type Reader, recordOf, within } from '../../utils/readers.ts';
import {
  createRecordCheck,
  type FieldError,
  type RecordCheck,
  type RecordVerdict,
  recordVerdict,
} from '../storage/recordCheck.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS as DEFAULTS } from './longBreakDefaults.ts';

/** `module` is the one whose settings hold the field; null for the shared window. */
export type LongBreakFieldError = FieldError & { module: LongBreakModule | null };
export type LongBreakVerdict = RecordVerdict<LongBreakSettings, LongBreakFieldError>;

const WINDOW_FIELDS = ['intervalMinHours', 'intervalMaxHours', 'durationMinMinutes', 'durationMaxMinutes'] as const;
const MODES = ['follow', 'own', 'never'] as const;
const HOURS = [1, 12] as const;
const MINUTES = [5, 120] as const;

const asModule = exactly(['mode', 'earlyReturnMinutes', ...WINDOW_FIELDS]);
const asModules = recordOf<Record<LongBreakModule, JsonRecord>>({
  farm: asModule,
  build: asModule,
  military: asModule,
  hero: asModule,
  market: asModule,
});
const asSettings = exactly(['enabled', ...WINDOW_FIELDS, 'modules']);
const asModuleTable = exactly(LONG_BREAK_MODULES);

export function validateLongBreakSettings(raw: unknown): LongBreakVerdict {
  const check = createRecordCheck();
  const settings = asSettings(withMarket(raw));
  const modules = asModules(asModuleTable(settings?.modules));
  if (!settings || !modules) {
    check.refuse(
      'structure',
      'invalid-long-break-structure',
      'The long break settings must hold exactly their fields.',
    );
    return verdictOf(check, DEFAULTS);
  }

  const enabled = check.boolean('enabled', settings.enabled, DEFAULTS.enabled);
  const window = readWindow(check, '', settings);
  const readModule = (module: LongBreakModule) => readModuleSettings(check, module, modules[module], window);
  return verdictOf(check, {
    enabled,
    ...window,
    modules: {
      farm: readModule('farm'),
      build: readModule('build'),
      military: readModule('military'),
      hero: readModule('hero'),
      market: readModule('market'),
    },
  });
}

/** Lays a change over the settings, modules field by field, and judges the whole. */
export function validateLongBreakSettingsPatch(patch: unknown, base: LongBreakSettings): LongBreakVerdict {
  if (!isRecord(patch)) return validateLongBreakSettings(patch);
  if (!isRecord(patch.modules)) return validateLongBreakSettings({ ...base, ...patch });
  const modules: JsonRecord = { ...base.modules };
  for (const [module, change] of Object.entries(patch.modules)) {
    modules[module] = isRecord(change) ? Object.assign({}, modules[module], change) : change;
  }
  return validateLongBreakSettings({ ...base, ...patch, modules });
}

function readWindow(check: RecordCheck, path: string, raw: JsonRecord): LongBreakWindow {
  const read = (field: keyof LongBreakWindow, bounds: readonly [number, number]) =>
    check.wholeNumber(path + field, raw[field], bounds, DEFAULTS[field]);
  const window = {
    intervalMinHours: read('intervalMinHours', HOURS),
    intervalMaxHours: read('intervalMaxHours', HOURS),
    durationMinMinutes: read('durationMinMinutes', MINUTES),
    durationMaxMinutes: read('durationMaxMinutes', MINUTES),
  };
  const order = (low: keyof LongBreakWindow, high: keyof LongBreakWindow, error: string) =>
    check.order([path + low, path + high], window[low], window[high], error);
  order('intervalMinHours', 'intervalMaxHours', 'invalid-interval-range');
  order('durationMinMinutes', 'durationMaxMinutes', 'invalid-duration-range');
  return window;
}

function readModuleSettings(
  check: RecordCheck,
  module: LongBreakModule,
  raw: JsonRecord,
  shared: LongBreakWindow,
): LongBreakModuleSettings {
  const path = `modules.${module}.`;
  const mode = check.choice(`${path}mode`, raw.mode, MODES, 'follow');
  // A window that is not in use is not judged; what it lacks reads as the default.
  const window = readWindow(mode === 'own' ? check : createRecordCheck(), path, raw);

  const longest = mode === 'follow' ? shared.durationMaxMinutes - 1 : Number.MAX_SAFE_INTEGER;
  const earlyReturnMinutes = within(0, longest, asInteger)(raw.earlyReturnMinutes);
  if (earlyReturnMinutes === null) {
    const message = 'earlyReturnMinutes must be a whole number from 0, below the longest shared break.';
    check.refuse(`${path}earlyReturnMinutes`, 'invalid-earlyReturnMinutes', message);
  }
  return { mode, earlyReturnMinutes: earlyReturnMinutes ?? 0, ...window };
}

/** Settings from before the market took breaks lack its entry. */
function withMarket(raw: unknown): unknown {
  if (!isRecord(raw) || !isRecord(raw.modules)) return raw;
  return { ...raw, modules: { market: DEFAULTS.modules.market, ...raw.modules } };
}

function verdictOf(check: RecordCheck, settings: LongBreakSettings): LongBreakVerdict {
  const moduleOf = ({ field }: FieldError) => LONG_BREAK_MODULES.find((m) => field.startsWith(`modules.${m}.`)) ?? null;
  return recordVerdict(
    check.errors.map((error) => ({ ...error, module: moduleOf(error) })),
    settings,
  );
}

function exactly(fields: readonly string[]): Reader<JsonRecord> {
  return (raw) => {
    if (!isRecord(raw) || Object.keys(raw).length !== fields.length) return null;
    return fields.every((field) => Object.hasOwn(raw, field)) ? raw : null;
  };
}
