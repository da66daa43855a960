/*
 * Checks a list of offer rows and returns those that hold, noting each fault in the shared check
 * under a path such as villages.1.offerTemplates.0. Rows are read one at a time, and each good row
 * is then compared with the earlier ones. A strict check also refuses unknown fields, while a
 * lenient one leaves them out of the rebuilt row.
 */
import type { MarketOfferTemplate, MarketResource } from '../../../config/market.ts';
import { isRecord, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import type { RecordCheck } from '../../storage/recordCheck.ts';
import {
  MARKET_OFFER_RESOURCES,
  MARKET_OFFER_TEMPLATE_FIELDS,
  MARKET_SETTINGS_ERROR,
  MAX_OFFER_AMOUNT,
  MAX_OFFER_POSITIONS,
  MAX_OFFER_TEMPLATES,
} from './marketFields.ts';

/** A strict check refuses the fields that a lenient one drops. */
export type MarketCheck = RecordCheck & { strict: boolean };

const asResource = oneOf(MARKET_OFFER_RESOURCES);
const asRowField = oneOf(MARKET_OFFER_TEMPLATE_FIELDS);

/** The rows that hold; what is wrong with the others is noted. */
export function readOfferRows(check: MarketCheck, path: string, raw: unknown): MarketOfferTemplate[] {
  // An oversized list is refused as a whole, with one error and without reading its rows.
  if (!Array.isArray(raw) || raw.length > MAX_OFFER_TEMPLATES) {
    const rule = Array.isArray(raw) ? `may hold at most ${MAX_OFFER_TEMPLATES} rows` : 'must be a list of offer rows';
    check.refuse(path, 'invalid-offerTemplates', `offerTemplates ${rule}.`);
    return [];
  }
  // Bad rows stay in as null so that indexes match the given list. For a bad row followed by two
  // equal ones, the message rightly says that the last repeats row 2, counted from 1, while its
  // path ends in 2, counted from 0.
  const rows: (MarketOfferTemplate | null)[] = [];
  for (const [index, rawRow] of raw.entries()) {
    const row = readRow(check, `${path}.${index}`, rawRow);
    const twin = row ? rows.findIndex((earlier) => earlier && isAlike(earlier, row)) : -1;
    if (twin >= 0) check.refuse(`${path}.${index}`, 'duplicate-offer-template', `This row repeats row ${twin + 1}.`);
    rows.push(row);
  }
  return rows.filter((row) => row !== null);
}

function readRow(check: MarketCheck, path: string, raw: unknown): MarketOfferTemplate | null {
  if (!isRecord(raw)) {
    const message = `An offer row must be { ${MARKET_OFFER_TEMPLATE_FIELDS.join(', ')} }.`;
    check.refuse(path, 'invalid-offer-template', message);
    return null;
  }
  // The check already holds errors from other rows and fields, so only growth from here on says
  // that this row is wrong.
  const errorsBefore = check.errors.length;
  for (const name of check.strict ? Object.keys(raw) : []) {
    if (asRowField(name)) continue;
    check.refuse(`${path}.${name}`, MARKET_SETTINGS_ERROR.UNKNOWN_FIELD, 'This is not an offer row field.');
  }
  // Zero lies below the allowed minimum of 1, so it can only mean that the number was refused.
  const whole = (name: string, max: number) => check.wholeNumber(`${path}.${name}`, raw[name], [1, max], 0);
  const giveResource = readResource(check, path, raw, 'giveResource');
  const wantResource = readResource(check, path, raw, 'wantResource');
  const giveAmount = whole('giveAmount', MAX_OFFER_AMOUNT);
  const wantAmount = whole('wantAmount', MAX_OFFER_AMOUNT);
  const positions = whole('positions', MAX_OFFER_POSITIONS);

  // Two unreadable resources are both null and would look equal, so the first has to be known.
  if (giveResource && giveResource === wantResource) {
    const message = 'The wanted resource must differ from the offered one.';
    check.refuse(`${path}.wantResource`, 'offer-same-resource', message);
  }
  // Giving 1,000 allows up to 2,000. A refused giveAmount is 0 and would make every wanted amount
  // look too high, so it is left out.
  if (giveAmount > 0 && wantAmount > 2 * giveAmount) {
    check.refuse(`${path}.wantAmount`, 'offer-ratio-above-two', 'wantAmount must not exceed twice giveAmount.');
  }
  // The resource tests also prove to the type checker that neither is null in the returned row.
  if (!giveResource || !wantResource || check.errors.length > errorsBefore) return null;
  return { giveResource, giveAmount, wantResource, wantAmount, positions };
}

function readResource(check: MarketCheck, path: string, row: JsonRecord, name: string): MarketResource | null {
  const resource = asResource(row[name]);
  const message = `${name} must be one of ${MARKET_OFFER_RESOURCES.join(', ')}.`;
  if (!resource) check.refuse(`${path}.${name}`, `invalid-${name}`, message);
  return resource;
}

/**
 * The number of positions does not count: the same trade with another number is still a duplicate.
 */
function isAlike(one: MarketOfferTemplate, other: MarketOfferTemplate): boolean {
  return MARKET_OFFER_TEMPLATE_FIELDS.every((name) => name === 'positions' || one[name] === other[name]);
}
