import { asInteger, asText, isRecord, type Reader } from '../../utils/readers.ts';

/** The fields that the stored farm records have in common. */
export type MapPlace = { x: number; y: number };

const GAME_ID = /^\d{1,20}$/;
export const LONGEST_STORED_NAME = 200;

/** An id as the game gives them to lists and rows. */
export const asGameId: Reader<string> = (raw) => (typeof raw === 'string' && GAME_ID.test(raw) ? raw : null);

export const asMapPlace: Reader<MapPlace> = (raw) => {
  if (!isRecord(raw)) return null;
  const [x, y] = [asInteger(raw.x), asInteger(raw.y)];
  return x === null || y === null ? null : { x, y };
};

export const asTimeText: Reader<string> = (raw) => (Number.isNaN(Date.parse(asText(raw) ?? '')) ? null : asText(raw));

/** Names one row of one list, on the page and in files. */
export function slotKeyOf(listId: string, slotId: string): string {
  return `${listId}:${slotId}`;
}

export function isStoredName(raw: unknown): raw is string | null {
  return raw === null || (typeof raw === 'string' && raw.length <= LONGEST_STORED_NAME);
}
