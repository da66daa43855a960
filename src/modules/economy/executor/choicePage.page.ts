/**
 * Reads the choice page from inside the browser: where a building's contract stands, what its
 * button would order, and what the page offers when no single contract is found. The functions are
 * handed to page evaluation, so they may use their arguments and browser globals but no helper
 * from the module around them. They return plain facts and leave the judgement to the caller. A
 * contract inside #build_list_soon counts as not eligible throughout.
 */
export type ConstructContractLocation = {
  buildPresent: boolean;
  eligibleCount: number;
  /** Repeated among the buildings that can't be built yet. */
  soonListCount: number;
  /** The place of the only eligible contract among all of its building. */
  index: number | null;
};

/** What a button's handler would do. Its text carries a checksum of the session and never leaves the page. */
export type ConstructActionIdentity = {
  handlerParsed: boolean;
  sameOrigin: boolean;
  dorf2: boolean;
  slotMatches: boolean;
  gidMatches: boolean;
  actionBuild: boolean;
  inSection1: boolean;
  insideSoonList: boolean;
};

/**
 * The contract facts that concern buttons come from the first eligible contract; with two of them,
 * the second one's buttons are not counted.
 */
export type ConstructionOptionFacts = {
  anchorsWithGidCount: number;
  contractContainerPresent: boolean;
  contractContainerCount: number;
  contractSoonListContainerCount: number;
  contractButtonCount: number;
  contractButtonCarriesSlotAndGid: boolean;
  categoryTabCount: number;
};

export type ConstructOrder = { slotId: number; gid: number };

/**
 * The index counts among all contracts, not among the eligible ones, because the caller applies it
 * to the same selector. With three contracts, the first two in the soon list, the result is index
 * 2, eligibleCount 1 and soonListCount 2.
 */
export function locateConstructContractInPage(contracts: Element[], build: string): ConstructContractLocation {
  const eligible = contracts.filter((contract) => !contract.closest('#build_list_soon'));
  return {
    buildPresent: document.querySelector(build) !== null,
    eligibleCount: eligible.length,
    soonListCount: contracts.length - eligible.length,
    index: eligible.length === 1 ? contracts.findIndex((contract) => eligible.includes(contract)) : null,
  };
}

export function readConstructActionIdentityInPage(
  found: Element | Element[],
  { slotId, gid }: ConstructOrder,
): ConstructActionIdentity | null {
  const button = Array.isArray(found) ? found[0] : found;
  if (!button) return null;
  const resolve = (address: string | undefined) => {
    try {
      // A relative address is resolved against the document's base. A malformed one makes the
      // constructor throw, which ends as null.
      return address === undefined ? null : new URL(address, document.baseURI);
    } catch {
      return null;
    }
  };
  const handler = button.getAttribute('onclick') ?? '';
  // Matches both location = '...' and location.href = "..."; the closing quote must be the same as
  // the opening one.
  const assignments = [...handler.matchAll(/\blocation(?:\.href)?\s*=\s*(['"])(.*?)\1/g)];
  // With two assignments it would be open which one takes effect, so any count but one leaves the
  // handler unparsed. All facts drawn from the address are then false.
  const url = assignments.length === 1 ? resolve(assignments[0]?.[2]) : null;
  return {
    handlerParsed: url !== null,
    sameOrigin: url?.origin === new URL(document.baseURI).origin,
    dorf2: /(^|\/)dorf2\.php$/.test(url?.pathname ?? ''),
    slotMatches: url?.searchParams.get('id') === String(slotId),
    gidMatches: url?.searchParams.get('gid') === String(gid),
    actionBuild: url?.searchParams.get('action') === 'build',
    inSection1: button.closest('.section1') !== null,
    insideSoonList: button.closest('#build_list_soon') !== null,
  };
}

export function readConstructionOptionsInPage(
  contracts: Element[],
  { slotId, gid, tabs }: ConstructOrder & { tabs: string },
): ConstructionOptionFacts {
  const eligible = contracts.filter((contract) => !contract.closest('#build_list_soon'));
  const buttons = [...(eligible[0]?.querySelectorAll('button') ?? [])];
  // The lookahead keeps slot 2 from matching id=21, and the leading ? or & keeps the end of gid=
  // from being read as id=. One button must carry both parameters.
  const parameters = [new RegExp(`[?&]id=${slotId}(?!\\d)`), new RegExp(`[?&](gid|a)=${gid}(?!\\d)`)];
  return {
    anchorsWithGidCount: document.querySelectorAll('a[href*="build.php?id="][href*="gid="]').length,
    contractContainerPresent: eligible.length > 0,
    contractContainerCount: eligible.length,
    contractSoonListContainerCount: contracts.length - eligible.length,
    contractButtonCount: buttons.length,
    contractButtonCarriesSlotAndGid: buttons.some((button) =>
      parameters.every((parameter) => parameter.test(button.getAttribute('onclick') ?? '')),
    ),
    categoryTabCount: document.querySelectorAll(tabs).length,
  };
}
