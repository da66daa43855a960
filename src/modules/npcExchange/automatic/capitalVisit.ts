/*
 * Carries out one automatic check of the capital and turns whatever happens into a result with a
 * status. The session, the active village and the stock are settled in that order, and a failure
 * at one of them ends the check. If the crop has reached its target, the net crop production
 * decides how much crop must remain, and the exchange itself is left to `runCapitalNpcExchange`.
 * The settings are read again along the way, since the owner may change them while the check is
 * running.
 */
import type { Config } from '../../../config/config.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { villageSwitches } from '../../market/settings/marketFields.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import { readCapitalStock } from '../dialog/reading.ts';
import { activateCapitalVillage, type CapitalWays } from '../exchange/capital.ts';
import type { RunCapitalNpcExchange } from '../exchange/capitalExchange.ts';
import type { NpcExchangeResult, NpcExchangeStep } from '../exchange/exchangeResult.ts';
import type { NpcConfig } from '../settings/npcSettings.ts';
import { computeNpcCropTarget } from './autoConfig.ts';
import type { CapitalReadingSources } from './capitalReading.ts';
import { endedEarly, log, type NpcAutoCycleResult, type NpcCheckStatus } from './workerState.ts';

export type CapitalVisitDeps = CapitalWays &
  Pick<CapitalReadingSources, 'getCapitalSnapshot'> & {
    config: NpcConfig & Pick<Config, 'market'>;
    navigation: Pick<Navigation, 'navigateToVillageView'>;
    runCapitalNpcExchange: RunCapitalNpcExchange;
    ensureSession: (page: GamePage, workerName: string) => Promise<boolean>;
    /** Shares what the loaded page shows of its village. */
    observeLoadedVillagePage: (page: GamePage, options: { source: string }) => Promise<{ ok: boolean }>;
  };

export type CapitalVisit = {
  page: GamePage;
  capitalVillageDid: string;
  /**
   * A function and not a value, since the answer may change during the visit; it is asked at the
   * start and handed on to the exchange.
   */
  isStillAllowed: () => boolean;
};

const NO_LONGER_ALLOWED = 'NPC is no longer allowed to run (stopped, OFF or inspection mode)';

/**
 * A step that is not listed here is told as 'failed'.
 */
const STATUS_BY_STEP: Partial<Record<NpcExchangeStep, NpcCheckStatus>> = {
  redeemed: 'executed',
  verified: 'prepared-unconfirmed',
  'skipped-below-threshold': 'skipped-below-threshold',
  'nothing-to-exchange': 'nothing-to-exchange',
  'daily-limit-reached': 'daily-limit-reached',
  'redeem-confirmation-unknown': 'redeem-confirmation-unknown',
  'not-allowed': 'disabled',
};

