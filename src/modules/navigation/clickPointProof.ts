import { VILLAGE_PARTS } from '../../game/frame.ts';
import type { Box, Locator, Point } from '../../utils/gamePage.ts';
import { readTarget } from '../../utils/hand/target.ts';
import { clamp } from '../../utils/numbers.ts';
import { isUsableBox } from './boxes.ts';
import { type ElementFacts, type PageProbe, probeElementsInPage } from './elements.page.ts';
import { numericAttributeOrMarker, safeClassTokens, safeTag } from './pageSummary.ts';

/** A press must open this slot of the village centre; without an expectation it must land on the target itself. */
export type SlotExpectation = {
  slotId: number;
  /** The building that the slot must hold; null for any. */
  expectedGid: number | null;
  expectEmpty?: boolean;
  /** The press must land on a shape that names the slot and its building itself. */
  requireLinkProof?: boolean;
};

export type PointHit = PageProbe['hits'][number];

export type PointHitSummary = {
  onTarget: boolean;
  tag: string | null;
  classes: string[];
  wrapperAid: string | null;
  provesSlot: boolean | null;
};

export type CountedHit = PointHitSummary & { count: number };

export type PointRefusal = { ok: false; samples: number; hits: CountedHit[]; reason?: 'probe-unreadable' };

/** `sample` is the accepted point's place in the list of the points probed, counted from 0. */
export type PointCheckResult = { ok: true; point: Point; sample: number; samples: number } | PointRefusal;

export type PointVerification = { ok: boolean; reason: 'probe-unreadable' | null; hit: PointHitSummary | null };

export type PointCheckOptions = { slot?: SlotExpectation; random?: () => number };

export const POINT_CHECK_RANDOM_SAMPLES = 8;
const POINT_CHECK_INNER_FRACTION = 0.6;
const SUMMARY_MAX_HITS = 3;

/** Finds a point in the box at which the page itself reports the target, or what opens the same slot. */
export async function findCheckedClickPoint(
  locator: Locator,
  box: Box | null,
  { slot, random = Math.random }: PointCheckOptions = {},
): Promise<PointCheckResult> {
  if (!isUsableBox(box)) return { ok: false, samples: 0, hits: [] };
  const check = await probePointCandidates(locator, candidateClickPoints(box, random), slot);
  if (!check.ok) return check;
  const { ok, point, sample, samples } = check;
  return { ok, point, sample, samples };
}

/** Asks the page about the chosen point once more: something may have come over it since. */
export async function verifyCheckedClickPoint(
  locator: Locator,
  point: Point,
  { slot }: Pick<PointCheckOptions, 'slot'> = {},
): Promise<PointVerification> {
  const hit = (await probeTarget(locator, [point]))?.hits[0];
  if (!hit) return { ok: false, reason: 'probe-unreadable', hit: null };
  return { ok: pointHitAccepted(hit, slot), reason: null, hit: summarizePointHit(hit, slot) };
}

export async function probePointCandidates(
  locator: Locator,
  points: readonly Point[],
  slot?: SlotExpectation,
): Promise<{ ok: true; point: Point; sample: number; samples: number; hit: PointHit } | PointRefusal> {
  const samples = points.length;
  const probe = await probeTarget(locator, points);
  if (!probe) return { ok: false, samples, hits: [], reason: 'probe-unreadable' };
  const sample = probe.hits.findIndex((hit) => pointHitAccepted(hit, slot));
  const point = points[sample];
  const hit = probe.hits[sample];
  if (!point || !hit) return { ok: false, samples, hits: summarizeDistinctHits(probe.hits, slot) };
  return { ok: true, point, sample, samples, hit };
}

/** Null when the page does not answer or the target is not a single element. */
async function probeTarget(locator: Locator, points: readonly Point[]): Promise<PageProbe | null> {
  const probe = await readTarget(locator, probeElementsInPage, { points, slot: VILLAGE_PARTS.buildingSlot });
  return probe?.targets.length === 1 ? probe : null;
}

/** Random points in the inner part of the box, then its middle. */
export function candidateClickPoints({ x, y, width, height }: Box, random: () => number): Point[] {
  const inset = (1 - POINT_CHECK_INNER_FRACTION) / 2;
  const drawn = () => inset + POINT_CHECK_INNER_FRACTION * random();
  return [
    ...Array.from({ length: POINT_CHECK_RANDOM_SAMPLES }, () => ({ x: x + width * drawn(), y: y + height * drawn() })),
    { x: x + width / 2, y: y + height / 2 },
  ];
}

export function pointHitAccepted({ element, onTarget }: PointHit, slot?: SlotExpectation): boolean {
  if (!slot) return onTarget;
  if (element?.wrapperAid !== String(slot.slotId)) return false;
  const isProven = linkProvesSlotIdentity(element.link, slot);
  if (slot.requireLinkProof) return isProven && isShapePath(element) && element.link?.own === true;
  return onTarget || isProven;
}

/** The link opens the slot, and nothing it says of the building speaks against the expectation. */
export function linkProvesSlotIdentity(
  link: ElementFacts['link'],
  { slotId, expectedGid, expectEmpty = false, requireLinkProof = false }: SlotExpectation,
): boolean {
  if (!anchorProvesSlot(link, slotId)) return false;
  if (link.hrefGid === null) return !requireLinkProof;
  if (expectEmpty) return link.hrefGid === 0;
  return expectedGid === null || link.hrefGid === expectedGid;
}

export function anchorProvesSlot(
  link: ElementFacts['link'],
  slotId: number,
): link is NonNullable<ElementFacts['link']> {
  if (!link?.buildPhp || !link.sameOrigin || link.hrefId !== slotId) return false;
  return link.dataAid === null || link.dataAid === String(slotId);
}

/** A part of a slot's drawn shape that takes presses. */
export function isShapePath({ tag, svgClasses, hasHandler }: ElementFacts): boolean {
  return tag === 'path' && hasHandler && svgClasses.includes('buildingShape');
}

export function summarizePointHit({ element, onTarget }: PointHit, slot?: SlotExpectation): PointHitSummary {
  return {
    onTarget,
    tag: element && safeTag(element.tag),
    classes: safeClassTokens(element?.classes ?? []),
    wrapperAid: numericAttributeOrMarker(element?.wrapperAid ?? null),
    provesSlot: slot ? linkProvesSlotIdentity(element?.link ?? null, slot) : null,
  };
}

export function summarizeDistinctHits(hits: readonly PointHit[], slot?: SlotExpectation): CountedHit[] {
  const distinct = new Map<string, CountedHit>();
  for (const hit of hits) {
    const summary = summarizePointHit(hit, slot);
    const key = JSON.stringify(summary);
    distinct.set(key, { ...summary, count: (distinct.get(key)?.count ?? 0) + 1 });
  }
  return [...distinct.values()].slice(0, SUMMARY_MAX_HITS);
}

export function unitRandom(random: () => number): number {
  const draw = random();
  return Number.isFinite(draw) ? clamp(draw, 0, 1) : 0;
}
