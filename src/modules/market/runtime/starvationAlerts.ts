import { buildCropEndAlert, buildStarvationNoDonorAlert } from '../alertTexts.ts';
import { withCropUnderWay } from '../decide/cropUnderWay.ts';
import { isReceiverSkip, MARKET_SKIP, type MarketDecision } from '../decide/decisionTypes.ts';
import { lastLandingSettledAt } from '../decide/journalReadings.ts';
import { URGENT_STARVATION_HOURS } from '../decide/starvingVillages.ts';
import { type MarketVillageInput, starvationHoursLeft, stockLeft } from '../decide/villageInput.ts';
import type { MarketJournalEntry } from '../journal/journalEntry.ts';
import { villageLabel, warn } from '../marketLog.ts';
import type { MarketMode } from '../settings/marketFields.ts';

/** At the end of a cycle: what it has sent counts as food. */
export type AlertStarvation = (
  decision: MarketDecision,
  villages: readonly MarketVillageInput[],
  journal: readonly MarketJournalEntry[],
  moment: { nowMs: number; mode: MarketMode },
) => void;

/** Tells the owner of a hungry village that nobody can feed, or that nobody feeds in time. */
export function createStarvationAlerts(sendAlert: (text: string) => void): AlertStarvation {
  /** By village, for how many hours it had crop when the owner was told. */
  const told = new Map<string, number>();

  return function alertStarvation({ needState, skips, reads }, villages, journal, { nowMs, mode }) {
    for (const village of villages) {
      const { id, name, netCrop } = village;
      const stock = stockLeft(village, journal, nowMs);
      const fed = stock && withCropUnderWay(village, stock, journal, { nowMs });
      const hoursLeft = starvationHoursLeft({ stock: fed, netCrop }) ?? Infinity;
      const isUrgent = hoursLeft < URGENT_STARVATION_HOURS;
      const toldAt = told.get(id) ?? Infinity;
      // It has got crop since: another hunger is news.
      if (hoursLeft > toldAt + URGENT_STARVATION_HOURS) told.delete(id);

      const skip = skips.filter(isReceiverSkip).findLast(({ receiverId }) => receiverId === id);
      const hasNoDonor = skip?.code === MARKET_SKIP.NO_DONOR && skip.reason === 'starvation' && reads.length === 0;
      // Its turn comes within minutes, or something has just landed that its stock may not show yet.
      const isServedSoon =
        (needState.get(id)?.notBeforeMs ?? nowMs) > nowMs || lastLandingSettledAt(journal, id, nowMs) === nowMs;
      const isNews = !told.has(id) || (isUrgent && toldAt >= URGENT_STARVATION_HOURS);
      if (!isNews || !(hasNoDonor || (isUrgent && !isServedSoon))) continue;

      told.set(id, hoursLeft);
      const hunger = { receiverName: name, receiverId: id, hoursLeft, netCrop };
      if (hasNoDonor) {
        warn(`Starvation in ${villageLabel(village)} and no donor; alerting once for this need.`);
        sendAlert(buildStarvationNoDonorAlert(hunger));
      } else {
        warn(`Crop in ${villageLabel(village)} ends within the hour and none comes in time; alerting once.`);
        sendAlert(buildCropEndAlert({ ...hunger, code: skip?.code ?? (mode === 'dry-run' ? mode : null) }));
      }
    }
  };
}
