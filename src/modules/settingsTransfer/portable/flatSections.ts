/*
 * Declares the field tables of four flat settings modules and binds them to their stores as
 * portable sections. A table decides what a file may carry, what is optional, what is reported as
 * live impact and what belongs to one world. The factories add what the table can't express:
 * validation, completion of a saved record and the step that brings the config up to date. The
 * protection section also judges whether a file comes from another account.
 */
import type { VillageRecord } from '../../../config/village.ts';
import { fieldsOf, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { ALLOWED_LANGUAGES, type AppSettings, type createAppSettings } from '../../appSettings/appSettings.ts';
import type {
  AttackProtectionSettingsStore,
  ProtectionConfig,
} from '../../attackProtection/attackProtectionSettings.ts';
import type { AttackProtectionSettings } from '../../attackProtection/protectionFields.ts';
import type { FarmConfig, FarmSettings, FarmSettingsStore } from '../../farm/farmSettings.ts';
import type { NpcConfig, NpcSettingsStore } from '../../npcExchange/settings/npcSettings.ts';
import type { NpcSettings } from '../../npcExchange/settings/npcSettingsFields.ts';
import { refuse, type Verdict } from '../../storage/settings.ts';
import { FIELD_SHAPE } from './fieldShapes.ts';
import { createFlatSettingsSection, type FlatSectionFormat } from './flatSection.ts';
import type { PortableSection } from './portableSection.ts';

type AppSettingsStore = Pick<ReturnType<typeof createAppSettings>, 'effective' | 'store'>;

const { STRING, BOOLEAN, NUMBER, NUMBER_OR_NULL, STRING_LIST, RESOURCE_AMOUNTS, VILLAGE_COORDINATES } = FIELD_SHAPE;

// The switches that lie in the same files are in no table: no import turns automation on.
const GENERAL: FlatSectionFormat<AppSettings> = {
  key: 'general',
  fields: { language: STRING, combineVillageVisits: 'stays' },
};

/**
 * `sendAllStartMode` is optional, so a file without it is accepted and the current mode stays. The
 * farm list names are bound to a world, so they are skipped when the file doesn't fit the current
 * one.
 */
const FARM: FlatSectionFormat<FarmSettings> = {
  key: 'farm',
  fields: {
    farmingStrategy: STRING,
    sendAllEnabled: BOOLEAN,
    sendAllStartMode: STRING,
    intervalMinMinutes: NUMBER,
    intervalMaxMinutes: NUMBER,
    recentlySentCooldownMinutes: NUMBER,
    farmListCount: NUMBER,
    yellowSwordFarmListNames: STRING_LIST,
  },
  optionalFields: ['sendAllStartMode'],
  liveImpactFields: ['sendAllEnabled', 'sendAllStartMode'],
  worldBoundFields: ['yellowSwordFarmListNames'],
};

/**
 * The gold limit may be null as well as a number, and a change to it is shown to the owner before
 * the import. The two resource records must name all four resources.
 */
const NPC_EXCHANGE: FlatSectionFormat<NpcSettings> = {
  key: 'npcExchange',
  fields: {
    dailyMaxSpendGold: NUMBER_OR_NULL,
    checkIntervalMinMinutes: NUMBER,
    checkIntervalMaxMinutes: NUMBER,
    minimumCropToExchange: NUMBER,
    cropFillPercentToExchange: NUMBER,
    distributionMode: STRING,
    ratioWeights: RESOURCE_AMOUNTS,
    exactTargets: RESOURCE_AMOUNTS,
    scheduleMode: STRING,
  },
  optionalFields: ['scheduleMode'],
  liveImpactFields: ['dailyMaxSpendGold'],
};

/**
 * `targetsByVillageId` is keyed by village id, which has meaning only within one world and
 * account. That makes it world-bound and also the evidence for isOfAnotherAccount below.
 */
const ATTACK_PROTECTION: FlatSectionFormat<AttackProtectionSettings> = {
  key: 'attackProtection',
  fields: {
    attackDetectionEnabled: BOOLEAN,
    baseScanIntervalMinSeconds: NUMBER,
    baseScanIntervalMaxSeconds: NUMBER,
    autoDodgeMode: STRING,
    sendBeforeAttackSecondsMin: NUMBER,
    sendBeforeAttackSecondsMax: NUMBER,
    targetsByVillageId: VILLAGE_COORDINATES,
    telegramEnabled: BOOLEAN,
    telegramChatIds: STRING_LIST,
    voiceAttackAlertEnabled: BOOLEAN,
  },
  liveImpactFields: [
    'attackDetectionEnabled',
    'autoDodgeMode',
    'targetsByVillageId',
    'telegramEnabled',
    'telegramChatIds',
  ],
  worldBoundFields: ['targetsByVillageId'],
};

/**
 * Uses its own validator, as language is the one field a file carries here. With applyToConfig
 * null, a caller has no config step to run for this section.
 */
export function createGeneralSection(settings: AppSettingsStore): PortableSection {
  return createFlatSettingsSection(GENERAL, {
    ...settings,
    validatePatch: validateLanguagePatch,
    applyToConfig: null,
  });
}

/**
 * The spread supplies reading, validation and storage; applying is bound here to the config that
 * was passed in.
 */
export function createFarmSection(settings: FarmSettingsStore, config: FarmConfig): PortableSection {
  return createFlatSettingsSection(FARM, { ...settings, applyToConfig: () => settings.applyTo(config) });
}

export function createNpcExchangeSection(settings: NpcSettingsStore, config: NpcConfig): PortableSection {
  // The mode completion runs on the merged record just before it is saved, so it sees stored and
  // imported fields together. A rollback doesn't pass through it and puts the earlier record back
  // as it was.
  return createFlatSettingsSection(NPC_EXCHANGE, {
    ...settings,
    completeWrite: settings.withEffectiveScheduleMode,
    applyToConfig: () => settings.applyTo(config),
  });
}

export function createProtectionSection(
  settings: AttackProtectionSettingsStore,
  config: ProtectionConfig,
  getOwnVillages: () => readonly Pick<VillageRecord, 'id'>[],
): PortableSection {
  // Validation goes through the store's variant for incoming patches, under the name that the flat
  // section expects.
  const section = createFlatSettingsSection(ATTACK_PROTECTION, {
    ...settings,
    validatePatch: settings.validateIncomingAttackProtectionSettingsPatch,
    applyToConfig: () => settings.applyTo(config),
  });
  // Spreads the flat section and adds one method; the rest behaves as in the other sections.
  return {
    ...section,
    // Says yes only on evidence from both sides: the file names none of the owner's villages,
    // while the current targets name at least one. With villages 1 and 2 and a stored target for
    // 1, a file with a target for 9 alone is foreign. If it also names 2, or if nothing is stored
    // for 1 or 2, the answer is no.
    isOfAnotherAccount(value) {
      const incoming = fieldsOf(value.targetsByVillageId);
      // Without targets, the file may well be the owner's.
      if (Object.keys(incoming).length === 0) return false;
      // Asked for at each call, so villages added to the config later are counted.
      const villages = getOwnVillages();
      const nameOwn = (targets: object) => villages.some(({ id }) => Object.hasOwn(targets, id));
      return !nameOwn(incoming) && nameOwn(settings.effective().targetsByVillageId);
    },
  };
}

/**
 * Reads `language` and ignores the rest of the patch, so the accepted value holds that one field.
 * The refusal lists the allowed languages.
 */
function validateLanguagePatch(patch: JsonRecord): Verdict<Pick<AppSettings, 'language'>> {
  const language = oneOf(ALLOWED_LANGUAGES)(patch.language);
  if (language) return { valid: true, value: { language } };
  return refuse('invalid-language', `language must be one of: ${ALLOWED_LANGUAGES.join(', ')}.`);
}
