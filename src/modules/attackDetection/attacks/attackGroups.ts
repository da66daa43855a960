/*
 * Sorts the attacks of a scan into one group per target village, ready to be shown. The attacks
 * are gathered by village, villages the game reports as attacked are added even without a listed
 * attack, and each group then gets its arrival times and dodge jobs. Villages and attacks are both
 * ordered by arrival, with ids or keys settling ties, so equal input gives equal order.
 */
import type { PageCoords } from '../../../game/attackRecord.ts';
import type { ActiveAttack } from './registryEntry.ts';

/** An attack as a scan lists it; one that could not be stored still carries what the page said. */
export type ScannedAttack = ActiveAttack & { sourceVillageName?: string | null; secondsUntilArrival?: number | null };

/** A village of the sidebar, which flags attacks without counting them: 0 when it is left alone, null when attacked. */
export type ReportedVillage = {
  villageId: string;
  villageName: string | null;
  villageCoords: PageCoords;
  incomingAttacksAmount: number | null;
  incomingAttacksSymbols: null;
};

/** What the last scan found; empty unless it was complete. */
export type AttackGroupsRaw = {
  attacks: readonly ScannedAttack[];
  lastScanAt: number | null;
  complete: boolean;
  reportedVillages: readonly ReportedVillage[];
};

export type AttackGroupsSnapshot = {
  /** Earliest arrival first. */
  villages: VillageAttackGroup[];
  scanMeta: { lastScanAt: number | null; complete: boolean };
};

export type VillageAttackGroup = {
  villageId: string;
  villageName: string | null;
  villageCoords: Coords | null;
  /** Earliest arrival first. */
  attacks: GroupedAttack[];
  earliestArrivalAt: number | null;
  latestArrivalAt: number | null;
  attackCount: number;
  /**
   * Null when the village was not reported or came without a number.
   */
  reportedIncomingCount: number | null;
  /** Whether the game counts attacks whose details were not read. */
  detailPending: boolean;
  newAttackCount: number;
};

export type GroupedAttack = {
  attackKey: string;
  movementId: string | null;
  sourceVillageCoords: Coords | null;
  secondsUntilArrival: number | null;
  exactArrivalTime: string | null;
  arrivalAt: number | null;
  isNew: boolean;
  dodgeJob: GroupedDodgeJob | null;
};

export type GroupedDodgeJob = { status: string; dispatchAt: number | null };

type Coords = { x: number; y: number };
type DodgeJobs = ReadonlyMap<string, GroupedDodgeJob>;
type GroupOptions = { dodgeJobsByAttackKey?: DodgeJobs; reportedVillages?: readonly ReportedVillage[] };

/** An incomplete scan shows no groups rather than some of them. */
export function buildAttackGroupsSnapshot(
  attacks: readonly ScannedAttack[],
  { lastScanAt, complete, ...options }: GroupOptions & AttackGroupsSnapshot['scanMeta'],
): AttackGroupsSnapshot {
  // The scan's time and completeness are passed on even when the groups are held back, so an empty
  // list can be told from a quiet account.
  return { villages: complete ? buildAttackGroups(attacks, options).villages : [], scanMeta: { lastScanAt, complete } };
}

export function buildAttackGroups(
  attacks: readonly ScannedAttack[],
  { dodgeJobsByAttackKey = new Map(), reportedVillages = [] }: GroupOptions = {},
): { villages: VillageAttackGroup[] } {
  // If a village is reported twice, the later entry wins.
  const reported = new Map(reportedVillages.map((village) => [village.villageId, village]));
  const byVillage = new Map<string, ScannedAttack[]>();
  for (const attack of attacks) {
    // The did comes first because the reported villages are looked up under the same key. An
    // attack with did '1' and village id '451' goes to group '1'; one with neither is left out.
    const villageId = attack.targetVillageDid ?? attack.targetVillageId;
    if (villageId !== null) byVillage.set(villageId, [...(byVillage.get(villageId) ?? []), attack]);
  }
  // Gives a village with a reported count but no listed attack an empty group, which then shows as
  // detailPending: a count of 2 is more than 0 attacks. A count of null or 0 adds none.
  for (const { villageId, incomingAttacksAmount } of reported.values()) {
    if ((incomingAttacksAmount ?? 0) > 0 && !byVillage.has(villageId)) byVillage.set(villageId, []);
  }

  const villages = [...byVillage].map(([id, own]) => groupOf(id, own, reported.get(id), dodgeJobsByAttackKey));
  villages.sort(
    (a, b) => compareArrivals(a.earliestArrivalAt, b.earliestArrivalAt) || compare(a.villageId, b.villageId),
  );
  return { villages };
}

function groupOf(
  villageId: string,
  own: ScannedAttack[],
  reported: ReportedVillage | undefined,
  dodgeJobs: DodgeJobs,
): VillageAttackGroup {
  // The map makes a new array, so sorting it leaves own in scan order, and the name and
  // coordinates below come from the attack listed first, not the one landing first.
  const attacks = own.map((attack) => groupedAttackOf(attack, dodgeJobs.get(attack.attackKey)));
  attacks.sort((a, b) => compareArrivals(a.arrivalAt, b.arrivalAt) || compare(a.attackKey, b.attackKey));
  // Unknown arrivals fall out here, since an empty array flattens to nothing, and the rest stay
  // sorted. Arrivals of 900, null and 500 give 500 as earliest and 900 as latest, while
  // attackCount is still 3.
  const arrivals = attacks.flatMap(({ arrivalAt }) => arrivalAt ?? []);
  const reportedIncomingCount = reported?.incomingAttacksAmount ?? null;
  return {
    villageId,
    villageName: own[0]?.targetVillageName ?? reported?.villageName ?? null,
    villageCoords: wholeCoords(own[0]?.targetVillageCoords) ?? wholeCoords(reported?.villageCoords),
    attacks,
    earliestArrivalAt: arrivals[0] ?? null,
    latestArrivalAt: arrivals.at(-1) ?? null,
    attackCount: attacks.length,
    reportedIncomingCount,
    detailPending: (reportedIncomingCount ?? 0) > attacks.length,
    newAttackCount: attacks.filter(({ isNew }) => isNew).length,
  };
}

function groupedAttackOf(attack: ScannedAttack, job: GroupedDodgeJob | undefined): GroupedAttack {
  return {
    attackKey: attack.attackKey,
    movementId: attack.movementId,
    sourceVillageCoords: wholeCoords(attack.sourceVillageCoords),
    secondsUntilArrival: attack.secondsUntilArrival ?? null,
    exactArrivalTime: attack.exactArrivalTime,
    arrivalAt: attack.estimatedArrivalAt,
    isNew: attack.isNew,
    dodgeJob: job ? { status: job.status, dispatchAt: job.dispatchAt } : null,
  };
}

/**
 * Half-known coordinates count as unknown. The test is for null, so a 0 on either axis is kept.
 */
function wholeCoords(coords: PageCoords | null | undefined): Coords | null {
  return coords && coords.x !== null && coords.y !== null ? { x: coords.x, y: coords.y } : null;
}

/** An unknown arrival comes last. */
export function compareArrivals(a: number | null, b: number | null): number {
  return compare(a ?? Infinity, b ?? Infinity);
}

/**
 * Compares instead of subtracting, because Infinity minus Infinity is NaN, while two unknown
 * arrivals must give 0 for the tie-break to apply. It also serves strings, which go by character:
 * '10' comes before '9'.
 */
function compare<T extends string | number>(a: T, b: T): number {
  return Number(a > b) - Number(a < b);
}
