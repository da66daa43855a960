/*
 * Serves the inactive-village finder and the scout queue from a generated world. One census feeds
 * both: the finder view filters it, and scout orders are planned against the part of it that
 * ofOwnWorld returns. Scout orders are kept in a queue made per call of farmCandidatesCommands,
 * and each queue command answers with its outcome and a snapshot of that queue. With no villages
 * the census counts as unavailable.
 */
import type { CommandTargets } from '../../src/control/commandObject.ts';
import { computeInactiveFinderView } from '../../src/modules/farm/inactive/finderView.ts';
import { isValidInactiveResponse } from '../../src/modules/farm/inactive/inactiveResponse.ts';
import { ofOwnWorld } from '../../src/modules/farm/inactive/ownWorld.ts';
import { ACCEPTED, createScoutQueue, refused, type ScoutOutcome } from '../../src/modules/farm/scout/scoutQueue.ts';
import { planScoutOrders } from '../../src/modules/farm/scout/scoutRequest.ts';
import { lazy } from '../../src/utils/lazy.ts';
import { censusOf, crowdOf } from '../../world/census.ts';
import { makeVillages } from './villages.ts';

/**
 * The census is made for this host, then validated and viewed against it, so all three uses have
 * to agree.
 */
const HOST = 'ts1.practice.travian.com';
const SETTINGS = { maxQueued: 10, pauseMinSeconds: 20, pauseMaxSeconds: 60 };
const LIMITS = { maxQueued: { min: 1, max: 50 }, pauseSeconds: { min: 5, max: 600 } };

/** The real finder over a made-up world, and a scout queue from which nobody sends. No villages, no control plane. */
export function farmCandidatesCommands(villageCount: number): CommandTargets {
  const ownVillages = makeVillages(villageCount).map(({ id, name, coordinates }) => ({ id, name, ...coordinates }));
  const queue = createScoutQueue({ getMaxQueued: () => SETTINGS.maxQueued });
  // The outcome is an argument and so is worked out first; the snapshot then already shows what
  // was just enqueued or cancelled.
  const answer = (outcome: ScoutOutcome) => ({ ...outcome, snapshot: { queue: queue.snapshot(), settings: SETTINGS } });
  // The player's own villages join the crowd as one resident. Their string ids become numeric vids
  // here, while ownVillages keeps the strings.
  const getResponse = lazy(() => {
    const villages = ownVillages.map(({ id, ...village }) => ({ vid: Number(id), ...village, population: [500] }));
    const residents = [{ uid: 2, name: 'Ada', allianceId: 100, tribe: 3, villages }, ...crowdOf(1_000)];
    const census: unknown = censusOf(residents, { host: HOST, now: Date.now() });
    // The census is typed unknown so that it has to pass the validator like a received answer. A
    // failed check, a status other than ready or a villageCount of 0 gives null, which the finder
    // reports as unavailable.
    return villageCount > 0 && isValidInactiveResponse(census, HOST) && census.status === 'ready' ? census : null;
  });

  return {
    getFarmInactiveFinder: ({ filters }) => ({
      data: {
        host: HOST,
        state: getResponse() ? 'ok' : 'unavailable',
        reason: null,
        refreshing: false,
        lastCheckedAt: null,
        lastSuccessAt: null,
        lastRegisteredAt: null,
        cachedReceivedAt: null,
      },
      view: computeInactiveFinderView({
        response: getResponse(),
        worldHost: HOST,
        ownVillages,
        filters,
        nowMs: Date.now(),
      }),
    }),
    openFarmInactiveTile: () => ({ ok: false, code: 'farm-inactive-practice' }),
    enqueueFarmScout(request) {
      // The planner returns a string when it refuses, and that string becomes the refusal's code;
      // otherwise it returns orders to enqueue together.
      const orders = planScoutOrders(request, ownVillages, ofOwnWorld(getResponse(), ownVillages));
      return answer(typeof orders === 'string' ? refused(orders) : queue.enqueueAll(orders));
    },
    cancelFarmScout: ({ id }) => answer(queue.cancel(id)),
    getFarmScoutStatus: () => answer(ACCEPTED),
    getFarmScoutSettings: () => ({ ok: true, settings: SETTINGS, limits: LIMITS }),
    setFarmScoutSettings: () => ({ ok: true, code: null, settings: SETTINGS, errors: {} }),
  };
}
