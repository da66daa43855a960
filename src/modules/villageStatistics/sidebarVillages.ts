/*
 * Turns the observed sidebar into a list of villages with unique ids, the active one among them
 * and the village slots. Each raw row is read on its own first; empty and repeated ids are removed
 * afterwards. A missing sidebar and a sidebar without usable rows give different reasons.
 */
import type { VillageRow } from '../../game/frame.page.ts';
import { parseTravianCoordinate, ratioIn } from '../../game/texts.ts';
import type { SidebarEvidence } from './pageObservers.page.ts';

/** The account's villages in the order of the game's sidebar. */
export type SidebarVillageRegistry = {
  available: boolean;
  reason: 'sidebar-not-observed' | 'no-village-rows' | null;
  villages: SidebarVillage[];
  activeVillageId: string | null;
  villageSlots: VillageSlots;
};

export type SidebarVillage = {
  /** The game's own id; the name is only shown and never tells villages apart. */
  villageId: string;
  name: string | null;
  coordinates: { x: number; y: number } | null;
  active: boolean;
};

/** How many villages the account has and may have. */
export type VillageSlots = { current: number | null; max: number | null; text: string | null };

export function parseSidebarVillageRegistry(evidence: SidebarEvidence | null): SidebarVillageRegistry {
  // Read before the sidebar check, so that the unavailable result carries the slots too.
  const villageSlots = parseVillageSlots(evidence?.expansionSlotText ?? null);
  if (!evidence?.sidebarPresent) {
    return { available: false, reason: 'sidebar-not-observed', villages: [], activeVillageId: null, villageSlots };
  }
  const read = evidence.villageRows.map(readVillage).filter(({ villageId }) => villageId !== '');
  // The first row of an id wins, along with its active flag: ids 1, 2 (active), 2 leave 1 and 2
  // (active).
  const villages = read.filter(({ villageId }, at) => read.findIndex((one) => one.villageId === villageId) === at);
  const available = villages.length > 0;
  return {
    available,
    reason: available ? null : 'no-village-rows',
    villages,
    activeVillageId: villages.find(({ active }) => active)?.villageId ?? null,
    villageSlots,
  };
}

export function parseVillageSlots(text: string | null): VillageSlots {
  // A text without a ratio leaves both numbers null, while the text itself is still returned.
  const { nominator: current = null, denominator: max = null } = ratioIn(text) ?? {};
  return { current, max, text: text?.trim() || null };
}

function readVillage({ villageId, name, coordinates, coordinateAttributes, isActive }: VillageRow): SidebarVillage {
  // Each axis is given both its shown text and its attribute; a null text with the attribute "-12"
  // yields -12.
  const x = parseTravianCoordinate(coordinates.x, coordinateAttributes.x);
  const y = parseTravianCoordinate(coordinates.y, coordinateAttributes.y);
  // Half a pair is worthless, so one unread axis voids both. The test is against null because 0 is
  // a valid coordinate.
  return { villageId, name, coordinates: x === null || y === null ? null : { x, y }, active: isActive };
}
