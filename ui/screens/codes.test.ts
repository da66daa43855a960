/*
 * Checks that the codes the hero and market modules can report are put into words on screen. Each
 * family pairs one describing function with the code tables it has to cover, and one parameterised
 * test runs over the families. The tables are imported from the modules themselves, so a code
 * added there is tested without a change here.
 */
import { expect, test } from 'vitest';
import { ADVENTURE_SKIP } from '../../src/modules/hero/adventures/adventureChoice.ts';
import { DECISION_CODE, SIM_GATE_CODE } from '../../src/modules/hero/decision/decisionCodes.ts';
import { LIVE_GATE_CODE } from '../../src/modules/hero/gate/liveGate.ts';
import { HERO_PAGE_CODE, HERO_PAGE_REASON } from '../../src/modules/hero/heroPage/heroPageCodes.ts';
import { DISCOVERY_CODE, FRESH_READ_CODE } from '../../src/modules/hero/oases/discoveryCodes.ts';
import { RUNTIME_CODE } from '../../src/modules/hero/runtime/runtimeTypes.ts';
import { HERO_SEND_REASON } from '../../src/modules/hero/send/sendResult.ts';
import { HERO_SIMULATOR_REASON } from '../../src/modules/hero/simulator/simulatorCodes.ts';
import { MARKET_SKIP } from '../../src/modules/market/decide/decisionTypes.ts';
import type { MarketCycleResult } from '../../src/modules/market/marketStatusTypes.ts';
import { MARKET_OFFER_REASON } from '../../src/modules/market/offers/offerDecision.ts';
import { MARKET_OFFER_CODE } from '../../src/modules/market/offers/tab/offerAttempt.ts';
import { OFFER_READ_FAILURE } from '../../src/modules/market/offers/tab/offerTabRead.ts';
import { MARKET_NAVIGATION_CODE } from '../../src/modules/market/page/marketNavigation.ts';
import { SEND_PAGE_IDENTITY_CODE } from '../../src/modules/market/page/sendPageIdentity.ts';
import { MARKET_SEND_CODE } from '../../src/modules/market/send/sendOutcome.ts';
import { heroCodeText } from './hero/model/texts.ts';
import { describeCycleResult } from './market/status/stateLines.ts';
import { codeText, offerCodeText } from './market/status/words.ts';

/**
 * The statuses exist as a type alone, which leaves nothing to loop over at run time. The mapped
 * type ties this table to that union: a status left out, or a value that differs from its key,
 * does not type-check.
 */
const CYCLE_ENDS: { [Status in MarketCycleResult['status']]: Status } = {
  decided: 'decided',
  'read-budget-exhausted': 'read-budget-exhausted',
  yielded: 'yielded',
  failed: 'failed',
  disabled: 'disabled',
  stopped: 'stopped',
  cancelled: 'cancelled',
  'already-queued': 'already-queued',
  'session-unavailable': 'session-unavailable',
  'journal-unreadable': 'journal-unreadable',
  'dodge-reserved': 'dodge-reserved',
};

/** What the hero's steps tell each other and never store. */
const NEVER_SHOWN = /^(DECISION_NOT_DUE|resource-view-.*)$/;

/**
 * Each row holds the name for the test title, the describing function and its tables. A new table
 * belongs in the row of the function that words it on screen, since transfers and offers are
 * worded by different ones.
 */
const FAMILIES: [string, (code: string) => string, Record<string, string>[]][] = [
  ['a market cycle', (status) => describeCycleResult({ status }), [CYCLE_ENDS]],
  ['a transfer', codeText, [MARKET_SKIP, MARKET_SEND_CODE, SEND_PAGE_IDENTITY_CODE]],
  ['an offer', offerCodeText, [MARKET_OFFER_REASON, MARKET_OFFER_CODE, OFFER_READ_FAILURE, MARKET_NAVIGATION_CODE]],
  ['a decision of the hero', heroCodeText, [DECISION_CODE, SIM_GATE_CODE, LIVE_GATE_CODE, ADVENTURE_SKIP]],
  ['a stop of the hero', heroCodeText, [DISCOVERY_CODE, FRESH_READ_CODE, RUNTIME_CODE, HERO_PAGE_CODE]],
  ["a refusal on the hero's pages", heroCodeText, [HERO_SEND_REASON, HERO_SIMULATOR_REASON, HERO_PAGE_REASON]],
];

test.each(FAMILIES)('every code of %s has words', (_, describe, tables) => {
  // Takes the values, not the keys, because the values are what gets reported. DECISION_NOT_DUE
  // and whatever begins with resource-view- drop out here and may stay without words.
  const codes = tables.flatMap((table) => Object.values(table)).filter((code) => !NEVER_SHOWN.test(code));
  // A describer that hands the code back unchanged counts as having no words for it. Comparing the
  // leftovers with an empty list, not their number with zero, makes a failure name the codes.
  expect(codes.filter((code) => describe(code) === code)).toEqual([]);
});
