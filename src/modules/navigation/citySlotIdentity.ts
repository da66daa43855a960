/*
 * Compares what a slot's wrapper shows with what the caller expects, and condenses wrappers into
 * plain data for diagnosis. The check builds one entry per rule and leaves it to mismatchOf to
 * keep the failed ones, so an empty result means the slot fits. The summary takes the wrappers as
 * found, whatever their number, and joins probe results to candidates by index. Both share the two
 * marker tests at the end.
 */
import { EMPTY_SLOT_CLASS } from '../../game/frame.ts';
import { parseNumericAttribute } from './addresses.ts';
import { anchorProvesSlot, type SlotExpectation } from './clickPointProof.ts';
import { mismatchOf, type SlotMismatch } from './mismatch.ts';
import { numericAttributeOrMarker, safeClassTokens, safeTag } from './pageSummary.ts';
import {
  anchorsOf,
  type CandidateProbes,
  linkChecks,
  pathsOf,
  type SlotWrapper,
  SUMMARY_MAX_CANDIDATES,
  summarizeLink,
  summarizePath,
  summarizeProbe,
} from './slotStructure.ts';

export type CitySlotProbes = { anchor?: CandidateProbes; path?: CandidateProbes };

/** What the village centre shows of a slot otherwise than expected. */
export function verifyCitySlotIdentity(wrapper: SlotWrapper, slot: SlotExpectation): SlotMismatch {
  const { slotId, expectedGid, expectEmpty = false } = slot;
  const gid = parseNumericAttribute(wrapper.dataGid);
  // For an empty slot a gid of null counts as 0 and expectedGid is ignored. Otherwise expectedGid
  // null accepts whatever is there, while expectedGid 10 with gid 0 fails.
  const isExpectedGid = expectEmpty ? (gid ?? 0) === 0 : expectedGid === null || gid === expectedGid;
  // The two fixed `seen` values are enough: emptyMarker fails only when the marker is absent,
  // levelAnchor only when the anchor is present.
  return mismatchOf({
    dataAid: { holds: wrapper.dataAid === String(slotId), seen: numericAttributeOrMarker(wrapper.dataAid) },
    gid: { holds: isExpectedGid, seen: gid },
    // Type 0 alone does not make a slot empty.
    emptyMarker: { holds: !expectEmpty || gid !== 0 || hasEmptyMarker(wrapper), seen: false },
    levelAnchor: { holds: !expectEmpty || !hasLevelAnchor(wrapper), seen: true },
    ...linkChecks([...anchorsOf(wrapper), ...pathsOf(wrapper)], slot),
  });
}

/** A small description of a slot for log lines and stored reasons. */
export function summarizeCitySlotStructure(
  wrappers: readonly SlotWrapper[],
  slotId: number,
  probes: CitySlotProbes = {},
) {
  const [only, ...others] = wrappers;
  // With no wrapper or several, none is described and both lists stay empty; wrapperCount still
  // tells these cases apart.
  const wrapper = only && others.length === 0 ? only : null;
  const anchors = wrapper ? anchorsOf(wrapper) : [];
  const paths = wrapper ? pathsOf(wrapper) : [];
  return {
    wrapperCount: wrappers.length,
    wrapper: wrapper && {
      dataAid: numericAttributeOrMarker(wrapper.dataAid),
      dataGid: numericAttributeOrMarker(wrapper.dataGid),
      classes: safeClassTokens(wrapper.classes),
      emptyMarker: hasEmptyMarker(wrapper),
      levelAnchor: hasLevelAnchor(wrapper),
    },
    anchorCount: anchors.length,
    candidates: anchors.slice(0, SUMMARY_MAX_CANDIDATES).map((anchor, index) => ({
      index,
      tag: safeTag(anchor.tag),
      svg: anchor.svg,
      classes: safeClassTokens(anchor.classes),
      dataAid: numericAttributeOrMarker(anchor.dataAid),
      dataGid: numericAttributeOrMarker(anchor.dataGid),
      ...summarizeLink(anchor),
      provesSlot: anchorProvesSlot(anchor.link, slotId),
      ...summarizeProbe(probes.anchor?.get(index)),
    })),
    pathCount: paths.length,
    pathCandidates: paths.slice(0, SUMMARY_MAX_CANDIDATES).map((path, index) => ({
      ...summarizePath(path, index, probes.path),
      provesSlot: anchorProvesSlot(path.link, slotId),
    })),
  };
}

function hasEmptyMarker({ classes, inside }: SlotWrapper): boolean {
  return [{ classes }, ...inside].some((element) => element.classes.includes(EMPTY_SLOT_CLASS));
}

function hasLevelAnchor(wrapper: SlotWrapper): boolean {
  // Both signs must be on the same anchor; an empty data-level would still count, since only null
  // is refused.
  return anchorsOf(wrapper).some(({ classes, dataLevel }) => classes.includes('level') && dataLevel !== null);
}
