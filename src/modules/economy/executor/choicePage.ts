/*
 * Connects the choice page's in-page readers with the executor: it runs them, judges their facts
 * and words the refusal. A construction first locates the contract; if there is no single one,
 * refuseMissingContract reads the page once more for evidence. If there is one, the identity of
 * its button is read and judged apart, so that the caller can store the facts with a refusal.
 */
import { BUILD_PAGE, offeredBuilding } from '../../../game/buildPage.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { readTarget } from '../../../utils/hand/target.ts';
import { sanitizeUrlForEvidence } from '../reading/pageAddress.ts';
import {
  type ConstructActionIdentity,
  type ConstructContractLocation,
  type ConstructionOptionFacts,
  type ConstructOrder,
  locateConstructContractInPage,
  readConstructActionIdentityInPage,
  readConstructionOptionsInPage,
} from './choicePage.page.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE, type ExecutorCode } from './executorCodes.ts';
import { type ExecutorRefusal, refusal } from './executorResult.ts';

/**
 * Null marks a fact that could not be read and keeps it apart from a count of 0. The Record type
 * demands an entry for each fact added later.
 */
const UNREAD_OPTIONS: Record<keyof ConstructionOptionFacts, null> = {
  anchorsWithGidCount: null,
  contractContainerPresent: null,
  contractContainerCount: null,
  contractSoonListContainerCount: null,
  contractButtonCount: null,
  contractButtonCarriesSlotAndGid: null,
  categoryTabCount: null,
};

/**
 * Null means that the read itself failed. A page that was read but has no single contract gives a
 * location whose index is null.
 */
export function locateConstructContract(page: GamePage, gid: number): Promise<ConstructContractLocation | null> {
  return page.$$eval(offeredBuilding(gid), locateConstructContractInPage, BUILD_PAGE.build).catch(() => null);
}

export function readConstructActionIdentity(
  button: Locator,
  order: ConstructOrder,
): Promise<ConstructActionIdentity | null> {
  return readTarget(button, readConstructActionIdentityInPage, order);
}

/** The button orders this building on this slot, and nothing else. */
export function constructActionIdentityHolds(identity: ConstructActionIdentity | null): boolean {
  if (!identity) return false;
  // The soon list is the one fact that must be false. The rest must all be true, so a fact added
  // to the type becomes a requirement here unless it is taken out as well.
  const { insideSoonList, ...required } = identity;
  return !insideSoonList && Object.values(required).every(Boolean);
}

/** Why the page has no single contract of the building, with what it shows instead. */
export async function refuseMissingContract(
  page: GamePage,
  order: ConstructOrder,
  located: ConstructContractLocation | null,
): Promise<ExecutorRefusal> {
  // This is a second read, so its counts can differ from those in located if the page changed in
  // between. A failure here costs evidence but not the refusal.
  const options = await page
    .$$eval(offeredBuilding(order.gid), readConstructionOptionsInPage, { ...order, tabs: BUILD_PAGE.tabs })
    .catch(() => UNREAD_OPTIONS);
  return refusal(resolveMissingConstructOptionCode(located), {
    ...order,
    buildContainerPresent: located?.buildPresent ?? null,
    eligibleContractCount: located?.eligibleCount ?? null,
    soonListContractCount: located?.soonListCount ?? null,
    ...options,
    urlPath: sanitizeUrlForEvidence(page.url()),
  });
}

/**
 * Several eligible contracts outrank the soon list. With none eligible and one in the soon list
 * the prerequisites are pending; a location that could not be read counts as not found.
 */
function resolveMissingConstructOptionCode(located: ConstructContractLocation | null): ExecutorCode {
  if (located && located.eligibleCount > 1) return CODE.CONSTRUCTION_OPTION_AMBIGUOUS;
  return located?.soonListCount ? CODE.CONSTRUCTION_OPTION_PREREQUISITES_PENDING : CODE.CONSTRUCTION_OPTION_NOT_FOUND;
}
