import type { StoredBuildingSnapshot } from '../../../../src/modules/economy/store/storedBuildingSnapshot.ts';
import type {
  TroopMovementRow,
  TroopsAtHomeRead,
  UnitAtHome,
} from '../../../../src/modules/economy/village/troopReads.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { createConstructionTiming } from '../../../parts/constructionTiming.ts';
import { formatDateTime, formatLiveAmount, NOT_AVAILABLE, NOTHING } from '../../../parts/format.ts';
import type { VillageDetailModel } from './detailModel.ts';

export type DetailFact = { labelKey: TextKey; lines: FactLine[] };

export type FactLine = {
  text: string;
  /** Counts down behind the text. */
  finishAtMs?: number | null;
  /** Why the countdown may be wrong. */
  about?: string;
  hint?: string;
};

const UNKNOWN: FactLine = { text: NOT_AVAILABLE };

/** What is known of a village beside its stock. */
export function describeVillageFacts({ live, analysis, troopsAtHome, movements }: VillageDetailModel): DetailFact[] {
  const { capacity, warehouseFullInSeconds, granaryFullInSeconds, observedAtMs } = analysis;
  return [
    amountFact('villages.column.warehouse', capacity.warehouse),
    amountFact('villages.column.granary', capacity.granary),
    amountFact('villages.detail.freeCrop', live?.freeCrop),
    { labelKey: 'villages.detail.netCrop', lines: [netCropLine(live?.production)] },
    { labelKey: 'villages.detail.troopsAtHome', lines: [{ text: troopsAtHomeText(troopsAtHome) }] },
    ...unitsFact('villages.detail.animals', unitsOf(troopsAtHome, 'animal').map(troopUnitText)),
    ...unitsFact('villages.detail.hero', unitsOf(troopsAtHome, 'hero').map(troopUnitText)),
    ...unitsFact('villages.detail.troopsUnclassified', unitsOf(troopsAtHome, 'unknown').map(rawTroopUnitText)),
    { labelKey: 'villages.detail.movements', lines: movementLines(movements) },
    { labelKey: 'villages.column.warehouseFullIn', lines: [fullInLine(warehouseFullInSeconds, observedAtMs)] },
    { labelKey: 'villages.column.granaryFullIn', lines: [fullInLine(granaryFullInSeconds, observedAtMs)] },
  ];
}

function troopsAtHomeText(troops: TroopsAtHomeRead | null): string {
  if (!troops || troops.state === 'absent') return NOT_AVAILABLE;
  if (troops.state === 'none') return translate('villages.troopsAtHome.none');
  const units = unitsOf(troops, 'troop').map(troopUnitText).join(', ') || NOTHING;
  return `${units} · ${translate('villages.troopsAtHome.total', { count: formatLiveAmount(troops.troopTotal) })}`;
}

function movementLines(movements: StoredBuildingSnapshot['movements']): FactLine[] {
  if (!movements || movements.state === 'absent') return [UNKNOWN];
  if (movements.rows.length === 0) return [{ text: translate('villages.movements.none') }];
  return movements.rows.map((row) => ({
    text: `${translate(`villages.movements.section.${row.section}`)} — ${movementText(row)}`,
    finishAtMs:
      createConstructionTiming({ remainingSeconds: row.seconds, observedAt: movements.observedAt })?.finishAtMs ?? null,
    hint: row.assumed ? translate('villages.movements.assumed') : '',
  }));
}

function movementText({ kind, type, count }: TroopMovementRow): string {
  const values = { count: formatLiveAmount(count), type: type ?? '?' };
  return translate(`villages.movements.kind.${kind ?? 'raw'}`, values);
}

function netCropLine(production: Partial<{ netCrop: number | null; netCropObservedAt: string | null }> = {}): FactLine {
  const { netCrop = null, netCropObservedAt } = production;
  return {
    text: netCrop === null ? NOT_AVAILABLE : `${formatLiveAmount(netCrop)} ${translate('common.perHourUnit')}`,
    hint: netCropObservedAt
      ? translate('shell.stat.observedAt', { time: formatDateTime(new Date(netCropObservedAt)) })
      : '',
  };
}

function fullInLine(seconds: number | null, observedAtMs: number | null): FactLine {
  if (seconds === null || observedAtMs === null) return UNKNOWN;
  if (seconds === 0) return { text: translate('villages.full') };
  return { text: '', finishAtMs: observedAtMs + seconds * 1000, about: translate('villages.fullInProjection') };
}

function amountFact(labelKey: TextKey, amount: number | null | undefined): DetailFact {
  return { labelKey, lines: [{ text: formatLiveAmount(amount) }] };
}

function unitsFact(labelKey: TextKey, units: readonly string[]): DetailFact[] {
  return units.length > 0 ? [{ labelKey, lines: [{ text: units.join(', ') }] }] : [];
}

function unitsOf(troops: TroopsAtHomeRead | null, kind: UnitAtHome['kind']): UnitAtHome[] {
  return troops?.units.filter((unit) => unit.kind === kind) ?? [];
}

function troopUnitText({ name, unitId, count }: UnitAtHome): string {
  return `${name ?? unitId ?? '?'} ${formatLiveAmount(count)}`;
}

/** Nothing is left out of what nobody can name. */
function rawTroopUnitText({ unitId, name, count }: UnitAtHome): string {
  return [unitId, name, formatLiveAmount(count)].filter(Boolean).join(' ');
}
