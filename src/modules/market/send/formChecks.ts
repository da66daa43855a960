/*
 * Judges what the send form shows, without touching the page. `judgeTarget` and `exceedsDonorPage`
 * serve the steps before the amounts are typed; `formMismatch` compares the filled form with the
 * whole expected send and uses the same target checks again. They answer with a refusal or a code
 * instead of throwing.
 */
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { Load } from '../decide/amounts.ts';
import type { SendPage, SendResourcesRead, SendTarget } from '../page/sendPage.ts';
import { MARKET_SEND_CODE, type SendRefusal } from './sendOutcome.ts';

/** The send that the form must show. */
export type ExpectedForm = { place: Coordinates; ownPlayerName: string; durationSec: number; load: Load };

export function showsPlace({ x, y }: SendTarget, place: Coordinates): boolean {
  return x === place.x && y === place.y;
}

/** The travel time to a village of the own player, or why this is none. */
export function judgeTarget(target: SendTarget, ownPlayerName: string): number | SendRefusal {
  if (target.hasError) return { code: MARKET_SEND_CODE.TARGET_ERROR, message: target.errorMessage };
  if (target.playerName !== ownPlayerName) {
    return { code: MARKET_SEND_CODE.TARGET_PLAYER_MISMATCH, shown: target.playerName };
  }
  // `??` lets a duration of 0 through; only a missing one is refused.
  return target.durationSeconds ?? { code: MARKET_SEND_CODE.DURATION_UNKNOWN };
}

export function exceedsDonorPage({ resources, total, merchants }: Load, page: SendPage): SendRefusal | null {
  const { stock } = page;
  const { usable: usableMerchants, capacityPerMerchant: merchantCapacity } = page.merchants;
  const isInStock = stock !== null && RESOURCE_KEYS.every((key) => resources[key] <= stock[key]);
  // Both limits must hold: two merchants with 700 each carry 1,400, too little for 1,500. Unknown
  // numbers count as 0, so they refuse a load.
  const isCarried = merchants <= (usableMerchants ?? 0) && total <= (usableMerchants ?? 0) * (merchantCapacity ?? 0);
  if (isInStock && isCarried) return null;
  const detail = { resources, total, merchants, stock, usableMerchants, merchantCapacity };
  return { code: MARKET_SEND_CODE.EXCEEDS_DONOR_PAGE, detail };
}

/** Null when a press would make exactly this send, once, and its proof could be read. */
export function formMismatch(read: SendResourcesRead, expected: ExpectedForm): string | null {
  if (!read.ok) return MARKET_SEND_CODE.PAGE_UNREADABLE;
  const { place, ownPlayerName, durationSec, load } = expected;
  const { target, amounts, summary } = read;
  // One comparison covers error, player and time: a refusal is an object and so differs from any
  // number, and 601 seconds differ from 600.
  if (!showsPlace(target, place) || judgeTarget(target, ownPlayerName) !== durationSec) {
    return MARKET_SEND_CODE.TARGET_CHANGED;
  }
  // An empty field reads as null and agrees with an amount of 0.
  if (RESOURCE_KEYS.some((key) => (amounts[key] ?? 0) !== load.resources[key])) return MARKET_SEND_CODE.AMOUNT_MISMATCH;
  if (summary.totalNominator !== load.total || summary.merchantsNominator !== load.merchants) {
    return MARKET_SEND_CODE.SUMMARY_MISMATCH;
  }
  if (!read.singleDeliveryChecked) return MARKET_SEND_CODE.DELIVERIES_NOT_SINGLE;
  // Null, as for a button that is not there, is refused like a disabled one.
  if (read.sendButton.disabled !== false) return MARKET_SEND_CODE.SEND_DISABLED;
  return read.outgoing?.readable ? null : MARKET_SEND_CODE.OUTGOING_UNREADABLE;
}
