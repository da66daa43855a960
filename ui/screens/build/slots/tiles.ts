/*
 * Turns what is known of a village into one descriptor per slot, for the centre and for the
 * fields. Each slot starts as a blank tile that already carries its reservation, is then filled in
 * as a city building or a field, and last gets what depends on the clock. City tiles are built
 * from the reconciled state, with the card adding the maximum level; field tiles are built from
 * the card and fall back to the state without one. Later steps overwrite earlier ones, so their
 * order decides which tag is seen.
 */
import type { DirectSlotActionModel, DirectSlotCard } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import type {
  ReconciledBuildState,
  ReconciledSlot,
} from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import type { ResourceKey } from '../../../../src/utils/resources.ts';
import { translate } from '../../../i18n/translate.ts';
import {
  getDirectFieldResourceType,
  getLocalizedBuildingLabel,
  resolveBuildingLabel,
} from '../../../parts/build/labels.ts';
import { getDirectReasonText } from '../../../parts/build/reasons.ts';
import { formatCountdownSeconds, NOT_AVAILABLE } from '../../../parts/format.ts';
import { describeConstruction, type SlotConstructionTiming } from './construction.ts';
import { getDirectSlotReadiness } from './readiness.ts';
import { getDurableReservationLines, type Reservations } from './reservations.ts';
import { findSlotCard, isAtMaxLevel } from './slotModel.ts';
import type { ObservedStock } from './stock.ts';
import type { SlotTileDescriptor, TileTag } from './tileTypes.ts';

/** All that is known of the village shown, at one moment. */
export type TileSources = {
  state: ReconciledBuildState | null;
  model: DirectSlotActionModel | null;
  reservations: Reservations;
  /** Null unless the stock is fresh and the model is of the same reading. */
  stock: ObservedStock | null;
  timingOf(slotId: number, slot: ReconciledSlot | null): SlotConstructionTiming | null;
  nowMs: number;
};

/**
 * The ids 19 to 40.
 */
export const CITY_SLOT_IDS: readonly number[] = Array.from({ length: 22 }, (_, index) => 19 + index);

/** Main building, rally point and wall. */
const FIXED_SLOT_IDS = [26, 39, 40];
/**
 * Gives 26, 39, 40, then 19 to 25 and 27 to 38, so that no slot appears twice.
 */
const SLOT_GRID_DISPLAY_ORDER = [...FIXED_SLOT_IDS, ...CITY_SLOT_IDS.filter((id) => !FIXED_SLOT_IDS.includes(id))];
const FIELD_GRID_SLOT_IDS = Array.from({ length: 18 }, (_, index) => 1 + index);

export function getSlotGridTileDescriptors(sources: TileSources): SlotTileDescriptor[] {
  return SLOT_GRID_DISPLAY_ORDER.map((slotId) => {
    const slot = findSlot(sources, slotId);
    // A city slot missing from the state stays blank even if the model has a card for it.
    const card = slot && findSlotCard(sources.model, slotId);
    const blank = blankTile(slotId, sources);
    return withLiveFacts(slot ? cityTile(blank, slot, card) : blank, slot, card, sources);
  });
}

export function getFieldGridTileDescriptors(sources: TileSources): SlotTileDescriptor[] {
  return FIELD_GRID_SLOT_IDS.map((slotId) => {
    const slot = findSlot(sources, slotId);
    const card = findSlotCard(sources.model, slotId);
    // The queued tag is taken off fields, while the reserved mark and the detail lines stay. A
    // field without a card counts as inactive.
    const blank = { ...blankTile(slotId, sources), tag: null, inactive: !card?.actionable };
    return withLiveFacts(card ? fieldTile(blank, card, sources) : readOnlyFieldTile(blank, slot), slot, card, sources);
  });
}

export function describeLevel(level: number | null, target: number | null = null): string {
  if (level === null) return translate('build.page.levelNa');
  return target === null
    ? translate('build.page.level', { level })
    : translate('build.page.levelUpgrading', { level, target });
}

/** A slot that nobody has read can be reserved all the same. */
function blankTile(slotId: number, { reservations }: TileSources): SlotTileDescriptor {
  const reservation = reservations[slotId] ?? null;
  // Stands as it is for an unread slot; the other builders spread it and replace what they know
  // better.
  return {
    slotId,
    kind: 'unknown',
    name: NOT_AVAILABLE,
    levelText: describeLevel(null),
    resourceType: null,
    timers: [],
    barPercent: 0,
    barTone: 'none',
    building: false,
    inactive: false,
    readiness: 'none',
    reserved: reservation !== null,
    tag: reservation && { text: translate('build.page.tagQueued'), tone: 'info' },
    detailLines: getDurableReservationLines(reservation),
  };
}

function cityTile(blank: SlotTileDescriptor, slot: ReconciledSlot, card: DirectSlotCard | null): SlotTileDescriptor {
  const special: TileTag | null = slot.special ? { text: translate('build.page.tagSpecial'), tone: 'muted' } : null;
  // An empty slot returns before levels and construction are looked at. A reservation's tag goes
  // before the special one.
  if (slot.empty) {
    const texts = { name: translate('build.page.emptySlot'), levelText: translate('build.page.slotAvailable') };
    return { ...blank, ...texts, kind: 'empty', tag: blank.tag ?? special };
  }
  const { observedLevel, plannedTargetLevel, isMaxLevel } = slot;
  const construction = constructionBadge(slot);
  const planned =
    plannedTargetLevel === null ? [] : [`${translate('build.slotGrid.plannedPreview')}: ${plannedTargetLevel}`];
  // The tag goes to the first that applies: construction, reservation, maximum level, special
  // slot. The bar tone ranks the maximum level before construction instead.
  return {
    ...blank,
    kind: 'occupied',
    name: getLocalizedBuildingLabel(slot),
    levelText: describeLevel(observedLevel, slot.inGameTargetLevel),
    tag: construction ?? blank.tag ?? (isMaxLevel ? maxTag() : special),
    building: construction !== null,
    barPercent: isMaxLevel ? 100 : percentOf(observedLevel, card?.maxLevel ?? null),
    barTone: isMaxLevel ? 'gold' : construction ? 'accent' : 'neutral',
    detailLines: [...planned, ...blank.detailLines],
  };
}

