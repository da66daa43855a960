/*
 * Builds the context through which the market code reaches settings, villages, navigation and
 * messages, so that it needn't know the runtime's dependencies. Settings and permissions are
 * looked up on each call, so a change takes effect in the middle of a cycle. The one state kept
 * here is the list of villages found without a marketplace. `marketMode` and `gateReason` derive
 * from a context how far the market may act.
 */
import { activityFeed } from '../../../core/activityFeed.ts';
import { letGo } from '../../../utils/letGo.ts';
import { quietly } from '../../../utils/quietly.ts';
import { readOr } from '../../../utils/readOr.ts';
import { isHidden } from '../../villages/villageListMerge.ts';
import type { MarketContext, OffersHeldBack } from '../marketContext.ts';
import { MARKET_LOG, warn } from '../marketLog.ts';
import type { MarketMode } from '../settings/marketFields.ts';
import { MARKET_MODULE, type MarketRuntimeDeps } from './runtimeDeps.ts';

/**
 * Six hours, after which a village without a marketplace is worth another visit.
 */
const MARKETPLACE_ABSENT_RECHECK_MS = 6 * 3_600_000;

/** `onSwitched` hears of every village switch: null when it failed. */
export function createMarketContext(
  deps: MarketRuntimeDeps,
  onSwitched: (villageId: string | null) => void,
): MarketContext {
  const { config, pageLock, activity = activityFeed, now = Date.now, random = Math.random } = deps;
  // Village id to the time from which it may be checked again. It lives in memory, so a new
  // context starts with none.
  const absentMarketplaces = new Map<string, number>();
  // Falls back to false, so an unreadable permission counts as a refusal.
  const isExecutionAllowed = () => readOr(deps.isExecutionAllowed, false);

  return {
    ...deps.marketNavigation,
    now,
    random,
    isExecutionAllowed,
    isBotRunning: deps.isBotRunning,
    isMarketEnabled: () => config.market.enabled && isExecutionAllowed(),
    getSettings: () => config.market,
    // Empty until the villages are ready, so that no decision rests on a list that is still
    // incomplete.
    getOwnVillages: () => (deps.isVillagesReady() ? config.villages.filter((village) => !isHidden(village)) : []),
    hasHigherPriorityWaiter: () => pageLock.hasWaiterAbove('NORMAL'),
    hasCriticalWaiter: () => pageLock.hasWaiterAbove('HIGH'),
    async activateVillage(page, village) {
      const isActive = (await deps.activateVillageForWorker(page, village, MARKET_LOG)) !== null;
      // Reported before the result is returned, so the listener knows the active village by the
      // time the caller goes on.
      onSwitched(isActive ? village.id : null);
      return isActive;
    },
    noteAbsentMarketplace: (villageId) => void absentMarketplaces.set(villageId, now() + MARKETPLACE_ABSENT_RECHECK_MS),
    // Hands out a filtered copy. An expired entry drops out at its recheck time without being
    // deleted, and noting the village again overwrites it.
    absentMarketplaces: () => new Map([...absentMarketplaces].filter(([, recheckAtMs]) => recheckAtMs > now())),
    async observeStockBar(page) {
      // A failed observation becomes null, which `checkSendPageIdentity` answers with "unverified"
      // instead of an exception.
      const shown = await deps.observeLoadedVillagePage(page, { source: MARKET_MODULE }).catch(() => null);
      return shown && { villageId: shown.villageId, ...shown.resources };
    },
    publishMarketplaceRead: quietly((page, read) =>
      deps.onMarketplaceRead({ ...read, observedAtMs: now(), pageUrl: page.url() }),
    ),
    // Calling `notify` inside `then` turns a synchronous throw into a rejection, so both kinds of
    // failure end in the warning and the caller isn't held up.
    sendAlert: (text) => letGo(Promise.resolve(text).then(deps.notify), () => warn('Telegram alert failed.')),
    recordActivity: (event) => void activity.recordActivity({ module: MARKET_MODULE, ...event }),
  };
}

export function marketMode({ getSettings }: MarketContext): MarketMode {
  const { enabled, mode } = getSettings();
  // A disabled market reports 'dry-run' whatever mode is set, so code that asks for the mode alone
  // can't take it for live.
  return enabled ? mode : 'dry-run';
}

/** Why the market may not work now; null when it may. */
export function gateReason({ getSettings, isExecutionAllowed }: MarketContext): OffersHeldBack | null {
  // The switch is tested first, so a market that is off is reported as such even when execution
  // isn't allowed either.
  if (!getSettings().enabled) return 'market-off';
  return isExecutionAllowed() ? null : 'execution-not-allowed';
}
