import { createLogger } from '../../logging/logger.ts';
import { fieldsOf, isRecord } from '../../utils/readers.ts';
import type { SettingsAnswer, SettingsRefusal } from './settingsAnswer.ts';
import type { SettingsCommandGuard } from './settingsGuard.ts';
import type { SharedSettings } from './sharedSettings.ts';

/** What the settings page of a module asks for. */
export type SettingsCommands<S, Details extends object> = {
  get(): { success: true; settings: S } & Details;
  update(patch: unknown, options?: unknown): Promise<SettingsAnswer<{ settings: S }>>;
  reset(): Promise<SettingsAnswer<{ settings: S }>>;
};

/** A module's settings; every module with a settings page has one of these. */
export type SettingsSection<S, C, Details extends object> = {
  settings: SettingsStore<S, C>;
  config: C;
  label: string;
  emoji: string;
  /** Its name among the workspace's settings. */
  sharedKey: string;
  /** Whether the patch changes anything that is shared at all. */
  isShared?: (patch: Record<string, unknown>) => boolean;
  /** Whether a change is judged before anything else and saved as the whole record that comes of it. */
  savesWhole?: boolean;
  /** What the page shows beside the settings. */
  getDetails: () => Details;
  describeUpdate?: (settings: S) => string;
  describeReset?: string;
};

export type SettingsStore<S, C> = {
  readonly defaults: Readonly<S>;
  effective(): S;
  /** The settings in force with the patch laid over them. */
  validatePatch(patch: unknown): { valid: true; value: S } | ({ valid: false } & Omit<SettingsRefusal, 'success'>);
  update(patch: unknown, config: C): SettingsAnswer<{ settings: S }>;
  reset(config: C): SettingsAnswer<{ settings: S }>;
};

export type SettingsCommandsDeps = { guard: Pick<SettingsCommandGuard, 'refuseChange'>; shared: SharedSettings };

/** Where the settings are shared, the workspace takes a change first; elsewhere it is saved at once. */
export function createSettingsCommands<S, C, Details extends object>(
  section: SettingsSection<S, C, Details>,
  { guard, shared }: SettingsCommandsDeps,
): SettingsCommands<S, Details> {
  const { settings, config, sharedKey, isShared = () => true, savesWhole = false } = section;
  const { describeUpdate = () => 'Updated.', describeReset = 'Reset to defaults.' } = section;
  const log = createLogger(section.label, section.emoji);

  return {
    get: () => ({ success: true, settings: settings.effective(), ...section.getDetails() }),
    async update(patch, options) {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      const isPublished = shared.isSharedModeActive() && isShared(fieldsOf(patch));
      if (!isPublished && !savesWhole) return save(patch);

      const verdict = settings.validatePatch(patch);
      if (!verdict.valid) return refusalOf(verdict);
      const saved = savesWhole ? verdict.value : patch;
      if (!isPublished) return save(saved);
      const reapply = isRecord(options) && options.reapply === true;
      return shared.publishSection({
        sectionKey: sharedKey,
        nextValue: verdict.value,
        reapply,
        commitLocal: () => save(saved),
      });
    },
    async reset() {
      const refusal = guard.refuseChange();
      if (refusal) return refusal;
      if (!shared.isSharedModeActive()) return reset();
      return shared.publishSection({ sectionKey: sharedKey, nextValue: settings.defaults, commitLocal: reset });
    },
  };

  function save(patch: unknown): SettingsAnswer<{ settings: S }> {
    const answer = settings.update(patch, config);
    if (answer.success) log.info(describeUpdate(answer.settings));
    else log.warn(`Update failed: ${answer.message ?? answer.error}`, section.emoji);
    return answer;
  }

  function reset(): SettingsAnswer<{ settings: S }> {
    const answer = settings.reset(config);
    if (answer.success) log.info(describeReset);
    else log.warn(`Reset failed: ${answer.message ?? answer.error}`, section.emoji);
    return answer;
  }
}

export function refusalOf({
  error,
  message,
  errors,
}: { valid: false } & Omit<SettingsRefusal, 'success'>): SettingsRefusal {
  return { success: false, error, message, ...(errors && { errors }) };
}
