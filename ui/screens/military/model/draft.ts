/*
 * Converts a village's saved training settings into an editable draft and tells whether that draft
 * differs from what is saved. Each building type gets exactly one row, saved or not, and leftover
 * entries are kept as extras so they are not lost. Fields stay texts while they are edited, and
 * comparison works on a trimmed signature instead of parsed values. Rows that are neither saved
 * nor enabled count as absent.
 */
import type { TrainingBuildingType } from '../../../../src/config/village.ts';
import type {
  TrainingBuildingView,
  VillageSettingsView,
} from '../../../../src/modules/villages/villageSettingsView.ts';
import { resolveTarget, splitTargetSeconds, type Target, type TargetTexts } from './targetTime.ts';

export type Village = Pick<VillageSettingsView, 'id' | 'name' | 'isCapital' | 'military'>;

/** One village's training as the owner is editing it; texts are what the fields hold. */
export type MilitaryDraft = {
  enabled: boolean;
  mode: 'dry-run' | 'live';
  resourceMode: 'economy' | 'military';
  cropThreshold: string;
  /**
   * Keyed as shareKeyOf builds it, for example barracks:19.
   */
  savedShares: Readonly<Record<string, number>>;
  /** One of each type, in the order of `ROW_TYPES`. */
  rows: MilitaryDraftRow[];
  extras: MilitaryDraftExtra[];
};

export type MilitaryDraftRow = TargetTexts & {
  type: TrainingBuildingType;
  /** Null until it is saved. */
  source: TrainingBuildingView | null;
  /** Its place among the saved entries; new rows come behind them. */
  index: number;
  enabled: boolean;
  unitId: string;
  amountPerOrder: string;
  share: string;
};

/** A saved entry that has no row: a second one of its type, or of a type that this page doesn't know. */
export type MilitaryDraftExtra = { index: number; source: TrainingBuildingView; duplicate: boolean; removed: boolean };

const ROW_TYPES = ['barracks', 'stable', 'workshop', 'greatBarracks', 'greatStable'] as const;

/**
 * Building keys for rows that have no saved building id: a new stable gets 20.
 */
const ROW_BUILDING_KEYS = { barracks: '19', stable: '20', workshop: '21', greatBarracks: '29', greatStable: '30' };

export function villageToDraft({ military }: Village): MilitaryDraft {
  const { enabled, mode, trainingBuildings: entries, resourceShares: savedShares = {} } = military;
  const rows = ROW_TYPES.map((type): MilitaryDraftRow => {
    // The first entry of a type becomes its row. If there is none, the index is -1, the source
    // becomes null and the row is placed at entries.length, behind the saved ones.
    const index = entries.findIndex((entry) => entry.type === type);
    const source = entries[index] ?? null;
    return {
      type,
      source,
      index: source ? index : entries.length,
      enabled: source?.enabled ?? false,
      unitId: source?.unitId ?? '',
      ...splitTargetSeconds(source?.targetQueueSeconds),
      amountPerOrder: String(source?.amountPerOrder ?? ''),
      share: String(savedShares[shareKeyOf({ type, source })] ?? ''),
    };
  });
  // Whatever no row has claimed is an extra. With workshop, barracks, barracks saved, the rows
  // claim 0 and 1 and new rows sit at 3, so entry 2 remains and is a duplicate.
  const extras = entries
    .map((source, index) => ({ index, source, duplicate: ROW_TYPES.includes(source.type), removed: false }))
    .filter(({ index }) => !rows.some((row) => row.index === index));
  const cropThreshold = String(military.cropThreshold ?? '');
  return { enabled, mode, resourceMode: military.resourceMode ?? 'economy', cropThreshold, savedShares, rows, extras };
}

export function isMilitaryDraftDirty(draft: MilitaryDraft, village: Village): boolean {
  return draftSignature(draft) !== draftSignature(villageToDraft(village));
}

/** A row that was never saved and is off takes part in nothing. */
export function isEmitted({ source, enabled }: MilitaryDraftRow): boolean {
  return source !== null || enabled;
}

export function switchRow(row: MilitaryDraftRow, isOn: boolean, defaultUnitId: string): void {
  row.enabled = isOn;
  // A saved row keeps its texts when it is switched off, because it still takes part in the draft.
  // An unsaved one is emptied again, and when switched on it keeps a unit it already has.
  if (row.source) return;
  if (isOn) row.unitId ||= defaultUnitId;
  else Object.assign(row, { unitId: '', targetHours: '', targetMinutes: '', amountPerOrder: '' });
}

/**
 * The saved seconds go along because the texts hold whole minutes only: 5,430 s shows as 1 h 30
 * min, which alone would come back as 5,400.
 */
export function targetOf(row: MilitaryDraftRow): Target {
  return resolveTarget(row, row.source?.targetQueueSeconds);
}

export function buildingKeyOf({ type, source }: Pick<MilitaryDraftRow, 'type' | 'source'>): string {
  // An empty saved id falls back to the type's key too, hence || and not ??.
  return source?.buildingId || ROW_BUILDING_KEYS[type];
}

export function shareKeyOf(row: Pick<MilitaryDraftRow, 'type' | 'source'>): string {
  return `${row.type}:${buildingKeyOf(row).trim()}`;
}

/**
 * Two drafts with equal signatures count as unchanged. Absent rows enter as false, so texts left
 * in them do not matter, and extras count only once they are marked as removed.
 */
function draftSignature({ enabled, mode, resourceMode, cropThreshold, rows, extras }: MilitaryDraft): string {
  const textsOf = (row: MilitaryDraftRow) => [
    row.unitId,
    row.targetHours,
    row.targetMinutes,
    row.amountPerOrder,
    row.share,
  ];
  return JSON.stringify([
    [enabled, mode, resourceMode, cropThreshold.trim()],
    rows.map((row) => isEmitted(row) && [row.enabled, ...textsOf(row).map((text) => text.trim())]),
    extras.filter(({ removed }) => removed).map(({ index }) => index),
  ]);
}
