/*
 * Turns raw slot descriptors into a snapshot of the village centre and decides whether it is
 * complete. A descriptor is either classified as a slot or rejected with a reason; accepted ones
 * are grouped by slot id, and repeated sightings are merged or rejected together. Ids that no
 * accepted slot covers are reported as missing. A rejection or a gap adds a warning, and a single
 * warning makes the scan incomplete. A separate function compares a wider page scan with the same
 * descriptors by their raw ids.
 */
import { getBuildingCatalogEntry } from '../../../game/catalog/buildingCatalog.ts';
import {
  isCitySlotId,
  isSpecialCitySlotId,
  ORDINARY_CITY_SLOT_MIN,
  SPECIAL_CITY_SLOT_MAX,
} from '../../../game/catalog/slotDomain.ts';
import { EMPTY_SLOT_CLASS } from '../../../game/frame.ts';
import type {
  BroaderIdentityCandidate,
  Dorf2Diagnostics,
  MainBuildingSlot,
  RejectedDorf2Observation,
} from '../village/buildingSnapshot.ts';
import type { Dorf2SlotDescriptor, SlotLikeElement } from './centreSlots.page.ts';
import { digitsOfParameter, sanitizeLink } from './pageAddress.ts';
import { wholeNumberOf } from './pageText.ts';

/** Complete only when each of the 22 slots is proven and nothing on the page was doubtful. */
export type Dorf2SlotScan = Omit<Dorf2Diagnostics, 'broaderScanOnlyCandidates'> & {
  slots: MainBuildingSlot[];
  complete: boolean;
  warnings: string[];
};

type Rejection = Pick<RejectedDorf2Observation, 'slotIdCandidate' | 'reason'>;

/**
 * Both ends are included, hence the + 1. The list holds only while ordinary and special ids form
 * one unbroken run.
 */
const CENTRE_SLOT_IDS = Array.from(
  { length: SPECIAL_CITY_SLOT_MAX - ORDINARY_CITY_SLOT_MIN + 1 },
  (_, index) => ORDINARY_CITY_SLOT_MIN + index,
);

export function buildDorf2SlotSnapshot(descriptors: readonly Dorf2SlotDescriptor[]): Dorf2SlotScan {
  const invalid: RejectedDorf2Observation[] = [];
  const sightings = new Map<number, { slot: MainBuildingSlot; descriptor: Dorf2SlotDescriptor }[]>();
  for (const descriptor of descriptors) {
    const slot = classifyDorf2Slot(descriptor);
    // The key `reason` is what tells a rejection from a slot, so the slot type must not gain a
    // field of that name.
    if ('reason' in slot) invalid.push(rejected(descriptor, slot));
    else sightings.set(slot.slotId, [...(sightings.get(slot.slotId) ?? []), { slot, descriptor }]);
  }

  const slots: MainBuildingSlot[] = [];
  const duplicates: RejectedDorf2Observation[] = [];
  // A disputed slot is not pushed, so its id also ends up among the missing ones. One slot seen at
  // level 5 and again at level 6 gives two rejected observations and two warnings, duplicate and
  // incomplete.
  for (const [slotIdCandidate, seen] of sightings) {
    const agreed = agreedSlot(seen.map(({ slot }) => slot));
    const rejection: Rejection = { slotIdCandidate, reason: 'duplicate-slot-observation' };
    if (agreed) slots.push(agreed);
    else duplicates.push(...seen.map(({ descriptor }) => rejected(descriptor, rejection)));
  }
  // The map keeps the order of first sighting in the document; sorting makes the result
  // independent of how the page arranges its slots.
  slots.sort((one, other) => one.slotId - other.slotId);

  const observedSlotIds = slots.map(({ slotId }) => slotId);
  const missingSlotIds = CENTRE_SLOT_IDS.filter((slotId) => !observedSlotIds.includes(slotId));
  const warnings = [
    ...(invalid.length > 0 ? ['dorf2-slot-observation-invalid'] : []),
    ...(duplicates.length > 0 ? ['dorf2-slot-observation-duplicate'] : []),
    ...(missingSlotIds.length > 0 ? ['dorf2-slot-scan-incomplete'] : []),
  ];
  const rejectedObservations = [...invalid, ...duplicates];
  return { slots, complete: warnings.length === 0, warnings, observedSlotIds, missingSlotIds, rejectedObservations };
}

