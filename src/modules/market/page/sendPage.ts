/*
 * Reads the marketplace's send tab and turns its raw texts into typed values.
 * `readSendResourcesPage` runs the extractor in the page, then `parseSendResourcesEvidence`
 * confirms that this is the right building and tab before it parses anything. Evidence without
 * that context is a refusal, while a thrown error becomes a failed read, so callers branch on `ok`
 * and `reason`. Whether the page belongs to the expected village is not decided here;
 * `checkSendPageIdentity` does that with the result.
 */
import {
  parseAmount,
  parseDurationSeconds,
  parseRatio,
  parseTravianCoordinate,
  shownText,
  typedCoordinate,
} from '../../../game/texts.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { eachResource, type PerResource } from '../../../utils/resources.ts';
import { hasClass } from '../../../utils/text.ts';
import { asResourceSet, type ResourceSet } from '../resourceSet.ts';
import { type DeliveryLists, parseDeliveryLists } from './deliveryLists.ts';
import { PAGE_RESOURCE_NAMES, SEND_PAGE_LANDMARKS } from './selectors.ts';
import { extractSendResourcesEvidence, type SendResourcesEvidence } from './sendPage.page.ts';

/**
 * `ok` separates the page from the two failures. An unconfirmed context reports which of its two
 * landmarks was found, which tells a wrong building from a wrong tab.
 */
export type SendResourcesRead =
  | SendPage
  | {
      ok: false;
      reason: 'send-resources-context-not-confirmed';
      context: { building: boolean; sendResources: boolean };
    }
  | { ok: false; reason: 'send-resources-read-failed'; message: string | null };

/** The marketplace's send tab; what it does not show, or not yet, is null. */
export type SendPage = DeliveryLists & {
  ok: true;
  reason: null;
  marketplaceLevel: number | null;
  merchants: SendPageMerchants;
  /** What the form holds now, and the merchants that this needs. */
  summary: { totalNominator: number | null; merchantsNominator: number | null };
  ownPlayerName: string | null;
  activeVillage: { villageId: string | null; x: number | null; y: number | null };
  target: SendTarget;
  stock: ResourceSet | null;
  amounts: PerResource<number | null>;
  sendButton: { present: boolean; disabled: boolean | null };
  deliveriesCount: number | null;
  singleDeliveryChecked: boolean;
};

/**
 * `available` and `total` come from the header, the two `form…` denominators from the summary rows
 * of the form.
 */
export type SendPageMerchants = {
  available: number | null;
  total: number | null;
  capacityPerMerchant: number | null;
  formMerchantsDenominator: number | null;
  formTotalDenominator: number | null;
  /** The form can offer fewer than the header counts as free. */
  usable: number | null;
};

/**
 * `rawX` and `rawY` keep the field's text beside the parsed number, so an empty field can be told
 * from one whose text isn't a coordinate.
 */
export type SendTarget = {
  x: number | null;
  y: number | null;
  rawX: string | null;
  rawY: string | null;
  playerName: string | null;
  playerId: string | null;
  durationText: string | null;
  durationSeconds: number | null;
  arrival: string | null;
  hasError: boolean;
  errorMessage: string | null;
};

/**
 * Extraction and parsing share one `try`, so an error in either comes back as a value and the
 * promise doesn't reject for it.
 */
export async function readSendResourcesPage(page: GamePage): Promise<SendResourcesRead> {
  try {
    const evidence = await page.evaluate(extractSendResourcesEvidence, SEND_PAGE_LANDMARKS);
    return parseSendResourcesEvidence(evidence);
  } catch (error) {
    return { ok: false, reason: 'send-resources-read-failed', message: safeErrorMessage(error) };
  }
}

