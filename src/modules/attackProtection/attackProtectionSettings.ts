/*
 * Keeps the owner's attack protection settings in a JSON file and copies the effective values into
 * the running configuration. The generic settings store loads, checks and saves; this code gives
 * it the defaults, the rule that a minimum stays below its maximum, and the projection that writes
 * values into a configuration and then tells the listeners. The dodge's switch lies in the same
 * file but is not one of the checked fields, so it has its own getter and setter and reaches the
 * configuration through hydration. The first projection onto a configuration remembers its chat
 * IDs as the fallback, so nothing may replace them before that.
 */
import type { Config } from '../../config/config.ts';
import { attackDetectionDefaults, autoDodgeDefaults } from '../../config/protection.ts';
import { createListeners } from '../../utils/listeners.ts';
import { asWholeNumber, isRecord, type JsonRecord, within } from '../../utils/readers.ts';
import { defineSettings, type Refusal, refuse, type Settings, type Verdict } from '../storage/settings.ts';
import {
  ATTACK_PROTECTION_FIELDS,
  type AttackProtectionSettings,
  MAX_SEND_BEFORE_ATTACK_SECONDS,
  MIN_SEND_BEFORE_ATTACK_SECONDS,
} from './protectionFields.ts';

export type ProtectionConfig = Pick<Config, 'attackDetection' | 'autoDodge' | 'telegram'>;

/** The owner's choices for detection, dodge and alerts, and beside them in the same file the dodge's switch. */
export type AttackProtectionSettingsStore = Settings<AttackProtectionSettings, ProtectionConfig> & {
  /** For settings that come from another installation, which may allow a shorter lead than this one. */
  validateIncomingAttackProtectionSettingsPatch(patch: unknown): Verdict<AttackProtectionSettings>;
  /** Told whenever settings have reached the configuration: saved, reset, imported or shared. */
  onApplied(listener: () => void): void;
  /** For the start: the settings and the dodge's switch. */
  hydrateAttackProtectionConfig(config: ProtectionConfig): void;
  /** Off until the owner has switched it on. */
  getAutoDodgeEnabledPreference(): boolean;
  setAutoDodgeEnabledPreference(isOn: boolean): void;
  /**
   * Changes nothing, and keeps a file that cannot be read apart from a village that merely has no
   * target.
   */
  inspectAttackProtectionVillage(villageId: string): VillageInspection;
  /**
   * With ok true, removed tells whether there was a target to delete. With ok false the file could
   * not be read or written, and the configuration has not been touched.
   */
  forgetAttackProtectionVillage(
    villageId: string,
    config: ProtectionConfig,
  ): { ok: boolean; reason: string | null; removed: boolean };
};

/**
 * stored is the content of the whole file, not just the village's target, so that a caller can
 * write it back with one part changed. It is null when the file or its targets are missing.
 */
type VillageInspection = { ok: true; present: boolean; stored: JsonRecord | null } | { ok: false; reason: string };

/**
 * Object.freeze reaches only the top level: the empty targets object and chat list inside can
 * still be changed, which is why project hands out copies of them.
 */
const ATTACK_PROTECTION_SETTINGS_DEFAULTS: Readonly<AttackProtectionSettings> = Object.freeze({
  attackDetectionEnabled: attackDetectionDefaults().enabled,
  baseScanIntervalMinSeconds: attackDetectionDefaults().baseScanIntervalMinSeconds,
  baseScanIntervalMaxSeconds: attackDetectionDefaults().baseScanIntervalMaxSeconds,
  autoDodgeMode: autoDodgeDefaults().mode,
  sendBeforeAttackSecondsMin: autoDodgeDefaults().sendBeforeAttackSecondsRange.min,
  sendBeforeAttackSecondsMax: autoDodgeDefaults().sendBeforeAttackSecondsRange.max,
  targetsByVillageId: {},
  telegramEnabled: true,
  telegramChatIds: [],
  voiceAttackAlertEnabled: false,
});

/**
 * The minimum comes first, here and in RANGES, because the code that compares them takes the two
 * fields by position.
 */