/** Looks at the capital's granary and exchanges when it is full enough; all in one hold of the page. */
export async function executeNpcAutoCycle(visit: CapitalVisit, deps: CapitalVisitDeps): Promise<NpcAutoCycleResult> {
  const { page, capitalVillageDid, isStillAllowed } = visit;
  // Asked before the page is touched, so a visit that is no longer wanted moves nothing in the
  // game.
  if (!isStillAllowed()) {
    log.info(`Skipped | Reason: ${NO_LONGER_ALLOWED}`);
    return endedEarly('disabled', 'npc-not-allowed-after-lock');
  }
  log.info(`Checking capital | DID: ${capitalVillageDid}`);
  if (!(await deps.ensureSession(page, '🪙 NPC AUTO'))) return endedEarly('failed', 'Game session recovery failed');
  // Has to come before the stock is read, or the figures could be those of another village.
  const activation = await activateCapitalVillage(page, capitalVillageDid, deps);
  if (!activation.success) return endedEarly('failed', activation.reason);
  const read = await readCapitalStock(page);
  if (!read.success) return endedEarly('failed', read.reason);

  const { crop, granaryCapacity, cropFillPercent } = read.stock;
  // A failure here doesn't end the check; it only shows in the result as `observationRecorded`.
  const observationRecorded = await recordReading(page, deps);
  const { minimumCropToExchange, cropFillPercentToExchange } = deps.config.npcExchange.auto;
  // The thresholds as they were at the reading go into the result, even if the owner changes them
  // before the exchange.
  const seen = { ...read.stock, minimumCropToExchange, cropFillPercentToExchange, observationRecorded };
  const fill = `Crop: ${crop} / ${granaryCapacity} | Fill: ${cropFillPercent.toFixed(1)}%`;
  log.info(`Stock | ${fill}`);
  // The owner may raise it until the last moment.
  const dueAt = () => computeNpcCropTarget(granaryCapacity, deps.config.npcExchange.auto);
  // At a capacity of 80000, a share of 90% and a minimum of 50000, the target is 72000: 71999 crop
  // is skipped, 72000 goes on.
  if (crop < dueAt()) {
    log.info(`Skipped | Minimum crop: ${minimumCropToExchange} | Required fill: ${cropFillPercentToExchange}%`);
    return { ...endedEarly('skipped-below-threshold', null), ...seen };
  }

  log.info(`Threshold reached | ${fill}`);
  // Looked up only now, because it may have to open other views, which a check below the threshold
  // is spared.
  const netCrop = await findNetCrop(page, capitalVillageDid, deps);
  // A capital that doesn't lose crop may be emptied to 0. One that does, or whose production is
  // unknown, has to keep some.
  const leastCropLeft = netCrop !== null && netCrop >= 0 ? 0 : leastCropOfHungry(netCrop, capitalVillageDid, deps);
  // The page may have been open since before the owner spent the crop; the merchant's dialog shows what is left.
  const run = await deps.runCapitalNpcExchange(page, {
    isStillAllowed: () => isStillAllowed() && crop >= dueAt(),
    dueAtCrop: dueAt(),
    leastCropLeft,
  });
  log.info(describeRun(run));
  // The exchange's own figures are added to those of the reading, so one result tells both what
  // was seen and what was done.
  const { success, step, failedCheck, originalSum, desiredResources, goldCost, goldCharged } = run;
  return {
    success,
    executed: true,
    status: STATUS_BY_STEP[step] ?? 'failed',
    step,
    failedCheck,
    reason: run.reason,
    ...seen,
    originalSum,
    desiredResources,
    goldCost,
    goldCharged,
    redeemed: run.redeemed,
  };
}

/** As much as the market would bring it again, where it is fed; else at least something. */
function leastCropOfHungry(
  netCrop: number | null,
  villageId: string,
  { config: { market } }: CapitalVisitDeps,
): number {
  // Production is negative here when it is known, so the minus makes it a need: at -500 an hour
  // and a target of 12 hours, 6000 crop stays. Without a live market that supplies this village,
  // or with the production unknown, it is 1.
  const isFed = market.enabled && market.mode === 'live' && villageSwitches(market, villageId).receive;
  return isFed && netCrop !== null ? -netCrop * market.starvationTargetHours : 1;
}

/** As somebody has read it lately, or else from the capital's fields. */
async function findNetCrop(page: GamePage, villageId: string, deps: CapitalVisitDeps): Promise<number | null> {
  const latest = () => deps.getCapitalSnapshot(villageId)?.production.netCrop ?? null;
  // Compared with null, since a production of 0 is a reading like any other.
  if (latest() !== null) return latest();
  // By way of the centre: fields that have stood open are as old as their document.
  for (const view of ['building', 'resource'] as const) {
    const opened = await deps.navigation.navigateToVillageView(page, view, { expectedVillageId: villageId });
    // Unknown is no failure of the check: the caller goes on and keeps the least amount of crop.
    if (!opened.ok) return null;
  }
  // Its answer isn't needed: what it records is meant to show up in the snapshot read next, and if
  // nothing does, the result is null.
  await recordReading(page, deps);
  return latest();
}

async function recordReading(page: GamePage, deps: CapitalVisitDeps): Promise<boolean> {
  // Recording is a side matter, so an error in it is logged and answered with false, and the
  // exchange can still go on.
  try {
    return (await deps.observeLoadedVillagePage(page, { source: 'npc' })).ok;
  } catch (error) {
    log.info(`Capital snapshot not recorded: ${safeErrorMessage(error)}`);
    return false;
  }
}

function describeRun({ success, step, reason, mode, goldCost }: NpcExchangeResult): string {
  // Failure is asked first, so that 'redeemed' is told as executed only for a run that succeeded.
  if (!success) return `Failed | Step: ${step} | Reason: ${reason}`;
  if (step === 'redeemed') return `Executed | Gold cost: ${goldCost}`;
  if (step === 'daily-limit-reached') return 'Skipped | Reason: daily Gold limit reached';
  if (step === 'skipped-below-threshold') return 'Skipped | Reason: less crop is left than the page had shown';
  if (step === 'nothing-to-exchange') return 'Skipped | Reason: an exchange would leave the crop due again';
  return `Prepared | Mode: ${mode} | Redeem skipped`;
}
