/*
 * Builds ready-made market data for tests: a fixed time, villages, a send page and the input for
 * one decision. The builders fit together, since the decision input is made of the villages and
 * pages built here. A test passes only the fields it cares about, and these replace the defaults.
 */
import { marketDefaults } from '../../config/market.ts';
import type { MarketDecisionInput } from './decide/decisionTypes.ts';
import type { MarketVillageInput } from './decide/villageInput.ts';
import type { SendPageGroup } from './page/deliveryLists.ts';
import type { MarketplaceRead } from './page/marketplaceRead.ts';
import type { SendPage, SendPageMerchants } from './page/sendPage.ts';
import { noResources, type ResourceSet } from './resourceSet.ts';

/**
 * Noon UTC on 1 January 2030; a fixed time keeps expected dates and ages the same on every run.
 */
export const NOW = Date.UTC(2030, 0, 1, 12);
export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;

export const goods = (some: Partial<ResourceSet>): ResourceSet => ({ ...noResources(), ...some });

export const PLENTY: ResourceSet = { wood: 9_000, clay: 9_000, iron: 9_000, crop: 9_000 };

/** A rich village, as far east as its id says. */
export function village(id: string, changes: Partial<MarketVillageInput> = {}): MarketVillageInput {
  // A nested object in the changes, such as build or capacity, replaces the default whole, so it
  // has to be given in full.
  return {
    id,
    name: `V${id}`,
    x: Number(id),
    y: 0,
    stock: PLENTY,
    netCrop: 100,
    incomingAttackEarliestMs: null,
    stockObservedAt: new Date(NOW).toISOString(),
    capacity: { warehouse: 10_000, granary: 10_000 },
    build: { isBuildOn: true, hasActiveTask: false, headTaskId: null, blockedShortfall: null, nextTaskCost: null },
    ...changes,
  };
}

/** Five hours of crop left, 700 short of twelve. */
export const STARVING = { netCrop: -100, stock: goods({ crop: 500 }) };

/** A list of transports to (1|0). */
export function transports(...loads: ResourceSet[]): SendPageGroup {
  const routes = loads.map((resources) => ({
    kind: 'transport' as const,
    coordinates: { x: 1, y: 0 },
    villageName: null,
    runs: 1,
    readable: true,
    resources,
    resourcesMissingAsZero: resources,
    arrivalInSeconds: 600,
    arrivalTime: null,
  }));
  // The same array serves as routes and as transports, as this list has no returns. Without loads
  // it is still a readable list, just with no routes.
  return {
    title: null,
    totalCount: null,
    empty: false,
    expectedTotal: null,
    readable: true,
    routes,
    transports: routes,
    returns: [],
  };
}

/**
 * The merchants argument is merged into the defaults, but a merchants field in changes comes later
 * and replaces the merged result.
 */
export function sendPage(changes: Partial<SendPage> = {}, merchants: Partial<SendPageMerchants> = {}): SendPage {
  return {
    ok: true,
    reason: null,
    marketplaceLevel: 5,
    ownPlayerName: 'Ada',
    stock: PLENTY,
    merchants: {
      available: 5,
      total: 5,
      usable: 5,
      capacityPerMerchant: 1_000,
      formMerchantsDenominator: 5,
      formTotalDenominator: 5_000,
      ...merchants,
    },
    summary: { totalNominator: 0, merchantsNominator: 0 },
    activeVillage: { villageId: '2', x: 2, y: 0 },
    target: {
      x: null,
      y: null,
      rawX: '',
      rawY: '',
      playerName: null,
      playerId: null,
      durationText: null,
      durationSeconds: null,
      arrival: null,
      hasError: false,
      errorMessage: null,
    },
    amounts: { wood: null, clay: null, iron: null, crop: null },
    sendButton: { present: true, disabled: false },
    deliveriesCount: 1,
    singleDeliveryChecked: true,
    incoming: null,
    outgoing: transports(),
    ...changes,
  };
}

export const present = (page = sendPage()): MarketplaceRead => ({ status: 'present', wayIn: 'quick-link', page });

/** Village 1 starves and has waited long enough; 2 and 3 are rich, and have been read. */
export function decisionInput(changes: Partial<MarketDecisionInput> = {}): MarketDecisionInput {
  // Village 3 is listed before village 2 although it is farther from village 1 (two fields against
  // one), so order in the list and distance disagree.
  return {
    nowMs: NOW,
    observationNowMs: NOW,
    // The lowest value a draw can give, so that random parts are the same each time.
    random: () => 0,
    settings: marketDefaults(),
    journal: [],
    villages: [village('1', STARVING), village('3'), village('2')],
    pageReads: new Map([
      ['2', present()],
      ['3', present()],
    ]),
    needState: new Map([['1', { reason: 'starvation', firstSeenAt: NOW - HOUR, notBeforeMs: NOW }]]),
    knownAbsentMarketplaces: [],
    donorCooldowns: new Map(),
    attackDataAvailable: true,
    liveMode: true,
    ...changes,
  };
}
