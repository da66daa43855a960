/*
 * Works out from the data embedded in a page how many constructions the player's village can run
 * at once. Reading and judging are separate steps: readOwnPlayerQueueFacts takes tribe and Plus
 * status from the script text, and resolveConstructionQueueLimit turns them into a proven limit or
 * an unknown one with its reason. A fact that is absent or belongs to another village leads to
 * unknown, never to a default limit.
 */
import { parseViewData } from '../../../game/villageBoxes.ts';
import { asBoolean, asInteger, asRecord, type JsonRecord, within } from '../../../utils/readers.ts';

/** How many constructions a village can have at once, as far as the page's own data prove it. */
export type ConstructionQueueLimit = Readonly<
  | { state: 'proven'; limit: number; evidence: { source: 'village-boxes'; tribeId: number; plusActive: boolean } }
  | { state: 'unknown'; limit: null; evidence: UnknownLimitEvidence | null }
>;

export type OwnPlayerQueueFacts = {
  tribeId: number | null;
  plusActive: boolean | null;
  /**
   * Says why the tribe was withheld, and is consulted only when `tribeId` is null.
   */
  unknownReason?: typeof REASON.VILLAGE_MISMATCH | typeof REASON.VILLAGE_TRIBE_MISMATCH;
};

type UnknownReason = (typeof REASON)[keyof typeof REASON];

type UnknownLimitEvidence = {
  source: 'village-boxes';
  reason: UnknownReason;
  tribeId: number | null;
  plusActive: boolean | null;
};

export const BUILD_QUEUE_LIMIT_STATE = { PROVEN: 'proven', UNKNOWN: 'unknown' } as const;

export const CONSTRUCTION_QUEUE_LIMIT_UNKNOWN_REASON = {
  SCRIPT_UNREADABLE: 'village-boxes-unreadable',
  TRIBE_UNKNOWN: 'tribe-unknown',
  ROMAN_LANES: 'roman-separate-lanes',
  PLUS_UNKNOWN: 'plus-unknown',
  VILLAGE_MISMATCH: 'village-mismatch',
  VILLAGE_TRIBE_MISMATCH: 'village-tribe-mismatch',
} as const;

const REASON = CONSTRUCTION_QUEUE_LIMIT_UNKNOWN_REASON;
const ROMANS = 1;
const source = 'village-boxes';

export function resolveConstructionQueueLimit(facts: OwnPlayerQueueFacts | null): ConstructionQueueLimit {
  // The defaults let the evidence carry both fields even when there are no facts at all.
  const { tribeId = null, plusActive = null } = facts ?? {};
  const unknown = (reason: UnknownReason): ConstructionQueueLimit => ({
    state: BUILD_QUEUE_LIMIT_STATE.UNKNOWN,
    limit: null,
    evidence: { source, reason, tribeId, plusActive },
  });
  if (!facts) return unknown(REASON.SCRIPT_UNREADABLE);
  // The first reason that applies is the one reported. Romans are therefore answered before Plus
  // is examined, and get no single limit even when Plus is known.
  if (tribeId === null) return unknown(facts.unknownReason ?? REASON.TRIBE_UNKNOWN);
  if (tribeId === ROMANS) return unknown(REASON.ROMAN_LANES);
  if (plusActive === null) return unknown(REASON.PLUS_UNKNOWN);
  return {
    state: BUILD_QUEUE_LIMIT_STATE.PROVEN,
    limit: plusActive ? 2 : 1,
    evidence: { source, tribeId, plusActive },
  };
}

/** Null when the script holds no data. The tribe counts only when the data are the expected village's. */
export function readOwnPlayerQueueFacts(
  scriptText: string | null,
  { expectedVillageId }: { expectedVillageId: string | null },
): OwnPlayerQueueFacts | null {
  const player = readOwnPlayer(scriptText);
  if (!player) return null;
  const plusActive = asBoolean(asRecord(asRecord(player.goldFeatures)?.travianPlus)?.isActive);
  const tribeId = within(1, Number.MAX_SAFE_INTEGER, asInteger)(player.tribeId);
  const { id = null, tribeId: villageTribeId = null } = asRecord(player.village) ?? {};
  // Data that name no village are accepted. If no village is expected, any named id is a mismatch,
  // because the expected side then becomes an empty string.
  if (id !== null && String(id) !== (expectedVillageId ?? '')) {
    return { tribeId: null, plusActive, unknownReason: REASON.VILLAGE_MISMATCH };
  }
  if (villageTribeId !== null && villageTribeId !== tribeId) {
    return { tribeId: null, plusActive, unknownReason: REASON.VILLAGE_TRIBE_MISMATCH };
  }
  return { tribeId, plusActive };
}

/** The village that the page's own data call the current one. */
export function readOwnPlayerVillageId(scriptText: string | null): string | null {
  const id = asRecord(readOwnPlayer(scriptText)?.village)?.id;
  // Numbers become strings, and an id of nothing but spaces becomes null.
  return typeof id === 'number' || typeof id === 'string' ? String(id).trim() || null : null;
}

function readOwnPlayer(scriptText: string | null): JsonRecord | null {
  const viewData = parseViewData(scriptText);
  // Data without a player give an empty record instead of null, so the limit is later reported as
  // tribe-unknown and not as unreadable.
  return viewData && (asRecord(viewData.ownPlayer) ?? {});
}
