/*
 * Tests the proofs made around a press on a village slot, using hand-built element facts and no
 * browser. Small builders make wrappers, links and shapes, and groupByWrapper turns flat lists of
 * them into slots, just as it does for elements read from a page. The tables then cover which
 * point may be pressed, what speaks against a slot's identity and which type a wall has. The
 * remaining tests cover the summaries, the candidate points and the handlers beside a wall's
 * shape.
 */
import { expect, test } from 'vitest';
import { summarizeCitySlotStructure, verifyCitySlotIdentity } from './citySlotIdentity.ts';
import {
  candidateClickPoints,
  type PointHit,
  pointHitAccepted,
  type SlotExpectation,
  summarizeDistinctHits,
} from './clickPointProof.ts';
import type { ElementFacts } from './elements.page.ts';
import { headerClickCandidatePoints } from './headerClick.ts';
import { groupByWrapper } from './slotStructure.ts';
import { otherHandlers, resolveWallGid, verifyWallSlotIdentity } from './wallIdentity.ts';

const PALISADE = 33;

/**
 * A neutral element: no link, no handler and no slot, so a test names only the facts it depends
 * on.
 */
const element = (facts: Partial<ElementFacts>): ElementFacts => ({
  tag: 'div',
  svg: false,
  classes: [],
  svgClasses: [],
  groupClasses: [],
  dataAid: null,
  dataGid: null,
  dataLevel: null,
  hasHandler: false,
  wrapperAid: null,
  link: null,
  ...facts,
});
/**
 * Leaving out hrefGid means that the link names no building, which differs from 0: a link with 0
 * is what the empty slot's row uses.
 */
const leadsTo = (hrefId: number, hrefGid: number | null = null): ElementFacts['link'] => {
  return { buildPhp: true, sameOrigin: true, hrefId, hrefGid, dataAid: null, own: true };
};
/**
 * Attributes hold text, so the numbers become strings here. A null gid stands for a missing
 * data-gid.
 */
const wrapper = (aid: number, gid: number | null, facts: Partial<ElementFacts> = {}) =>
  element({ classes: ['buildingSlot'], dataAid: `${aid}`, dataGid: gid === null ? null : `${gid}`, ...facts });
const level = (aid: number, link: ElementFacts['link']) =>
  element({ tag: 'a', classes: ['level'], dataAid: `${aid}`, dataLevel: '3', link });
/**
 * Shapes carry a handler unless told otherwise; the last test relies on this to show that the
 * shape's own handler is not listed.
 */
const shape = (link: ElementFacts['link'], facts: Partial<ElementFacts> = {}) =>
  element({ tag: 'path', svg: true, svgClasses: ['buildingShape'], hasHandler: true, link, ...facts });
const emptyLink = (aid: number) => element({ tag: 'a', classes: ['emptyBuildingSlot'], link: leadsTo(aid) });

const warehouse: SlotExpectation = { slotId: 25, expectedGid: 10 };
const free: SlotExpectation = { slotId: 25, expectedGid: null, expectEmpty: true };
/**
 * With requireLinkProof, silence is not enough: a link to slot 40 that names no building is
 * refused, while the warehouse accepts such a link to slot 25.
 */
const wall: SlotExpectation = { slotId: 40, expectedGid: PALISADE, requireLinkProof: true };