/** The slots that only a wider look at the page finds: a hint to where the game draws them now. */
export function computeBroaderScanOnlyCandidates(
  descriptors: readonly Dorf2SlotDescriptor[],
  elements: readonly SlotLikeElement[],
): BroaderIdentityCandidate[] {
  // Rejected descriptors count as known too, so a slot that was seen but doubtful is not offered
  // as a new find.
  const known = new Set(descriptors.map(rawSlotId).filter((id) => wholeNumberOf(id) !== null));
  return elements.flatMap(({ href, dataAid, classNames }) => {
    const slotIdCandidate = dataAid ?? digitsOfParameter(href, 'id');
    if (slotIdCandidate === null || known.has(slotIdCandidate)) return [];
    // One slot can match the wide selector through several elements. Adding its id at once lets
    // the first element win and drops the rest.
    known.add(slotIdCandidate);
    return { slotIdCandidate, href: sanitizeLink(href), dataAid, classNames };
  });
}

/**
 * Gid and level must come as a pair: gid 10 with level 3 is a building, neither of them is an
 * empty slot at level 0, and one without the other is ambiguous.
 */
function classifyDorf2Slot(descriptor: Dorf2SlotDescriptor): MainBuildingSlot | Rejection {
  const slotId = wholeNumberOf(rawSlotId(descriptor));
  if (slotId === null || !isCitySlotId(slotId)) return { slotIdCandidate: null, reason: 'invalid-slot-id' };

  const { classNames, wrapperClassNames, wrapperDataGid, levelDataAttr } = descriptor;
  const isMarkedEmpty = [...wrapperClassNames, ...classNames].includes(EMPTY_SLOT_CLASS);
  // `||` rather than `??`, so that an empty attribute also falls back to a class such as `gid10`.
  const gidRaw = wrapperDataGid || digitsOfClass(classNames, 'gid');
  const levelRaw = levelDataAttr || digitsOfClass(classNames, 'level');
  // A gid of 0 on a slot marked empty means no building. Without the mark it stays a gid, and with
  // a level beside it the slot is refused below as invalid.
  const hasGid = gidRaw !== null && !(isMarkedEmpty && gidRaw === '0');
  const hasLevel = levelRaw !== null;
  if (hasGid !== hasLevel || (isMarkedEmpty && hasGid))
    return { slotIdCandidate: slotId, reason: 'ambiguous-slot-state' };

  const gid = hasGid ? wholeNumberOf(gidRaw) : null;
  const observedLevel = hasLevel ? wholeNumberOf(levelRaw) : 0;
  // `!gid` refuses both an unreadable number and 0, whereas a level of 0 is valid and only null is
  // refused.
  if ((hasGid && !gid) || observedLevel === null) return { slotIdCandidate: slotId, reason: 'invalid-slot-state' };
  // A gid that the catalogue does not know leaves `buildingKey` null, but the slot still counts as
  // read.
  return {
    slotId,
    gid,
    buildingKey: gid === null ? null : (getBuildingCatalogEntry(gid)?.key ?? null),
    observedLevel,
    empty: gid === null,
    special: isSpecialCitySlotId(slotId),
    isMaxLevel: gid === null ? null : classNames.includes('maxLevel'),
    underConstruction: classNames.includes('underConstruction'),
  };
}

/** The game draws the wall twice; null when the sightings of a slot contradict each other. */
function agreedSlot([first, ...others]: readonly MainBuildingSlot[]): MainBuildingSlot | null {
  // With a single sighting `others` is empty and each comparison holds, so the slot agrees with
  // itself.
  const agreeOn = (fact: keyof MainBuildingSlot) => others.every((other) => other[fact] === first?.[fact]);
  if (!first || !agreeOn('gid') || !agreeOn('observedLevel') || !agreeOn('isMaxLevel')) return null;
  // A dispute about construction alone does not discard the slot; the fact becomes null, meaning
  // unknown.
  return agreeOn('underConstruction') ? first : { ...first, underConstruction: null };
}

/**
 * The wrapper's id comes before the link's, and the address is the last resort. Empty attributes
 * are passed over.
 */
function rawSlotId({ wrapperDataAid, dataAid, href }: Dorf2SlotDescriptor): string | null {
  return wrapperDataAid || dataAid || digitsOfParameter(href, 'id');
}

/**
 * The pattern is anchored at both ends: `gid10` gives "10", while `gid10x` is ignored.
 */
function digitsOfClass(classNames: readonly string[], prefix: string): string | null {
  const pattern = new RegExp(`^${prefix}\\d+$`);
  return classNames.find((name) => pattern.test(name))?.slice(prefix.length) ?? null;
}

function rejected({ href, dataAid, classNames }: Dorf2SlotDescriptor, why: Rejection): RejectedDorf2Observation {
  return { ...why, href: sanitizeLink(href), dataAid, classNames: [...classNames] };
}
