/*
 * Decides which village is the player's capital from two readings of his profile page, the
 * script's data and the marked table rows, or says why they do not settle it. The values are
 * derived first, so that each refusal can carry the same diagnostic; then the tests run from
 * unreadable data down to the comparison with the table.
 */
import type { VillageRecord } from '../../config/village.ts';
import { parseMapHref } from '../../game/texts.ts';
import { parseViewData } from '../../game/villageBoxes.ts';
import { asBoolean, asInteger, asRecord, listOf, recordOf } from '../../utils/readers.ts';
import type { ProfileEvidence } from './profile.page.ts';

export type ProfileCapital = { accountTribeId: number | null } & (
  | { success: true; capitalId: string; reason: null }
  | { success: false; capitalId: null; reason: ProfileCapitalDoubt; diagnostic: string }
);

export type ProfileCapitalDoubt =
  | 'profile-data-unreadable'
  | 'profile-not-own'
  | 'profile-village-unknown'
  | 'profile-capital-not-unique'
  | 'profile-capital-cross-check-failed';

export type KnownVillage = Pick<VillageRecord, 'id' | 'x' | 'y'>;

const readVillages = listOf(recordOf({ id: asInteger, isCapital: asBoolean }));

/** The capital, when the profile's data and its table name the same one and the data list no village unheard of. */
export function proveProfileCapital(
  { script, markedInTable }: ProfileEvidence,
  knownVillages: readonly KnownVillage[],
): ProfileCapital {
  const player = asRecord(parseViewData(script)?.player);
  // A list that cannot be read becomes an empty one and ends below as profile-data-unreadable.
  const villages = readVillages(player?.villages)?.map(({ id, isCapital }) => ({ id: String(id), isCapital })) ?? [];
  const isOwn = player?.isOwn === true;
  // Taken from the player's own profile alone, and handed back even when the capital stays in
  // doubt.
  const accountTribeId = isOwn ? asInteger(player.tribeId) : null;
  const capitals = villages.filter(({ isCapital }) => isCapital).map(({ id }) => id);
  const unknown = villages.map(({ id }) => id).filter((id) => !knownVillages.some((known) => known.id === id));
  const table = markedInTable.map((row) => villageOf(row, knownVillages));
  const [capitalId] = capitals;

  const doubt = (reason: ProfileCapitalDoubt): ProfileCapital => {
    const seen = { capitals, table, unknown };
    const diagnostic = Object.entries(seen).map(([name, ids]) => `${name}=${ids.join(',') || 'none'}`);
    return { success: false, capitalId: null, reason, accountTribeId, diagnostic: diagnostic.join(' ') };
  };
  if (!player || villages.length === 0) return doubt('profile-data-unreadable');
  if (!isOwn) return doubt('profile-not-own');
  if (unknown.length > 0) return doubt('profile-village-unknown');
  if (capitalId === undefined || capitals.length > 1) return doubt('profile-capital-not-unique');
  // Joining checks number and identity at once: one row for 7 gives "7", while no row gives "" and
  // two rows give "7,8", which both differ from "7".
  if (table.join() !== capitalId) return doubt('profile-capital-cross-check-failed');
  return { success: true, capitalId, reason: null, accountTribeId };
}

function villageOf(
  { villageId, mapLink }: ProfileEvidence['markedInTable'][number],
  knownVillages: readonly KnownVillage[],
): string {
  const place = parseMapHref(mapLink);
  // The row's own number wins, then the place in its link. A row that names neither becomes "?",
  // so it still counts as marked and makes the comparison fail.
  return villageId ?? knownVillages.find(({ x, y }) => place && x === place.x && y === place.y)?.id ?? '?';
}