// Without a slot, onTarget alone decides. With one, it can't outweigh contrary facts: a point in
// wrapper 26 is refused although it is on target and its link leads to 25. A wall's level label is
// refused too, even though its link names the right slot and type.
test.each<{ hit: ElementFacts | null; onTarget?: boolean; slot?: SlotExpectation; accepted: boolean; why: string }>([
  { hit: element({}), onTarget: true, accepted: true, why: 'inside a plain control' },
  { hit: element({}), accepted: false, why: 'beside it' },
  { hit: null, slot: warehouse, accepted: false, why: 'on nothing' },
  { hit: shape(leadsTo(25, 10), { wrapperAid: '25' }), slot: warehouse, accepted: true, why: 'on its shape' },
  { hit: shape(leadsTo(25, 11), { wrapperAid: '25' }), slot: warehouse, accepted: false, why: 'on another building' },
  { hit: shape(leadsTo(25), { wrapperAid: '25' }), slot: warehouse, accepted: true, why: 'no building named' },
  {
    hit: shape(leadsTo(25, 10), { wrapperAid: '26' }),
    slot: warehouse,
    onTarget: true,
    accepted: false,
    why: 'next slot',
  },
  { hit: element({ wrapperAid: '25' }), slot: warehouse, onTarget: true, accepted: true, why: 'on its link' },
  { hit: shape(leadsTo(25, 0), { wrapperAid: '25' }), slot: free, accepted: true, why: 'empty as expected' },
  { hit: shape(leadsTo(25, 10), { wrapperAid: '25' }), slot: free, accepted: false, why: 'not empty' },
  { hit: shape(leadsTo(40, PALISADE), { wrapperAid: '40' }), slot: wall, accepted: true, why: 'the wall itself' },
  { hit: shape(leadsTo(40), { wrapperAid: '40' }), slot: wall, accepted: false, why: 'a wall that names no type' },
  { hit: level(40, leadsTo(40, PALISADE)), slot: wall, onTarget: true, accepted: false, why: "the wall's label" },
])('a point counts: $accepted ($why)', ({ hit, onTarget = false, slot, accepted }) => {
  expect(pointHitAccepted({ element: hit, onTarget }, slot)).toBe(accepted);
});

test('tells equal hits once, with their number and without page text', () => {
  // The second class holds a space and a question mark, and the summary must drop it and keep only
  // the first.
  const neighbour = element({ tag: 'path', classes: ['a', 'free text?'], wrapperAid: '26', link: leadsTo(26, 10) });
  // Nine separate hit objects of equal content must fold into one entry with count 9.
  const hits: PointHit[] = Array.from({ length: 9 }, () => ({ element: neighbour, onTarget: false }));
  expect(summarizeDistinctHits(hits, warehouse)).toEqual([
    { onTarget: false, tag: 'path', classes: ['a'], wrapperAid: '26', provesSlot: false, count: 9 },
  ]);
});

test('draws points from the inner part of a box, and for a round button from near its middle', () => {
  const box = { x: 100, y: 50, width: 60, height: 40 };
  // A random value of 0 makes the points exact. The first lies a fifth into the box, at 100 + 0.2
  // × 60 = 112 and 50 + 0.2 × 40 = 58; the ninth is the middle, 130 and 70.
  const corner = candidateClickPoints(box, () => 0);
  expect(corner).toHaveLength(9);
  expect([corner[0], corner[8]]).toEqual([
    { x: 112, y: 58 },
    { x: 130, y: 70 },
  ]);
  // Real random numbers are used here, so the bound has to hold for whatever is drawn: at most 8
  // from the middle, a fifth of the box's height.
  for (const { x, y } of headerClickCandidatePoints(box, Math.random)) {
    expect(Math.hypot(x - 130, y - 70)).toBeLessThanOrEqual(8);
  }
});

// Two links to slot 26 are reported as a single 26, and their building is not judged because they
// don't open slot 25. A data-gid of 0 is not enough for an empty slot: without the empty marker,
// and with a level link, both facts are reported.
test.each<{ drawn: ElementFacts[]; slot: SlotExpectation; mismatch: object; why: string }>([
  {
    drawn: [wrapper(25, 10), level(25, leadsTo(25, 10)), shape(leadsTo(25, 10))],
    slot: warehouse,
    mismatch: {},
    why: 'right',
  },
  { drawn: [wrapper(25, null)], slot: { slotId: 25, expectedGid: null }, mismatch: {}, why: 'any building' },
  {
    drawn: [wrapper(25, 11), level(25, leadsTo(25, 11))],
    slot: warehouse,
    mismatch: { gid: 11, hrefGid: [11] },
    why: 'another building',
  },
  {
    drawn: [wrapper(25, 10), level(26, leadsTo(26, 10)), shape(leadsTo(26))],
    slot: warehouse,
    mismatch: { href: [26], anchorDataAid: ['26'] },
    why: 'links elsewhere',
  },
  { drawn: [wrapper(25, 0), emptyLink(25)], slot: free, mismatch: {}, why: 'empty' },
  {
    drawn: [wrapper(25, 0), level(25, leadsTo(25))],
    slot: free,
    mismatch: { emptyMarker: false, levelAnchor: true },
    why: 'type 0, yet not marked as empty',
  },
  { drawn: [wrapper(25, 10), emptyLink(25)], slot: free, mismatch: { gid: 10 }, why: 'built on' },
])('finds $mismatch in a slot that is $why', ({ drawn, slot, mismatch }) => {
  // Each row draws one wrapper, so the first is the whole slot. If grouping found none, seen would
  // be undefined and the comparison would fail.
  const [seen] = groupByWrapper(drawn);
  expect(seen && verifyCitySlotIdentity(seen, slot)).toEqual(mismatch);
});

