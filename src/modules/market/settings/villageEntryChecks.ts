/*
 * Reads the map of village entries into its shortest form and notes each fault under the village's
 * path. For each valid id, an entry is filled with default switches, given its offer rows and
 * dropped if it then differs in nothing from a village without an entry. A faulty village does not
 * stop the others from being read.
 */
import type { MarketOfferTemplate, MarketVillageSwitches } from '../../../config/market.ts';
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { MARKET_SETTINGS_ERROR, MAX_MARKET_VILLAGE_ENTRIES, type MarketSettings } from './marketFields.ts';
import { type MarketCheck, readOfferRows } from './offerRowChecks.ts';

/**
 * Twenty digits go beyond what a number holds exactly, so ids stay strings and are compared as
 * BigInt.
 */
const VILLAGE_ID = /^\d{1,20}$/;
const ENTRY_SHAPE = '{ give, receive, offers, offerTemplates }';

/** Only the entries that say something, by rising id. Villages that offer without rows of their own get the legacy ones. */
export function readVillageEntries(
  check: MarketCheck,
  raw: unknown,
  legacyRows: readonly MarketOfferTemplate[],
): MarketSettings['villages'] {
  if (!isRecord(raw) || Object.keys(raw).length > MAX_MARKET_VILLAGE_ENTRIES) {
    const rule = isRecord(raw)
      ? `may list at most ${MAX_MARKET_VILLAGE_ENTRIES} villages`
      : `must map village ids to ${ENTRY_SHAPE}`;
    check.refuse('villages', 'invalid-villages', `villages ${rule}.`);
    return {};
  }
  const entries: [string, MarketVillageSwitches][] = [];
  for (const [id, rawEntry] of Object.entries(raw)) {
    const path = `villages.${id}`;
    if (!VILLAGE_ID.test(id)) {
      check.refuse(path, 'invalid-village-id', 'A village id must be the numeric game id.');
    } else if (!isRecord(rawEntry)) {
      check.refuse(path, 'invalid-village-switches', `A village entry must be ${ENTRY_SHAPE}.`);
    } else {
      const entry = readEntry(check, path, rawEntry, legacyRows);
      if (entry) entries.push([id, entry]);
    }
  }
  // Small whole-number keys are listed in rising order by the language itself, but ids from
  // 4294967295 up keep the order of insertion and need this sort.
  return Object.fromEntries(entries.sort(([a], [b]) => Number(BigInt(a) - BigInt(b))));
}

function readEntry(
  check: MarketCheck,
  path: string,
  raw: JsonRecord,
  legacyRows: readonly MarketOfferTemplate[],
): MarketVillageSwitches | null {
  const switches = { give: true, receive: true, offers: false };
  // Null means that no list was given. An empty list is the village's own answer and keeps the
  // legacy rows out.
  let ownRows: MarketOfferTemplate[] | null = null;
  for (const [name, value] of Object.entries(raw)) {
    if (name === 'offerTemplates') {
      ownRows = readOfferRows(check, `${path}.${name}`, value);
    } else if (name === 'give' || name === 'receive' || name === 'offers') {
      switches[name] = check.boolean(`${path}.${name}`, value, switches[name]);
    } else if (check.strict) {
      const message = 'Only give, receive, offers and offerTemplates can be set per village.';
      check.refuse(`${path}.${name}`, MARKET_SETTINGS_ERROR.UNKNOWN_FIELD, message);
    }
  }
  const { give, receive, offers } = switches;
  // Each village gets its own copies, so changing a row in one does not change it in another.
  const offerTemplates = ownRows ?? (offers ? legacyRows.map((row) => ({ ...row })) : []);
  // Rows are kept even while offers is off, so switching offers on again finds them.
  if (offers || offerTemplates.length > 0) return { ...switches, offerTemplates };
  return give && receive ? null : { give, receive };
}
