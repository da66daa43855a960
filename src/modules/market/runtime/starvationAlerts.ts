import { buildStarvationNoDonorAlert } from '../alertTexts.ts';
import {
  isReceiverSkip,
  MARKET_DONOR_SKIP,
  MARKET_SKIP,
  type MarketDecision,
  type MarketSkip,
} from '../decide/decisionTypes.ts';
import { type MarketVillageInput, starvationHoursLeft } from '../decide/villageInput.ts';
import { villageLabel, warn } from '../marketLog.ts';

export type AlertStarvation = (decision: MarketDecision, villages: readonly MarketVillageInput[]) => void;

/** Tells the owner once for each need that a village starves and nobody can feed it. */
export function createStarvationAlerts(sendAlert: (text: string) => void): AlertStarvation {
  const starvationAlerted = new Map<string, number>();

  return function alertStarvationWithoutDonor({ needState, skips }, villages) {
    for (const village of villages) {
      const { id, name, netCrop } = village;
      const need = needState.get(id);
      const isUnfed = skips.some((skip) => skip.receiverId === id && hasNoDonor(skip));
      if (need?.reason !== 'starvation' || !isUnfed || starvationAlerted.get(id) === need.firstSeenAt) continue;
      starvationAlerted.set(id, need.firstSeenAt);
      warn(`Starvation in ${villageLabel(village)} and no donor; alerting once for this need.`);
      const hoursLeft = starvationHoursLeft(village);
      sendAlert(buildStarvationNoDonorAlert({ receiverName: name, receiverId: id, hoursLeft, netCrop }));
    }
  };
}

/** A donor that only rests between two deliveries is asked again within minutes. */
function hasNoDonor(skip: MarketSkip): boolean {
  return isReceiverSkip(skip) && skip.code === MARKET_SKIP.NO_DONOR && skip.wakeCode !== MARKET_DONOR_SKIP.DONOR_GAP;
}