function fieldTile(blank: SlotTileDescriptor, card: DirectSlotCard, { state }: TileSources): SlotTileDescriptor {
  const { buildingKey, currentLevel, reasonCode } = card;
  const isMaxed = isAtMaxLevel(card);
  const resourceType: ResourceKey | null = getDirectFieldResourceType(buildingKey);
  // The translated reason is followed by its raw code. A field at its maximum gets neither, as its
  // tag already says why nothing can be asked.
  const reason =
    reasonCode && !isMaxed ? [getDirectReasonText(reasonCode, card, { reconciledState: state }), reasonCode] : [];
  // The resource decides the bar tone, so a field at its maximum keeps its resource colour and
  // gold is left for one whose resource isn't known.
  return {
    ...blank,
    kind: 'occupied',
    name: buildingKey ? resolveBuildingLabel(buildingKey) : NOT_AVAILABLE,
    levelText: describeLevel(currentLevel, card.inGameTargetLevel),
    resourceType,
    tag: isMaxed ? maxTag() : null,
    barPercent: percentOf(currentLevel, card.maxLevel),
    barTone: resourceType ?? (isMaxed ? 'gold' : 'neutral'),
    detailLines: [...blank.detailLines, ...reason],
  };
}

function readOnlyFieldTile(blank: SlotTileDescriptor, slot: ReconciledSlot | null): SlotTileDescriptor {
  // With neither card nor building key the field stays unknown.
  if (!slot?.buildingKey) return blank;
  return {
    ...blank,
    kind: 'occupied',
    name: resolveBuildingLabel(slot.buildingKey),
    levelText: describeLevel(slot.observedLevel),
    resourceType: getDirectFieldResourceType(slot.buildingKey),
  };
}

/** What moves with the time: the countdown of a construction, else whether the next level can be paid. */
function withLiveFacts(
  tile: SlotTileDescriptor,
  slot: ReconciledSlot | null,
  card: DirectSlotCard | null,
  sources: TileSources,
): SlotTileDescriptor {
  const { stock, nowMs } = sources;
  // Asked before the kind is checked, so the resolver also hears of slots that are empty or
  // unread.
  const timing = sources.timingOf(tile.slotId, slot);
  if (tile.kind !== 'occupied') return tile;
  if (timing) {
    const shown = describeConstruction(timing, nowMs);
    // The spread puts the construction's own fields over the tile's, and the detail lines are
    // joined afterwards because the spread would drop those of the tile. A null percentage makes
    // the bar indeterminate.
    return {
      ...tile,
      ...shown,
      building: true,
      barPercent: null,
      barTone: 'accent',
      detailLines: [...tile.detailLines, ...shown.detailLines],
    };
  }
  // An order in the game's queue raises the level to pay for, so a cost based on the current level
  // would mislead. This holds even when no timing could be worked out.
  const isPendingInGame = slot !== null && (slot.inGameTargetLevel !== null || slot.matchedQueueEntry !== null);
  // Readiness needs a card and a usable stock, and a slot the bot has already reserved gets none,
  // even if it could be paid.
  const readiness =
    card && stock && !tile.reserved && !isPendingInGame ? getDirectSlotReadiness(card, stock, nowMs) : null;
  // The readiness tag replaces the one set so far, such as that of a special slot. Without
  // readiness the tile passes through unchanged.
  return readiness
    ? {
        ...tile,
        readiness: readiness.state,
        etaMs: readiness.etaMs,
        tag: { text: readiness.text, tone: readiness.state },
      }
    : tile;
}

/** Only an entry of the game's queue that is bound to the slot makes it read as under construction. */
function constructionBadge({ matchedQueueEntry, matchedQueueEntries }: ReconciledSlot): TileTag | null {
  if (!matchedQueueEntry) return null;
  // With several orders on the slot the first in the list gives the time, otherwise the matched
  // one. The text is fixed and doesn't count down; where a timing exists, the live facts are laid
  // over it.
  const { remainingSeconds } = (matchedQueueEntries.length > 1 && matchedQueueEntries[0]) || matchedQueueEntry;
  const text =
    remainingSeconds === null
      ? translate('build.ops.queue.timerUnavailable')
      : translate('build.ops.queue.remaining', { time: formatCountdownSeconds(remainingSeconds) });
  return { text, tone: 'accent' };
}

function maxTag(): TileTag {
  return { text: translate('build.page.tagMax'), tone: 'gold' };
}

function percentOf(level: number | null, maxLevel: number | null): number {
  // Level 2 of 20 gives 10, and level 1 of 3 is rounded to 33. An unknown level or a maximum of
  // null or 0 gives an empty bar and avoids dividing by zero; a level above the maximum stops at
  // 100.
  return level === null || !maxLevel ? 0 : Math.min(100, Math.round((100 * level) / maxLevel));
}

function findSlot({ state }: TileSources, slotId: number): ReconciledSlot | null {
  // A missing state and a slot missing from it both give null, so callers treat the two alike.
  return state?.slots.find((slot) => slot.slotId === slotId) ?? null;
}
