/** A coordinate that the page does not show is null. */
export type PageCoords = { x: number | null; y: number | null };

/** One of the account's villages, as far as a reader of its attacks must know it. */
export type AttackedVillage = { villageId: string; villageName: string | null; villageCoords?: PageCoords };

/** One table of the rally point's incoming list. It lands `secondsUntilArrival` after `detectedAt`. */
export type IncomingAttack = {
  movementId: string | null;
  /** The attacker's id on the map. */
  sourceVillageId: string | null;
  sourceVillageName: string | null;
  sourceVillageCoords: PageCoords;
  /** The attacked village's id on the map; its id in the sidebar where the page names none. */
  targetVillageId: string;
  /** The attacked village's id in the sidebar. */
  targetVillageDid: string;
  targetVillageName: string | null;
  targetVillageCoords?: PageCoords;
  movementTitle: string | null;
  secondsUntilArrival: number | null;
  timerText: string;
  /** The landing by the game's own clock; only ever shown. */
  exactArrivalTime: string | null;
  detectedAt: number;
};

/** An incoming attack as a scan registers, alerts and hands it to the dodge. */
export type IncomingAttackRecord = IncomingAttack & {
  attackKey: string;
  attackCount: number;
  /** Whether the registry did not know it when the page was read. */
  isNew: boolean;
};

export function estimateArrivalAt({
  detectedAt,
  secondsUntilArrival,
}: Pick<IncomingAttack, 'detectedAt' | 'secondsUntilArrival'>): number | null {
  return secondsUntilArrival === null ? null : detectedAt + secondsUntilArrival * 1_000;
}
