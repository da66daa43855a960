import { buildStarvationNoDonorAlert } from '../alertTexts.ts';
import {
  isReceiverSkip,
  MARKET_DONOR_SKIP,
  MARKET_SKIP,
  type MarketDecision,
  type MarketSkip,
} from '../decide/decisionTypes.ts';
import { URGENT_STARVATION_HOURS } from '../decide/starvingVillages.ts';
import { type MarketVillageInput, starvationHoursLeft, stockLeft } from '../decide/villageInput.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import { villageLabel, warn } from '../marketLog.ts';

export type AlertStarvation = (
  decision: MarketDecision,
  villages: readonly MarketVillageInput[],
  journal: readonly MarketJournalEntry[],
  nowMs: number,
) => void;

/** Tells the owner once for each need that a village starves and nobody can feed it. */
export function createStarvationAlerts(sendAlert: (text: string) => void): AlertStarvation {
  const starvationAlerted = new Map<string, number>();

  return function alertStarvationWithoutDonor({ needState, skips }, villages, journal, nowMs) {
    for (const village of villages) {
      const { id, name, netCrop } = village;
      const need = needState.get(id);
      const hoursLeft = starvationHoursLeft({ netCrop, stock: stockLeft(village, journal, nowMs) });
      const isUnfed = skips.some((skip) => skip.receiverId === id && leavesUnfed(skip, hoursLeft));
      if (need?.reason !== 'starvation' || !isUnfed || starvationAlerted.get(id) === need.firstSeenAt) continue;
      starvationAlerted.set(id, need.firstSeenAt);
      warn(`Starvation in ${villageLabel(village)} and no donor; alerting once for this need.`);
      sendAlert(buildStarvationNoDonorAlert({ receiverName: name, receiverId: id, hoursLeft, netCrop }));
    }
  };
}

/** A donor that only rests between two deliveries is asked again within minutes, and most attacks end in time. */
function leavesUnfed(skip: MarketSkip, hoursLeft: number | null): boolean {
  if (!isReceiverSkip(skip)) return false;
  if (skip.code === MARKET_SKIP.INCOMING_ATTACK) return hoursLeft !== null && hoursLeft < URGENT_STARVATION_HOURS;
  return skip.code === MARKET_SKIP.NO_DONOR && skip.wakeCode !== MARKET_DONOR_SKIP.DONOR_GAP;
}