function parseSendResourcesEvidence(evidence: SendResourcesEvidence): SendResourcesRead {
  const { context, header, summary, activeVillage, sendButton, deliveries } = evidence;
  // Splits off the class text, so that a refusal carries just the two flags its type declares.
  const { buildClass, ...found } = context;
  // Checked before any parsing, since on another page nearly every field would be null and look
  // like a send tab that is still loading.
  if (!found.building || !found.sendResources) {
    return { ok: false, reason: 'send-resources-context-not-confirmed', context: found };
  }
  const merchants = parseRatio(header.available);
  // Joins the two halves so that both rows go through the same ratio parser. "3" and "20" become
  // "3/20"; a missing half puts the word "null" there, which is no number.
  const [totalRow, merchantsRow] = [summary.total, summary.merchants].map(({ nominator, denominator }) =>
    parseRatio(`${nominator}/${denominator}`),
  );
  // The evidence is keyed by the page's names and the result by ours: `wood` is looked up under
  // "lumber".
  const amountsOf = (texts: SendResourcesEvidence['stock']) =>
    eachResource((key) => parseAmount(texts[PAGE_RESOURCE_NAMES[key]]));
  // The choices stand for 1, 2, 3 and so on by position. [false, true, false] gives index 1 and so
  // a count of 2; with none checked, -1 + 1 is 0, which becomes null.
  const deliveriesCount = deliveries.indexOf(true) + 1 || null;

  // The level comes from a class such as "level12", matched as a whole word. `usable` is the
  // smaller of two limits: 12 free in the header and 10 in the form give 10, and it is null unless
  // both were read. A capacity of 0 becomes null, so that it can't be used as a divisor. `stock`
  // is one set or null, while `amounts` may be null for single resources.
  return {
    ok: true,
    reason: null,
    marketplaceLevel: parseAmount(/(?:^|\s)level(\d+)(?:\s|$)/.exec(buildClass ?? '')?.[1]),
    merchants: {
      available: merchants?.nominator ?? null,
      total: merchants?.denominator ?? null,
      capacityPerMerchant: parseAmount(header.capacity) || null,
      formMerchantsDenominator: merchantsRow?.denominator ?? null,
      formTotalDenominator: totalRow?.denominator ?? null,
      usable: merchants && merchantsRow ? Math.min(merchants.nominator, merchantsRow.denominator) : null,
    },
    summary: { totalNominator: totalRow?.nominator ?? null, merchantsNominator: merchantsRow?.nominator ?? null },
    ownPlayerName: shownText(evidence.ownPlayerName) || null,
    activeVillage: {
      villageId: activeVillage.did?.trim() || null,
      x: parseTravianCoordinate(activeVillage.x),
      y: parseTravianCoordinate(activeVillage.y),
    },
    target: parseTarget(evidence.target),
    stock: asResourceSet(amountsOf(evidence.stock)),
    amounts: amountsOf(evidence.amounts),
    sendButton: {
      present: sendButton.present,
      disabled: sendButton.present ? hasClass(sendButton.className, 'disabled') : null,
    },
    deliveriesCount,
    singleDeliveryChecked: deliveriesCount === 1,
    ...parseDeliveryLists(evidence.groups),
  };
}

/**
 * An error message is kept just while the page marks an error or shows the validation, so text
 * sitting in a hidden box isn't reported. A missing result box counts as no error.
 */
function parseTarget(target: SendResourcesEvidence['target']): SendTarget {
  // A lone "-" stands where no arrival time is shown, so it is read as null below.
  const arrival = shownText(target.arrival) || null;
  return {
    x: typedCoordinate(target.x),
    y: typedCoordinate(target.y),
    rawX: target.x,
    rawY: target.y,
    playerName: shownText(target.playerName) || null,
    playerId: /\/profile\/(\d+)/.exec(target.playerHref ?? '')?.[1] ?? null,
    durationText: shownText(target.duration) || null,
    durationSeconds: parseDurationSeconds(target.duration),
    arrival: arrival === '-' ? null : arrival,
    hasError: target.hasError === true,
    errorMessage: target.hasError || target.validationShown ? shownText(target.validationText) || null : null,
  };
}
