/*
 * Keeps the MARKET settings in market.json and adds two village operations to the general record
 * store. The store gets its rules from the validators and puts accepted settings into
 * config.market. Forgetting a village first inspects the file, then writes the settings back
 * without that village, so a file that cannot be read or does not validate is left alone.
 */
import type { Config } from '../../../config/config.ts';
import { isRecord } from '../../../utils/readers.ts';
import { defineRecordSettings, type RecordSettings } from '../../storage/recordSettings.ts';
import { validateMarketSettings, validateMarketSettingsPatch } from './marketChecks.ts';
import {
  MARKET_INCOMING_NOTICE,
  MARKET_SETTINGS_DEFAULTS,
  MARKET_SETTINGS_ERROR,
  type MarketSettings,
} from './marketFields.ts';

export type MarketConfig = Pick<Config, 'market'>;

export type MarketSettingsStore = RecordSettings<MarketSettings, MarketConfig> & {
  inspectMarketVillage(villageId: string): VillageInspection;
  forgetMarketVillage(
    villageId: string,
    config: MarketConfig,
  ): { ok: boolean; reason: string | null; removed: boolean };
};

/**
 * With ok true, a null value means there is no file yet.
 */
type VillageInspection = { ok: true; present: boolean; value: MarketSettings | null } | { ok: false; reason: string };

export function createMarketSettings(folder: () => string): MarketSettingsStore {
  const settings = defineRecordSettings<MarketSettings, MarketConfig>({
    folder,
    fileName: 'market.json',
    label: 'MARKET SETTINGS',
    defaults: MARKET_SETTINGS_DEFAULTS,
    defaultsInWords: 'the defaults (MARKET off)',
    validate: validateMarketSettings,
    validatePatch: validateMarketSettingsPatch,
    incomingNoticeKind: MARKET_INCOMING_NOTICE.INVALID_USED_DEFAULTS,
    notSaved: { error: MARKET_SETTINGS_ERROR.WRITE_FAILED, message: 'The MARKET settings could not be saved.' },
    // The whole object is replaced, so code that kept the earlier config.market goes on seeing the
    // old settings.
    project(config, market) {
      config.market = market;
    },
  });

  return {
    ...settings,
    inspectMarketVillage,
    forgetMarketVillage(villageId, config) {
      const stored = inspectMarketVillage(villageId);
      if (!stored.ok) return { ...stored, removed: false };
      // Nothing to remove is a success with removed false, and the file is not written.
      if (!stored.present || !stored.value) return { ok: true, reason: null, removed: false };
      // Taking the rest makes a new map and leaves the inspected one unchanged.
      const { [villageId]: _forgotten, ...villages } = stored.value.villages;
      const saved = settings.write({ ...stored.value, villages }, config);
      return { ok: saved.success, reason: saved.success ? null : saved.error, removed: saved.success };
    },
  };

  function inspectMarketVillage(villageId: string): VillageInspection {
    const stored = settings.store.inspect();
    if (stored.state === 'missing') return { ok: true, present: false, value: null };
    if (stored.state === 'unreadable' || !isRecord(stored.value)) {
      return { ok: false, reason: 'market-settings-unreadable' };
    }
    const verdict = validateMarketSettings(stored.value);
    if (!verdict.valid) return { ok: false, reason: 'market-settings-invalid' };
    const { villages } = stored.value;
    // Presence is taken from the raw file, because validation drops entries that say nothing. An
    // entry such as { 3: {} } therefore still counts as present and can be forgotten.
    return { ok: true, present: isRecord(villages) && Object.hasOwn(villages, villageId), value: verdict.value };
  }
}
