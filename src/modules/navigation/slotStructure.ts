import { VILLAGE_PARTS } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { readTarget } from '../../utils/hand/target.ts';
import { anchorProvesSlot, isShapePath, linkProvesSlotIdentity, type SlotExpectation } from './clickPointProof.ts';
import { type ElementFacts, probeElementsInPage } from './elements.page.ts';
import { noneOf } from './mismatch.ts';
import { numericAttributeOrMarker, safeClassTokens } from './pageSummary.ts';
import type { SlotCandidateProbe } from './slotTarget.ts';

/** One element that the village centre draws for a slot, with everything inside it. */
export type SlotWrapper = ElementFacts & { inside: ElementFacts[] };

/** What was found out about candidates, by their place in their set. */
export type CandidateProbes = ReadonlyMap<number, SlotCandidateProbe>;

export const SUMMARY_MAX_CANDIDATES = 8;

const SLOT_CLASS = VILLAGE_PARTS.buildingSlot.slice(1);

/** The sets of a slot's elements that can be pressed. */
export function slotSelectors(slotId: number) {
  const wrapper = `${VILLAGE_PARTS.buildingSlot}[data-aid="${slotId}"]`;
  return { wrapper, anchors: `${wrapper} a`, paths: `${wrapper} svg.buildingShape path[onclick]` };
}

/** All that the page draws for a slot, read at one moment; null when the page does not answer. */
export async function readSlotWrappers(page: GamePage, slotId: number): Promise<SlotWrapper[] | null> {
  const { wrapper } = slotSelectors(slotId);
  const elements = await readElements(page, `${wrapper}, ${wrapper} *`);
  return elements && groupByWrapper(elements);
}

export async function readElements(page: GamePage, selector: string): Promise<ElementFacts[] | null> {
  const probe = await readTarget(page.locator(selector), probeElementsInPage, {
    points: [],
    slot: VILLAGE_PARTS.buildingSlot,
  });
  return probe?.targets ?? null;
}

/** Takes the elements in document order, in which each wrapper is followed by what it holds. */
export function groupByWrapper(elements: readonly ElementFacts[]): SlotWrapper[] {
  const wrappers: SlotWrapper[] = [];
  for (const element of elements) {
    if (element.classes.includes(SLOT_CLASS)) wrappers.push({ ...element, inside: [] });
    else wrappers.at(-1)?.inside.push(element);
  }
  return wrappers;
}

export function anchorsOf({ inside }: SlotWrapper): ElementFacts[] {
  return inside.filter(({ tag }) => tag === 'a');
}

export function pathsOf({ inside }: SlotWrapper): ElementFacts[] {
  return inside.filter(isShapePath);
}

/** The places of those whose link opens the slot. */
export function placesThatProve(links: readonly ElementFacts[], slotId: number): number[] {
  return links.flatMap(({ link }, place) => (anchorProvesSlot(link, slotId) ? place : []));
}

/** What links and shapes of a slot say against it: other slots, other numbers, other buildings. */
export function linkChecks(links: readonly ElementFacts[], slot: SlotExpectation) {
  const { slotId } = slot;
  const elsewhere = links.filter(({ link }) => link?.buildPhp && link.hrefId !== null && link.hrefId !== slotId);
  const misnumbered = links.filter(({ dataAid }) => dataAid !== null && dataAid !== String(slotId));
  const misbuilt = links.filter(({ link }) => anchorProvesSlot(link, slotId) && !linkProvesSlotIdentity(link, slot));
  return {
    href: noneOf(elsewhere.map(({ link }) => link?.hrefId)),
    anchorDataAid: noneOf(misnumbered.map(({ dataAid }) => numericAttributeOrMarker(dataAid))),
    hrefGid: noneOf(misbuilt.map(({ link }) => link?.hrefGid)),
  };
}

export function summarizePath(path: ElementFacts, index: number, probes?: CandidateProbes) {
  return {
    index,
    svgClasses: safeClassTokens(path.svgClasses),
    groupClasses: safeClassTokens(path.groupClasses),
    ...summarizeLink(path),
    ...summarizeProbe(probes?.get(index)),
  };
}

export function summarizeLink({ link }: Pick<ElementFacts, 'link'>) {
  const { buildPhp = false, sameOrigin = false, hrefId = null, hrefGid = null } = link ?? {};
  return { buildPhp, sameOrigin, hrefId, hrefGid };
}

export function summarizeProbe({ visible, box, size }: Partial<SlotCandidateProbe> = {}) {
  return { visible: visible ?? null, box: box ?? null, size: size ?? null };
}