const SEND_BEFORE_FIELDS = ['sendBeforeAttackSecondsMin', 'sendBeforeAttackSecondsMax'] as const;
const RANGES = [
  { error: 'invalid-base-scan-interval-range', fields: ['baseScanIntervalMinSeconds', 'baseScanIntervalMaxSeconds'] },
  { error: 'invalid-send-before-attack-range', fields: SEND_BEFORE_FIELDS },
] as const;
const UNREADABLE = { ok: false, reason: 'attack-protection-settings-unreadable' } as const;

/**
 * Matches 1 to 14. Zero and negative numbers are not short leads, so they are left as they are for
 * the field check to reject.
 */
const asShortLead = within(1, MIN_SEND_BEFORE_ATTACK_SECONDS - 1, asWholeNumber);
/**
 * Also accepts leads below this installation's minimum, to tell whether a range made sense where
 * it came from.
 */
const asAnyLead = within(1, MAX_SEND_BEFORE_ATTACK_SECONDS, asWholeNumber);

export function createAttackProtectionSettings(folder: () => string): AttackProtectionSettingsStore {
  // Keyed by the configuration object, so each configuration keeps its own fallback, and the entry
  // does not keep a discarded configuration in memory.
  const environmentChatIds = new WeakMap<ProtectionConfig, string[]>();
  const applied = createListeners<[]>();
  const settings = defineSettings({
    folder,
    fileName: 'attackProtection.json',
    label: 'ATTACK PROTECTION SETTINGS',
    content: 'Attack Protection settings',
    subject: 'Attack Protection',
    defaults: ATTACK_PROTECTION_SETTINGS_DEFAULTS,
    fields: ATTACK_PROTECTION_FIELDS,
    upgradeStored: withShortLeadsRaised,
    conflict: findInvertedRange,
    // Names both ends of an inverted range. Stored 600 and 300 therefore both give way to 180 and
    // 420, instead of a default being paired with a leftover.
    resetTogether: (values) => invertedRanges(values).flatMap(({ fields }) => fields),
    keptOnReset: ['autoDodgeEnabled'],
    project,
  });
  const { store } = settings;
  // Only a stored true counts, so a missing entry or the text "true" reads as off.
  const getAutoDodgeEnabledPreference = () => store.load().autoDodgeEnabled === true;

  return {
    ...settings,
    onApplied: applied.add,
    getAutoDodgeEnabledPreference,
    inspectAttackProtectionVillage,
    // Spreads what is stored first, so the settings beside the switch survive. Only the file
    // changes: autoDodge.enabled in a running configuration keeps its value until it is hydrated.
    setAutoDodgeEnabledPreference(autoDodgeEnabled) {
      store.save({ ...store.load(), autoDodgeEnabled });
    },
    hydrateAttackProtectionConfig(config) {
      settings.applyTo(config);
      // project does not touch the switch, so it has to be set in a step of its own.
      config.autoDodge.enabled = getAutoDodgeEnabledPreference();
    },
    validateIncomingAttackProtectionSettingsPatch(patch) {
      if (!isRecord(patch)) return settings.validatePatch(patch);
      const raised = withShortLeadsRaised(patch);
      const current = settings.effective();
      // Fields that the patch lacks are filled in from the current settings, so a patch with one
      // end is judged as the pair it would make. For 5 and 10 the range holds before the raise and
      // fails after it, at 15 and 15, and both ends take the defaults. A range that was wrong
      // before the raise is not repaired, and validatePatch refuses it.
      const isInvertedByRaise = isLeadRange({ ...current, ...patch }) && !isLeadRange({ ...current, ...raised });
      if (isInvertedByRaise) for (const field of SEND_BEFORE_FIELDS) raised[field] = settings.defaults[field];
      return settings.validatePatch(raised);
    },
    forgetAttackProtectionVillage(villageId, config) {
      const found = inspectAttackProtectionVillage(villageId);
      if (!found.ok) return { ...found, removed: false };
      if (!found.present || !isRecord(found.stored?.targetsByVillageId))
        return { ok: true, reason: null, removed: false };
      // Copies all targets but this one. Together with the spread of the stored content below,
      // this keeps entries of the file that this code does not know.
      const { [villageId]: _forgotten, ...targetsByVillageId } = found.stored.targetsByVillageId;
      try {
        store.save({ ...found.stored, targetsByVillageId });
      } catch {
        return { ok: false, reason: 'attack-protection-settings-write-failed', removed: false };
      }
      // Comes after the save, so a failed write leaves the configuration as it was, in step with
      // the file.
      settings.applyTo(config);
      return { ok: true, reason: null, removed: true };
    },
  };

  // A missing file or missing targets simply mean that the village has none. Content of the wrong
  // shape counts as unreadable, which keeps forgetAttackProtectionVillage from writing over it.
  // Object.hasOwn keeps inherited names such as "toString" from passing as villages.
  function inspectAttackProtectionVillage(villageId: string): VillageInspection {
    const file = store.inspect();
    if (file.state === 'missing') return { ok: true, present: false, stored: null };
    if (file.state === 'unreadable' || !isRecord(file.value)) return UNREADABLE;
    const targets = file.value.targetsByVillageId;
    if (targets === undefined) return { ok: true, present: false, stored: null };
    return isRecord(targets)
      ? { ok: true, present: Object.hasOwn(targets, villageId), stored: file.value }
      : UNREADABLE;
  }

  function project(config: ProtectionConfig, values: AttackProtectionSettings): void {
    const { attackDetection, autoDodge, telegram } = config;
    // From the second projection on, telegram.chatIds may hold the owner's chats, so the
    // environment's are taken once and kept. With 7 in the environment and -100 chosen, a reset
    // can still bring 7 back.
    const defaultChatIds = environmentChatIds.get(config) ?? [...telegram.chatIds];
    environmentChatIds.set(config, defaultChatIds);

    attackDetection.enabled = values.attackDetectionEnabled;
    attackDetection.baseScanIntervalMinSeconds = values.baseScanIntervalMinSeconds;
    attackDetection.baseScanIntervalMaxSeconds = values.baseScanIntervalMaxSeconds;
    autoDodge.mode = values.autoDodgeMode;
    autoDodge.sendBeforeAttackSecondsRange = {
      min: values.sendBeforeAttackSecondsMin,
      max: values.sendBeforeAttackSecondsMax,
    };
    // A deep copy, so that changing the configuration later cannot reach into the settings or the
    // shared defaults.
    autoDodge.targetsByVillageId = structuredClone(values.targetsByVillageId);
    telegram.enabled = values.telegramEnabled;
    telegram.chatIds = [...(values.telegramChatIds.length > 0 ? values.telegramChatIds : defaultChatIds)];
    // Comes last, so that listeners find all the values above in place.
    applied.notify();
  }
}

function invertedRanges(values: AttackProtectionSettings) {
  // Equal ends count as inverted too: 60 and 60 leave no room between them.
  return RANGES.filter(({ fields: [min, max] }) => values[min] >= values[max]);
}

function findInvertedRange(values: AttackProtectionSettings): Refusal | null {
  // Reports one range at a time; if both are inverted, the scan interval is named first, as in
  // RANGES.
  const [range] = invertedRanges(values);
  return range ? refuse(range.error, `${range.fields.join(' must be strictly less than ')}.`) : null;
}

/**
 * Returns a copy in which only the short leads are replaced: 10 and 240 become 15 and 240.
 * Anything else, even a wrong value, passes through for the field checks to judge.
 */
function withShortLeadsRaised(values: JsonRecord): JsonRecord {
  const short = SEND_BEFORE_FIELDS.filter((field) => asShortLead(values[field]) !== null);
  return { ...values, ...Object.fromEntries(short.map((field) => [field, MIN_SEND_BEFORE_ATTACK_SECONDS])) };
}

function isLeadRange(values: JsonRecord): boolean {
  const [min = null, max = null] = SEND_BEFORE_FIELDS.map((field) => asAnyLead(values[field]));
  return min !== null && max !== null && min < max;
}
