/*
 * Applies patches from the owner to the village records in config and in the store. Preview and
 * update share one path: find the village, lay the patch over its current settings, and go on only
 * if the result is valid. An update then saves first, replaces the record in config, clears
 * training states that no longer fit and tells the listener last. The two records may differ on
 * purpose, because a hidden village is off in the run while the store can keep it switched on.
 */
import type { Config } from '../../config/config.ts';
import type { VillageRecord } from '../../config/village.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { isRecord } from '../../utils/readers.ts';
import { clearObsoleteTraining, type TrainingBuildingStates } from './obsoleteTraining.ts';
import { isHidden } from './villageListMerge.ts';
import { normalizeMilitaryConfig } from './villageMilitary.ts';
import { validatePatch } from './villageSettingsPatch.ts';
import {
  settingsOf,
  toUiVillage,
  toVillageFields,
  type VillageFields,
  type VillageSettingsView,
} from './villageSettingsView.ts';
import { toStoredVillage, type VillageStore } from './villageStore.ts';

type VillageSettingsResult =
  { success: true; village: VillageSettingsView } | { success: false; error: string; message: string };

/**
 * concernsTraining is true when the patch names military or enabled, even if the value stays the
 * same.
 */
export type VillageSettingsChange = { villageId: string; concernsTraining: boolean };

/** What the owner sets for each village. */
export type VillageSettingsOperations = {
  /** Of every village, those that the sidebar no longer lists included. */
  getVillageSettingsSnapshot(): VillageSettingsView[];
  /** The same of the villages that are stored. */
  getStoredVillageSettings(): VillageSettingsView[];
  /** Whether the village's military settings still have their older form, which any update replaces. */
  isLegacyMilitaryRecord(villageId: string): boolean;
  /** The village as the patch would make it; saves nothing. */
  previewVillageSettingsUpdate(villageId: string, patch: unknown): VillageSettingsResult;
  updateVillageSettings(villageId: string, patch: unknown): VillageSettingsResult;
  /** Takes over what another program has set since. */
  followStored(): void;
};

export type VillageSettingsDeps = {
  config: Pick<Config, 'villages'>;
  store: Pick<VillageStore, 'loadPersistedVillages' | 'savePersistedVillages'>;
  getTrainingBuildingStates: () => TrainingBuildingStates;
  onSettingsChanged: (change: VillageSettingsChange) => void;
};

export function createVillageSettings({
  config,
  store,
  getTrainingBuildingStates,
  onSettingsChanged,
}: VillageSettingsDeps): VillageSettingsOperations {
  // Returns the very object held in config, not a copy; the indexOf in the update relies on that.
  const find = (villageId: string) => config.villages.find(({ id }) => id === villageId);

  return {
    getVillageSettingsSnapshot: () => config.villages.map(toUiVillage),
    getStoredVillageSettings: () => store.loadPersistedVillages().map(toUiVillage),
    isLegacyMilitaryRecord(villageId) {
      const village = find(villageId);
      return village !== undefined && normalizeMilitaryConfig(village).isLegacy;
    },
    previewVillageSettingsUpdate: (villageId, patch) =>
      withPatch(villageId, patch, (village, fields) => ({
        success: true,
        village: toUiVillage({ ...village, ...fields }),
      })),
    updateVillageSettings: (villageId, patch) =>
      withPatch(villageId, patch, (village, fields) => {
        // The fields passed along hold every setting, so only the patch itself can tell which ones
        // the owner named.
        const isGiven = (field: string) => isRecord(patch) && Object.hasOwn(patch, field);
        let stored: VillageRecord;
        try {
          // Must succeed before config is touched: after an error the run keeps its old settings.
          stored = save(village, fields, isGiven('enabled'));
        } catch (error) {
          return { success: false, error: 'persistence-failed', message: safeErrorMessage(error) ?? 'not saved' };
        }
        // save may have kept another value of enabled for the store; the run follows the checked
        // settings instead, and withStored still turns a hidden village off.
        const updated = withStored(village, { ...stored, enabled: fields.enabled });
        config.villages[config.villages.indexOf(village)] = updated;
        // Needs the village as it was and as it is, which works because updated is a new object
        // and the old one was not altered.
        clearObsoleteTraining(getTrainingBuildingStates(), village, updated);
        onSettingsChanged({ villageId, concernsTraining: isGiven('military') || isGiven('enabled') });
        return { success: true, village: toUiVillage(updated) };
      }),
    // A village that is not stored stays as it is, and one that is only stored is not added.
    // Nothing is saved and the listener is not told.
    followStored() {
      const stored = new Map(store.loadPersistedVillages().map((village) => [village.id, village]));
      config.villages = config.villages.map((village) => withStored(village, stored.get(village.id) ?? village));
    },
  };

  // Runs apply only for a known village and a valid patch; otherwise the refusal is returned and
  // nothing has changed.
  function withPatch(
    villageId: string,
    patch: unknown,
    apply: (village: VillageRecord, fields: VillageFields) => VillageSettingsResult,
  ): VillageSettingsResult {
    const village = find(villageId);
    if (!village) {
      return { success: false, error: 'unknown-village', message: `Unknown village id: ${villageId}` };
    }
    const verdict = validatePatch(patch, settingsOf(village));
    if (verdict.valid) return apply(village, toVillageFields(verdict.value));
    return { success: false, error: verdict.error, message: verdict.message };
  }

  function save(village: VillageRecord, fields: VillageFields, isEnabledGiven: boolean): VillageRecord {
    const villages = store.loadPersistedVillages();
    const index = villages.findIndex(({ id }) => id === village.id);
    // When the village is not stored, index is -1 and the lookup gives undefined, so the record is
    // made from the one in config. Otherwise the stored record is the base, which keeps the fields
    // that are no settings.
    const base = villages[index] ?? toStoredVillage(village);
    // A hidden village is off in this run only: unless the owner says so, it must not come back switched off.
    const enabled = isEnabledGiven ? fields.enabled : base.enabled;
    const stored = { ...base, ...fields, name: village.name, enabled };
    // The case of -1 needs its own branch, because with counts negative indexes from the end and
    // would replace the last village.
    store.savePersistedVillages(index < 0 ? [...villages, stored] : villages.with(index, stored));
    return stored;
  }
}

function withStored(village: VillageRecord, stored: VillageRecord): VillageRecord {
  // These two marks belong to the run. They are written last below, so that the stored record
  // can't replace them.
  const { isCapital, availableInSidebar } = village;
  // Nobody plays a village that is out of sight, whatever is stored for its return.
  return { ...village, ...stored, enabled: stored.enabled && !isHidden(village), isCapital, availableInSidebar };
}
