import { getBuildingCatalog } from '../../game/catalog/buildingCatalog.ts';
import { getSpecialSlotBuildingKeys, WALL_SLOT_ID } from '../../game/catalog/slotDomain.ts';
import { lazy } from '../../utils/lazy.ts';
import { parseNumericAttribute } from './addresses.ts';
import { anchorProvesSlot } from './clickPointProof.ts';
import type { ElementFacts } from './elements.page.ts';
import { mismatchOf, noneOf, type SlotMismatch } from './mismatch.ts';
import { numericAttributeOrMarker, safeClassTokens, safeTag } from './pageSummary.ts';
import {
  anchorsOf,
  type CandidateProbes,
  linkChecks,
  pathsOf,
  type SlotWrapper,
  SUMMARY_MAX_CANDIDATES,
  summarizePath,
} from './slotStructure.ts';

export type WallGid = { gid: number; source: 'expected' | 'observed-slot' };

/** The game numbers of every tribe's wall. */
const wallGids = lazy(() => {
  const keys = getSpecialSlotBuildingKeys(WALL_SLOT_ID);
  return new Set(getBuildingCatalog().flatMap(({ key, gid }) => (keys.includes(key) ? gid : [])));
});

export function isWallGid(gid: number): boolean {
  return wallGids().has(gid);
}

/** Which wall stands there: the expected one, or else the one that all of the wall's drawings agree on. */
export function resolveWallGid(expectedGid: number | null, wrappers: readonly SlotWrapper[]): WallGid | null {
  if (expectedGid !== null) return { gid: expectedGid, source: 'expected' };
  const [gid = null, ...others] = new Set(wrappers.map(({ dataGid }) => parseNumericAttribute(dataGid)));
  return gid !== null && others.length === 0 && isWallGid(gid) ? { gid, source: 'observed-slot' } : null;
}

/** What the wall's drawings say otherwise than that this wall stands there. */
export function verifyWallSlotIdentity(wrappers: readonly SlotWrapper[], wallGid: number): SlotMismatch {
  const gids = wrappers.map(({ dataGid }) => parseNumericAttribute(dataGid));
  const links = [...wrappers.flatMap(anchorsOf), ...wrappers.flatMap(pathsOf)];
  return mismatchOf({
    gid: noneOf(gids.filter((gid) => gid !== wallGid)),
    ...linkChecks(links, { slotId: WALL_SLOT_ID, expectedGid: wallGid }),
  });
}

/** A shape that says itself that it opens exactly this wall. */
export function isWallPath({ link }: ElementFacts, wallGid: number | null): boolean {
  return wallGid !== null && anchorProvesSlot(link, WALL_SLOT_ID) && link.hrefGid === wallGid;
}

/** Whatever else reacts to a press: it would run too, since a press travels up through all that holds its element. */
export function otherHandlers(wrappers: readonly SlotWrapper[]) {
  return wrappers
    .flatMap((wrapper) => [wrapper, ...wrapper.inside])
    .filter(({ tag, hasHandler }) => hasHandler && tag !== 'path')
    .map(({ tag, classes }) => ({ tag: safeTag(tag), classes: safeClassTokens(classes) }));
}

export function summarizeWallSlotStructure(
  wrappers: readonly SlotWrapper[],
  wallGid: number | null = null,
  probes?: CandidateProbes,
) {
  const paths = wrappers.flatMap((wrapper, wrapperIndex) => pathsOf(wrapper).map((path) => ({ path, wrapperIndex })));
  return {
    wrapperCount: wrappers.length,
    wrappers: wrappers.slice(0, SUMMARY_MAX_CANDIDATES).map((wrapper) => ({
      dataGid: numericAttributeOrMarker(wrapper.dataGid),
      classes: safeClassTokens(wrapper.classes),
      anchorCount: anchorsOf(wrapper).length,
    })),
    pathCount: paths.length,
    pathCandidates: paths.slice(0, SUMMARY_MAX_CANDIDATES).map(({ path, wrapperIndex }, index) => ({
      ...summarizePath(path, index, probes),
      wrapperIndex,
      candidate: isWallPath(path, wallGid),
    })),
  };
}
