/*
 * Turns one market journal entry into a list row of short facts. The time, status badge and mode
 * come first, then either the offer facts or the transfer facts, then the wake hint. Both branches
 * take their reason code from journalEntryCode. A fact without a text is null and stays in the
 * array, so the code that draws or joins the facts has to skip it.
 */
import type { MarketJournalEntry, MarketJournalStatus } from '../../../../src/modules/market/journal/journalEntry.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { formatClock, NOTHING } from '../../../parts/format.ts';
import { type BadgeTone, badge, type Fact, fact, type ListRow } from './listRow.ts';
import {
  codeText,
  formatOfferTemplate,
  formatResources,
  type Moment,
  modeText,
  nameOrId,
  needText,
  offerCodeText,
  readFailureText,
  routeText,
} from './words.ts';

const TONES: Readonly<Record<MarketJournalStatus, BadgeTone>> = {
  'would-send': 'accent',
  skipped: 'neutral',
  sent: 'success',
  unverified: 'danger',
  refused: 'warning',
  'would-offer': 'accent',
  'offer-skipped': 'neutral',
  offered: 'success',
  'offer-unverified': 'danger',
};

/**
 * Verification values that journalEntryCode doesn't pass on as a code: an unverified entry with
 * 'pending' shows its badge but no code fact.
 */
const NON_CODE_VERIFICATIONS = ['pending', 'new-outgoing-row', 'new-offer-row'];

/**
 * The branch is chosen by the word 'offer' inside the status, so a new offer status must contain
 * it to get the offer facts. An entry without a status gets a neutral badge and the transfer
 * facts, and one without a mode reads as a dry run.
 */
export function describeJournalEntry(entry: MarketJournalEntry, moment: Moment): ListRow {
  const { status } = entry;
  return {
    status: status ?? '',
    mark: isUnverified(entry) ? 'unverified' : null,
    facts: [
      fact('time', formatClock(entry.createdAt, moment.nowMs)),
      badge(status ? TONES[status] : 'neutral', findCodeText('market.journal.status.', status) ?? NOTHING),
      fact('mode', modeText(entry.mode ?? 'dry-run')),
      ...(status?.includes('offer') ? offerFacts(entry, moment) : transferFacts(entry, moment)),
      fact('hint', timeText('market.journal.wakeHint', entry.wakeAtMs, moment)),
    ],
  };
}

function transferFacts(entry: MarketJournalEntry, moment: Moment): ListRow['facts'] {
  const { status } = entry;
  const code = journalEntryCode(entry);
  const donor = nameOrId(moment, entry.donorId, entry.donorName);
  // Only a transfer that was sent, or may have been, shows an arrival; 'would-send' and 'refused'
  // show none even if the entry has a time.
  const hasLeft = status === 'sent' || status === 'unverified';
  return [
    fact('route', routeText(donor, nameOrId(moment, entry.receiverId, entry.receiverName))),
    fact('resources', status !== 'skipped' && formatResources(entry.resources)),
    fact('reason', needText(entry.reason)),
    fact('code', code && codeText(code), code),
    readFailureFact(entry, moment),
    fact('time', hasLeft && timeText('market.deliveries.arrival', entry.arrivalAtMs, moment)),
  ];
}

function offerFacts(entry: MarketJournalEntry, moment: Moment): ListRow['facts'] {
  const { giveResource, giveAmount, wantResource, wantAmount, positions, count, afterCount } = entry;
  // All four parts must be truthy, so an amount of 0 gives no offer text, and without that text
  // the open count below is left out too.
  const isRow = giveResource && giveAmount && wantResource && wantAmount;
  const offer = isRow ? formatOfferTemplate({ giveResource, giveAmount, wantResource, wantAmount }) : null;
  // Once offered, the count taken afterwards wins: openCount 1, afterCount 2 and positions 3 read
  // as 2 of 3 open. Without a numeric afterCount it falls back to openCount.
  const open = entry.status === 'offered' && typeof afterCount === 'number' ? afterCount : entry.openCount;
  const isCounted = offer !== null && typeof open === 'number' && typeof positions === 'number';
  const code = journalEntryCode(entry);
  const mismatch = filledText(entry.mismatch);
  return [
    fact('route', nameOrId(moment, entry.villageId, entry.villageName) ?? NOTHING),
    fact('resources', offer && count && count > 1 ? `${count} × ${offer}` : offer),
    fact('reason', isCounted && translate('market.offers.journal.open', { open, positions })),
    fact('code', code && offerCodeText(code), mismatch ? `${code} (${mismatch})` : code),
  ];
}

/**
 * The detail is read as untyped data, so anything but an array counts as an empty list. A filled
 * donor list wins over the single readFailureReason.
 */
function readFailureFact({ detail }: MarketJournalEntry, moment: Moment): Fact | null {
  const listed: unknown[] = Array.isArray(detail?.donorReadFailures) ? detail.donorReadFailures : [];
  const failures = listed
    .map(fieldsOf)
    .map((one) => [filledText(one.donorId), filledText(one.readFailureReason)] as const);
  if (failures.length > 0) {
    const list = failures
      .map(([id, code]) => `${nameOrId(moment, id) ?? NOTHING}: ${readFailureText(code)}`)
      .join('; ');
    // The title keeps the raw ids and codes, while the visible list has village names and
    // translated reasons.
    const title = failures.map(([id, code]) => `${id}: ${code ?? 'unknown'}`).join('; ');
    return fact('detail', translate('market.journal.donorReadFailures', { list }), title);
  }
  const code = filledText(detail?.readFailureReason);
  return fact('detail', code && translate('market.journal.readFailure', { reason: readFailureText(code) }), code);
}

/**
 * Skips and refusals give their own code and unverified entries their verification; other statuses
 * give null, even if the entry carries a code.
 */
function journalEntryCode(entry: MarketJournalEntry): string | null {
  const { status, code, verification } = entry;
  if (status === 'skipped' || status === 'refused' || status === 'offer-skipped') return code ?? null;
  return isUnverified(entry) && verification && !NON_CODE_VERIFICATIONS.includes(verification) ? verification : null;
}

function isUnverified({ status }: MarketJournalEntry): boolean {
  return status === 'unverified' || status === 'offer-unverified';
}

/**
 * Tests the type and not truthiness, so 0 still counts as a time while null and undefined give no
 * text.
 */
function timeText(key: TextKey, time: number | null | undefined, { nowMs }: Moment): string | null {
  return typeof time === 'number' ? translate(key, { time: formatClock(time, nowMs) }) : null;
}
