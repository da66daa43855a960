/*
 * Joins the sources into one row per village and a summary over all rows. The page villages set
 * which rows exist and their order; attacks, construction, training and merchants are then looked
 * up by village id, and the status is judged from the first two. All ages and finish times are
 * measured against the `nowMs` passed in, so the same sources can give another result later.
 */
import { describeAttacks, type VillageAttackSummary } from './attacks.ts';
import { type ConstructionDescriptor, describeConstruction, readConstructionQueue } from './construction.ts';
import { getVillageOverviewRowDescriptors } from './overviewRows.ts';
import { collectPageVillages, type PageVillage } from './pageVillages.ts';
import type { VillagesSources } from './sources.ts';
import { findMerchantsText, findTrainingText } from './visitReadings.ts';

export type VillagesOverviewModel = {
  rows: VillagesOverviewRow[];
  /**
   * A null `underAttack` means that no attack is known but that at least one village could not be
   * ruled out.
   */
  summary: { villages: number; building: number; idle: number; underAttack: number | null };
};

export type VillagesOverviewRow = PageVillage & {
  attacks: VillageAttackSummary;
  construction: ConstructionDescriptor;
  troopsText: string | null;
  merchantsText: string | null;
  status: VillageStatus;
};

/** Unknown also says that nobody knows whether an attack is on its way. */
export type VillageStatus = 'attention' | 'building' | 'idle' | 'unknown';

export function getVillagesOverviewModel(sources: VillagesSources, nowMs: number): VillagesOverviewModel {
  const overviewRows = getVillageOverviewRowDescriptors(sources.overview);
  const rows = collectPageVillages(sources).map((village): VillagesOverviewRow => {
    const { villageId } = village;
    const seen = overviewRows.get(villageId);
    const attacks = describeAttacks(villageId, sources, seen?.attacks, nowMs);
    const queue = readConstructionQueue(sources.build, villageId, nowMs);
    const construction = describeConstruction(queue, seen?.building);
    // The two texts rank their sources differently: training prefers the game's overview,
    // merchants prefer the bot's own visits.
    return {
      ...village,
      attacks,
      construction,
      troopsText: seen?.troopsText ?? findTrainingText(sources.hub, villageId, nowMs),
      merchantsText: findMerchantsText(sources.hub, villageId) ?? seen?.merchantsText ?? null,
      status: judge(attacks, construction),
    };
  });
  // With no rows this is true, so an empty list gives 0 rather than null.
  const isAttackKnown = rows.every(({ attacks }) => attacks.incoming !== null || attacks.noMovements);
  const count = (status: VillageStatus) => rows.filter((row) => row.status === status).length;
  return {
    rows,
    summary: {
      villages: rows.length,
      building: count('building'),
      idle: count('idle'),
      // That there is none has to be known of every village.
      underAttack: count('attention') || (isAttackKnown ? 0 : null),
    },
  };
}

/**
 * The order matters: an attack outranks a running construction. An `incoming` of 0 and of null
 * both pass the first check, and they are told apart only at the end, where null needs
 * `noMovements` before the village may be called idle.
 */
function judge({ incoming, noMovements }: VillageAttackSummary, { state }: ConstructionDescriptor): VillageStatus {
  if (incoming) return 'attention';
  if (state === 'busy') return 'building';
  return state === 'idle' && (incoming === 0 || noMovements) ? 'idle' : 'unknown';
}