test('describes a slot without its texts, and says nothing of one that is drawn twice', () => {
  // The data-gid x1 is no number, so the summary must show a marker in place of the page's text.
  const drawn = [wrapper(27, 0, { dataGid: 'x1' }), emptyLink(27), shape(leadsTo(27))];
  const probe = { visible: false, box: false, size: '0x0', area: 0 };
  // The probe belongs to place 0 among the anchors. No probes are passed for the paths, so their
  // visible is null, meaning not measured, where the anchor's false means measured and hidden.
  expect(summarizeCitySlotStructure(groupByWrapper(drawn), 27, { anchor: new Map([[0, probe]]) })).toMatchObject({
    wrapperCount: 1,
    wrapper: { dataAid: '27', dataGid: 'non-numeric', emptyMarker: true },
    candidates: [{ tag: 'a', hrefId: 27, provesSlot: true, visible: false, size: '0x0' }],
    pathCandidates: [{ svgClasses: ['buildingShape'], provesSlot: true, visible: null }],
  });
  // The same elements listed twice form two wrappers for slot 27. Neither can be taken as the
  // slot, so only their number is told.
  const twice = summarizeCitySlotStructure(groupByWrapper([...drawn, ...drawn]), 27);
  expect(twice).toMatchObject({ wrapperCount: 2, wrapper: null, anchorCount: 0, pathCount: 0 });
});

// An expected type wins over the drawn one: 31 is kept although both halves show 33, and the check
// then reports the difference. With nothing expected, the halves must agree on a type other than
// 0; 33 beside null gives no answer.
test.each<{ gids: (number | null)[]; expected: number | null; gid: number | null; mismatch?: object }>([
  { gids: [PALISADE, PALISADE], expected: null, gid: PALISADE, mismatch: {} },
  { gids: [PALISADE, PALISADE], expected: 31, gid: 31, mismatch: { gid: [PALISADE], hrefGid: [PALISADE] } },
  { gids: [PALISADE, null], expected: PALISADE, gid: PALISADE, mismatch: { gid: [null] } },
  { gids: [PALISADE, null], expected: null, gid: null },
  { gids: [0, 0], expected: null, gid: null },
])('takes the wall drawn as $gids for $gid when $expected is expected', ({ gids, expected, gid, mismatch }) => {
  // Each half is a wrapper followed by its shape. The shapes name the palisade in every row, so
  // hrefGid is at odds only where 31 is expected.
  const halves = groupByWrapper(gids.flatMap((each) => [wrapper(40, each), shape(leadsTo(40, PALISADE))]));
  expect(resolveWallGid(expected, halves)?.gid ?? null).toBe(gid);
  // Rows without a resolved type have nothing to verify against, and so name no mismatch.
  if (gid) expect(verifyWallSlotIdentity(halves, gid)).toEqual(mismatch);
});

test('finds every handler that a press on the wall would run besides its shape', () => {
  // The g element and the shape follow the wrapper and therefore count as inside it. Both of the
  // other handlers are expected in document order.
  const halves = groupByWrapper([
    wrapper(40, PALISADE, { hasHandler: true }),
    element({ tag: 'g', hasHandler: true }),
    shape(leadsTo(40, PALISADE)),
  ]);
  expect(otherHandlers(halves)).toEqual([
    { tag: 'div', classes: ['buildingSlot'] },
    { tag: 'g', classes: [] },
  ]);
});
