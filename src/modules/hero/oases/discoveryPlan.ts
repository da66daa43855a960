/*
 * Decides from stored knowledge what a discovery session should do next. It goes through the scan
 * villages in order and prefers unread tiles to known villages that need recording, and those to
 * stale animal counts. The remaining budgets are worked out once and then limit whichever phase is
 * chosen. A session can ask again after its pass to learn whether the same village still has work.
 */
import type { Range } from '../../../config/timing.ts';
import type { VillageRecord } from '../../../config/village.ts';
import { localDayKey } from '../../../utils/localDay.ts';
import { type MapBudget, SPEND_UNIT } from '../map/tileSource.ts';
import type { OasisSettings } from '../settings/heroSettingsTypes.ts';
import { DISCOVERY_CODE, DISCOVERY_PHASE, type DiscoveryPhase } from './discoveryCodes.ts';
import { FRESHNESS_BUDGET, remainingBudget } from './mapBudget.ts';
import type { MapKnowledge } from './mapJournal.ts';
import {
  knownVillageCoordinates,
  resolveScanVillages,
  type ScannableVillage,
  type ScanVillage,
  type VillageIndex,
} from './scanVillages.ts';
import { planVillageScan, type VillageScanPlan } from './villageScanPlan.ts';

export type DiscoveryScope<Village = ScannableVillage> = {
  oasisSettings: OasisSettings;
  villages: readonly Village[];
  villageIndex: VillageIndex | null;
  homeVillageId: string | null;
  animalsStaleHours: Range | null;
};

/**
 * An answer without work names a village only if that village has work which the budget forbids.
 */
export type DiscoveryPreparation<Village = VillageRecord> =
  DiscoveryWork<Village> | ({ work: false; code: string } & Partial<ChosenScan<Village>>);

/** Without a phase there are only known villages to record, which needs no page. */
type DiscoveryWork<Village = VillageRecord> = ChosenScan<Village> & { work: true; code: null } & (
    | { phase: DiscoveryPhase; budget: MapBudget }
    | { phase: null; budget: null }
  );

type ChosenScan<Village> = { scanVillage: ScanVillage<Village>; plan: VillageScanPlan; dayKey: string };

/** The day's last moves are kept for two fresh reads. */
const HOVER_REFRESH_DAY_RESERVE_MOVES = 2 * FRESHNESS_BUDGET.moves;

/** The first scan village with any work decides, also when the day's budget forbids that work. */
export function prepareDiscovery<Village extends ScannableVillage>(
  inputs: DiscoveryScope<Village> & MapKnowledge & { nowMs: number },
): DiscoveryPreparation<Village> {
  const { oasisSettings, discovery, oasesState, nowMs, animalsStaleHours } = inputs;
  const scanVillages = resolveScanVillages(inputs);
  if (scanVillages.length === 0) return { work: false, code: DISCOVERY_CODE.SCAN_VILLAGE_UNRESOLVED };

  const known = knownVillageCoordinates(inputs);
  const staleness = { nowMs, staleHours: animalsStaleHours };
  const dayKey = localDayKey(nowMs);
  const moves = remainingBudget(oasisSettings, discovery, dayKey, SPEND_UNIT.MOVE);
  const clicks = remainingBudget(oasisSettings, discovery, dayKey, SPEND_UNIT.CLICK);

  for (const scanVillage of scanVillages) {
    const plan = planVillageScan({ scanVillage, oasisSettings, discovery, oasesState, known, staleness });
    const work = { scanVillage, plan, dayKey, work: true, code: null } as const;
    // Keeps the village and its plan, so a caller can tell a village that waits for budget from
    // one that is finished.
    const spent = { ...work, work: false, code: DISCOVERY_CODE.BUDGET_DAY } as const;
    if (plan.pending.length > 0 || plan.dialogs.length > 0) {
      // Reading dialogs needs both units, so a single one at zero rules the phase out.
      const budget = { moves: moves.session, clicks: clicks.session };
      return budget.moves < 1 || budget.clicks < 1 ? spent : { ...work, phase: DISCOVERY_PHASE.TILE_DIALOGS, budget };
    }
    // Reached only when no tile is left to read. Stale counts wait until these villages are
    // recorded.
    if (plan.skipped.length > 0) return { ...work, phase: null, budget: null };
    if (plan.stale.length > 0) {
      // The reserve comes off the day's rest, not off the session's share. With 5 moves left today
      // and 4 reserved, one remains; with 4 left the result is 0 and the phase is refused.
      const budget = { moves: Math.min(moves.session, moves.dayLeft - HOVER_REFRESH_DAY_RESERVE_MOVES), clicks: 0 };
      return budget.moves < 1 ? spent : { ...work, phase: DISCOVERY_PHASE.HOVER_REFRESH, budget };
    }
  }
  // No scan village has anything unread, unrecorded or stale. Without a village in the answer, the
  // session can conclude that its own is complete.
  return { work: false, code: DISCOVERY_CODE.COMPLETE };
}
