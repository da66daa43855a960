import { asBoolean, asInteger, asRecord, isRecord, type JsonRecord, listOf, within } from '../utils/readers.ts';
import { parseObjectAfterKey } from '../utils/scriptData.ts';

export type AccountTribeValue = { id: number; name: string | null };

/** The tribes that players can have, by the game's number. */
const TRIBE_NAMES: Readonly<Record<number, string>> = {
  1: 'Romans',
  2: 'Teutons',
  3: 'Gauls',
  6: 'Egyptians',
  7: 'Huns',
};

const asTribeId = within(1, Number.MAX_SAFE_INTEGER, asInteger);

export function parseVillageBoxesTribe(scriptText: string | null): AccountTribeValue | null {
  const id = asTribeId(parseVillageBoxesOwnPlayer(scriptText)?.tribeId);
  return id === null ? null : { id, name: TRIBE_NAMES[id] ?? null };
}

/** Whether the account is played for somebody else. */
export function parseVillageBoxesSitter(scriptText: string | null): boolean | null {
  return asBoolean(parseVillageBoxesOwnPlayer(scriptText)?.isSitter);
}

/** The account's villages, each once; null when one of them can't be read, for half a list would be a wrong one. */
export function parseVillageBoxesVillageIds(scriptText: string | null): string[] | null {
  const ids = listOf(villageIdsOfEntry)(parseVillageBoxesOwnPlayer(scriptText)?.villageList);
  return ids && [...new Set(ids.flat())];
}

/** An entry is a village, or a group of them. */
function villageIdsOfEntry(entry: unknown): string[] | null {
  if (isRecord(entry) && 'villages' in entry) return listOf(villageIdOf)(entry.villages);
  const id = villageIdOf(entry);
  return id === null ? null : [id];
}

function villageIdOf(village: unknown): string | null {
  return isRecord(village) && village.id !== undefined && village.id !== null ? String(village.id) : null;
}

function parseVillageBoxesOwnPlayer(scriptText: string | null): JsonRecord | null {
  return asRecord(parseViewData(scriptText)?.ownPlayer);
}

/** What a script of the page hands on as its "viewData". */
export function parseViewData(scriptText: string | null): JsonRecord | null {
  return parseObjectAfterKey(scriptText ?? '', 'viewData');
}
