/*
 * Copies listed fields out of collectors' answers, so a field that is not on a list stays out of
 * the section. The section readers refuse an answer that is no record with null, and otherwise
 * pass the chosen fields through asScalar, which lets no nested object through.
 */
import {
  asBoolean,
  asFiniteNumber,
  asRecord,
  asText,
  isRecord,
  type JsonRecord,
  type Reader,
} from '../../utils/readers.ts';

/** Takes from a collector's answer what a diagnostics file may hold; null for an answer of another shape. */
export type SectionReader = Reader<JsonRecord>;

const APPLICATION_FIELDS = ['productName', 'version', 'build', 'channel', 'runtime'] as const;

const UPDATE_FIELDS = [
  'phase',
  'configured',
  'configurationCode',
  'channel',
  'platform',
  'arch',
  'currentVersion',
  'availableVersion',
  'lastCheckAt',
  'lastCheckCode',
  'lastErrorCode',
  'installSupported',
] as const;

const MODULE_NAMES = [
  'bot',
  'inspection',
  'farm',
  'build',
  'military',
  'attackDetection',
  'autoDodge',
  'npcExchange',
] as const;

const MODULE_SCALAR_FIELDS = [
  'enabled',
  'active',
  'state',
  'status',
  'mode',
  'monitoringMode',
  'strategy',
  'sendAllEnabled',
  'lastError',
  'activatedAt',
  'lastRunAt',
  'nextRunAt',
  'lastCheckAt',
  'nextCheckAt',
  'lastScanAt',
  'lastSnapshotAt',
  'lastSuccessAt',
  'lastFailureAt',
] as const;

const WORLD_FIELDS = ['host', 'worldCode', 'region'];
const NPC_PARTS = ['manual', 'automatic'];

/**
 * The ?? operator keeps false and 0 as answers, where || would drop them.
 */
export const asScalar: Reader<string | number | boolean> = (raw) =>
  asText(raw) ?? asBoolean(raw) ?? asFiniteNumber(raw);

export const readApplication: SectionReader = (answer) => (isRecord(answer) ? pick(answer, APPLICATION_FIELDS) : null);

export const readUpdates: SectionReader = (answer) => (isRecord(answer) ? pick(answer, UPDATE_FIELDS) : null);

export const readWorkspace: SectionReader = (answer) => {
  if (!isRecord(answer)) return null;
  // A missing world still yields a record with the listed field names, unlike a missing module,
  // which is left out.
  return {
    workspaceId: asScalar(answer.workspaceId),
    world: pick(asRecord(answer.world) ?? {}, WORLD_FIELDS),
    localWorld: pick(asRecord(answer.localWorld) ?? {}, WORLD_FIELDS),
    appDataRoot: asText(answer.appDataRoot),
  };
};

export const readModules: SectionReader = (answer) => (isRecord(answer) ? modulesOf(answer, MODULE_NAMES) : null);

function modulesOf(holder: JsonRecord, names: readonly string[]): JsonRecord {
  const modules: JsonRecord = {};
  for (const name of names) {
    const module = holder[name];
    if (!isRecord(module)) continue;
    // Filtering first keeps out fields the module lacks; pick alone would name the whole list.
    const fields = MODULE_SCALAR_FIELDS.filter((field) => field in module);
    // Spreading false adds nothing, so only npcExchange gets nested parts. Those are called
    // "manual" and "automatic", so the recursion stops one level down.
    modules[name] = { ...pick(module, fields), ...(name === 'npcExchange' && modulesOf(module, NPC_PARTS)) };
  }
  return modules;
}

function pick(record: JsonRecord, fields: readonly string[]): JsonRecord {
  return Object.fromEntries(fields.map((field) => [field, asScalar(record[field])]));
}
