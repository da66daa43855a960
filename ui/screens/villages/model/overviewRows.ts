import type { AccountOverviewSnapshot } from '../../../../src/modules/villageStatistics/accountOverview.ts';
import type {
  AttackObservation,
  MerchantObservation,
  ObservationState,
  TroopTrainingObservation,
} from '../../../../src/modules/villageStatistics/villageOverviewPage.ts';
import { translateBuildingName } from '../../../parts/build/labels.ts';

/** A cell of the game's village overview as texts to show. */
export type ObservationDescriptor = { state: ObservationState; items: readonly string[] };

/** What the game's own village overview says of one village. */
export type VillageOverviewRowDescriptor = {
  attacks: ObservationDescriptor;
  building: ObservationDescriptor;
  /** What is being trained; null when unknown or none. */
  troopsText: string | null;
  merchantsText: string | null;
};

/** "2 x Attack", as the game describes a picture. */
const COUNTED = /^\s*(\d+)\s*x\s+(\S.*?)\s*$/i;

/** By village id. */
export function getVillageOverviewRowDescriptors(
  overview: AccountOverviewSnapshot | null,
): ReadonlyMap<string, VillageOverviewRowDescriptor> {
  const rows = overview?.overview?.villages ?? [];
  return new Map(
    rows.map(({ villageId, attacks, constructionActivity, troopTrainingActivity, merchants }) => [
      villageId,
      {
        attacks: describe(attacks, attackText),
        building: describe(
          constructionActivity,
          ({ buildingName }) => buildingName && translateBuildingName(buildingName),
        ),
        troopsText: describe(troopTrainingActivity, trainingText).items.join(', ') || null,
        merchantsText: merchantsText(merchants),
      },
    ]),
  );
}

function describe<Entry>(
  { state, entries }: { state: ObservationState; entries: readonly Entry[] },
  textOf: (entry: Entry) => string | null,
): ObservationDescriptor {
  return { state, items: state === 'observed' ? entries.map(textOf).filter((text) => text !== null) : [] };
}

/** The page does not say which way a movement goes, so its words stay as they are. */
function attackText({ alt }: AttackObservation['entries'][number]): string | null {
  const [, count, label] = COUNTED.exec(alt ?? '') ?? [];
  return count ? `${label} (${count})` : alt || null;
}

function trainingText({ unitName, count, alt, label }: TroopTrainingObservation['entries'][number]): string | null {
  return unitName && count !== null ? `${unitName} ×${count}` : alt || label || null;
}

function merchantsText({ available, capacity }: MerchantObservation): string | null {
  return available !== null && capacity !== null ? `${available} / ${capacity}` : null;
}
