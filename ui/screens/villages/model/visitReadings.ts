import type { Datum } from '../../../../src/modules/dataHub/datums.ts';
import type { DataHubScreenSnapshot, ShownEntry } from '../../../../src/modules/dataHub/screenSnapshot.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { formatLiveAmount, formatTimeOfDay } from '../../../parts/format.ts';

type Hub = DataHubScreenSnapshot | null;

/** Those that the bot has counted on its own way, or in the game's overview, whichever it saw last. */
export function findMerchantsText(hub: Hub, villageId: string): string | null {
  const seen = [...entriesOf(hub, villageId, 'merchants'), ...entriesOf(hub, villageId, 'statsMerchants')];
  const [newest] = seen.sort((a, b) => a.ageMs - b.ageMs);
  return newest ? `${newest.value.available} / ${newest.value.total}` : null;
}

/** Nobody can call off a training, so one that was seen goes on until its time is over. */
export function findTrainingText(hub: Hub, villageId: string, nowMs: number): string | null {
  const [seen] = entriesOf(hub, villageId, 'trainingQueue');
  const parts = Object.entries(seen?.value ?? {}).flatMap(([key, { rowCount, unitCount, endsAt }]) => {
    const endMs = Date.parse(endsAt);
    if (rowCount === 0 || endMs <= nowMs) return [];
    const building = findText(`military.editor.type.${key}`) ?? key;
    const values = { building, count: formatLiveAmount(unitCount), time: formatTimeOfDay(endMs) };
    return [translate('dataHub.value.training', values)];
  });
  return parts.join(' · ') || null;
}

function entriesOf<D extends Datum>(hub: Hub, villageId: string, datum: D): ShownEntry<D>[] {
  const isWanted = (entry: ShownEntry): entry is ShownEntry<D> => entry.datum === datum;
  return hub?.ok ? hub.entries.filter(isWanted).filter((entry) => entry.villageId === villageId) : [];
}
