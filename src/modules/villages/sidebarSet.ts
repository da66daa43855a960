import { hostOf } from '../../game/addresses.ts';

/** What a look at a game page says about the account's villages. */
export type VillageListObservation = {
  /** In the order of the sidebar. */
  sidebarVillages: readonly {
    villageId: string;
    name: string | null;
    coordinates: { x: number; y: number } | null;
  }[];
  activeVillageId: string | null;
  /** The sidebar's own count of the villages, and how many there may be. */
  sidebarVillageSlots: { current: number | null; max: number | null };
  /** The villages that the page's own data name; null when they can't be read. */
  accountVillageIds: readonly string[] | null;
  accountIsSitter: boolean | null;
  pageHost: string | null;
};

export type SidebarVillage = { id: string; name: string | null; x: number | null; y: number | null };

export type SidebarSet =
  | {
      ok: true;
      villages: SidebarVillage[];
      worldUrl: string;
      /** Whether the page's own data name the same villages. */
      villageBoxesMatched: boolean;
    }
  | { ok: false; reason: SidebarSetReason; evidence: SidebarSetEvidence | null };

export type SidebarSetReason = 'no-observation' | 'sidebar-empty' | keyof typeof DOUBTS;

/** What a refused read showed. */
export type SidebarSetEvidence = {
  rowCount: number;
  slotCurrent: number | null;
  slotMax: number | null;
  villageBoxesCount: number | null;
  sidebarOnly: string[];
  villageBoxesOnly: string[];
  pageHost: string | null;
  worldHost: string | null;
  isSitter: boolean | null;
};

type Doubt = (read: SidebarSetEvidence & { isActiveListed: boolean }) => boolean;

/** Why a read is not used for the village list, in the order of the checks. */
const DOUBTS = {
  'active-marker-missing': ({ isActiveListed }) => !isActiveListed,
  'sitter-session': ({ isSitter }) => isSitter === true,
  'own-account-not-proven': ({ isSitter }) => isSitter !== false,
  'village-count-unreadable': ({ slotCurrent, villageBoxesCount }) =>
    slotCurrent === null && villageBoxesCount === null,
  'village-count-mismatch': ({ slotCurrent, rowCount }) => slotCurrent !== null && slotCurrent !== rowCount,
  'village-list-mismatch': ({ sidebarOnly, villageBoxesOnly }) => sidebarOnly.length + villageBoxesOnly.length > 0,
  'world-not-selected': ({ worldHost }) => worldHost === null,
  'page-host-unknown': ({ pageHost }) => pageHost === null,
  'world-mismatch': ({ pageHost, worldHost }) => pageHost !== worldHost,
} satisfies Record<string, Doubt>;

const ALL_DOUBTS = Object.keys(DOUBTS) as (keyof typeof DOUBTS)[];

/** Those that leave open whether it is the player's own account on the selected world. */
const DOUBTS_OF_WHOSE: typeof ALL_DOUBTS = [
  'sitter-session',
  'own-account-not-proven',
  'world-not-selected',
  'page-host-unknown',
  'world-mismatch',
];

/** The villages of a read that proves to be the player's own, complete list on the selected world. */
export function readCompleteSidebarSet(
  observation: VillageListObservation | null,
  { selectedWorldUrl }: { selectedWorldUrl: string | null },
): SidebarSet {
  return readSidebarSet(observation, selectedWorldUrl, ALL_DOUBTS);
}

/** The same for a first list, which may still miss villages. */
export function readOwnSidebarSet(
  observation: VillageListObservation | null,
  { selectedWorldUrl }: { selectedWorldUrl: string | null },
): SidebarSet {
  return readSidebarSet(observation, selectedWorldUrl, DOUBTS_OF_WHOSE);
}

function readSidebarSet(
  observation: VillageListObservation | null,
  worldUrl: string | null,
  doubts: typeof ALL_DOUBTS,
): SidebarSet {
  if (!observation) return { ok: false, reason: 'no-observation', evidence: null };
  const villages = villagesOf(observation);
  if (villages.length === 0) return { ok: false, reason: 'sidebar-empty', evidence: null };

  const { activeVillageId, sidebarVillageSlots: slots, accountVillageIds, pageHost, accountIsSitter } = observation;
  const listed = new Set(villages.map(({ id }) => id));
  const named = accountVillageIds && new Set(accountVillageIds);
  const evidence: SidebarSetEvidence = {
    rowCount: listed.size,
    slotCurrent: slots.current,
    slotMax: slots.max,
    villageBoxesCount: named?.size ?? null,
    sidebarOnly: named ? [...listed].filter((id) => !named.has(id)) : [],
    villageBoxesOnly: named ? [...named].filter((id) => !listed.has(id)) : [],
    pageHost,
    worldHost: hostOf(worldUrl),
    isSitter: accountIsSitter,
  };
  const read = { ...evidence, isActiveListed: activeVillageId !== null && listed.has(activeVillageId) };
  const reason = doubts.find((doubt) => DOUBTS[doubt](read));
  if (reason || worldUrl === null) return { ok: false, reason: reason ?? 'world-not-selected', evidence };
  return { ok: true, villages, worldUrl, villageBoxesMatched: named !== null };
}

/** The first row of each id. */
function villagesOf({ sidebarVillages }: VillageListObservation): SidebarVillage[] {
  const byId = new Map<string, SidebarVillage>();
  for (const { villageId, name, coordinates } of sidebarVillages) {
    const id = villageId.trim();
    if (id === '' || byId.has(id)) continue;
    byId.set(id, { id, name: name?.trim() || null, x: coordinates?.x ?? null, y: coordinates?.y ?? null });
  }
  return [...byId.values()];
}
