/*
 * Decides what the slot panel may offer and say, without touching the page. A free slot shows what
 * its card allows. A reserved slot is first assessed: a refusal leaves it read-only with a reason,
 * otherwise the offer continues above the reserved level. Both paths give the same descriptor, and
 * a chosen action is later turned into a draft request by a function of its own.
 */
import type { DirectDraftItem } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import type { DirectSlotAction, DirectSlotCard } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import type { ReservedSlot, SlotReservation } from '../../../../src/modules/economy/tasks/slotReservations.ts';
import type { ReconciledBuildState } from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import { getWorkLabel, resolveBuildingLabel } from '../../../parts/build/labels.ts';
import { getDirectReasonText } from '../../../parts/build/reasons.ts';
import { getUnmatchedQueueEntryLines } from '../../../parts/build/unclearQueue.ts';
import { getDirectCardQueuedTopLevel, levelsAbove } from '../levels.ts';
import { getDurableReservationLines } from '../slots/reservations.ts';
import { isAtMaxLevel, isEmptyCard } from '../slots/slotModel.ts';
import { describeLevel } from '../slots/tiles.ts';
import type { NextLevelCost } from './nextLevel.ts';

export type SlotPanelDescriptor = {
  name: string;
  subtitleLines: readonly string[];
  /**
   * Null hides the card; an object with a level alone shows the level with its cost unknown.
   */
  nextLevelCost: NextLevelCost | null;
  /** In the order of their buttons; never one that the back end has not offered. */
  actions: readonly DirectSlotAction[];
  levelOptions: readonly number[];
  /**
   * The machine-readable code behind the first reason line, which the panel uses for its tooltip.
   */
  reasonCode: string | null;
  reasonLines: readonly string[];
  hint: string | null;
};

export type PanelOptions = { reconciledState: ReconciledBuildState | null; capitalUnknown: boolean };

/**
 * Why a reserved slot takes no further work; null in its place means that it does.
 */
type Refusal = { code: string; text: string };

/**
 * The read-only base that other descriptors are spread over. Whatever a later spread leaves out
 * stays unoffered.
 */
export const NOTHING_OFFERED = {
  nextLevelCost: null,
  actions: [],
  levelOptions: [],
  reasonCode: null,
  reasonLines: [],
  hint: null,
} as const;

/**
 * The order of the buttons, independent of the order in the card. The first one that remains
 * becomes the primary button.
 */
const DIRECT_PANEL_ACTION_ORDER = [
  'upgrade-to-max',
  'upgrade-one-level',
  'upgrade-to-level',
  'build-max',
  'build',
] as const;
/** One level above the game's is not above what is reserved. */
const DIRECT_RESERVED_CONTINUATION_ACTIONS = ['upgrade-to-max', 'upgrade-to-level'] as const;

export function getDirectSlotActionPanelDescriptor(
  card: DirectSlotCard,
  reservation: ReservedSlot | null,
  options: PanelOptions,
): SlotPanelDescriptor {
  const name = isEmptyCard(card) ? translate('build.page.emptySlot') : resolveBuildingLabel(card.buildingKey);
  if (!reservation) return { name, ...describeFreeSlot(card, options) };
  // Null both for an empty slot and for a level that was not read; either way the line speaks of
  // the reservation and not of a level.
  const level = isEmptyCard(card) ? null : card.currentLevel;
  const levelLine =
    level === null
      ? translate('buildDirect.panelReservedSubtitle')
      : translate('buildDirect.panelInGameLevel', { level });
  const head = { ...NOTHING_OFFERED, name, subtitleLines: [levelLine, ...getDurableReservationLines(reservation)] };
  const refusal = assessDirectReservation(card, reservation, options);
  // The continuation returns part of a descriptor, spread last so that its actions, levels and
  // hint replace the empty ones in the head.
  if (!refusal) return { ...head, ...describeContinuation(card, reservation.highestTargetLevel) };
  return { ...head, reasonCode: refusal.code, reasonLines: [refusal.text, ...getUnclearQueueLines(card, options)] };
}

/** Null for building anew, which needs the chooser, and for a level that was not chosen. */
export function toUpgradeRequest(
  { region, slotId }: DirectSlotCard,
  action: DirectSlotAction,
  targetLevel: number | null,
): DirectDraftItem | null {
  if (action === 'build' || action === 'build-max') return null;
  // Request kinds are put together from subject and action, such as
  // 'resource-field-upgrade-to-max' or 'building-upgrade-to-level'. Renaming an action therefore
  // changes the kind that is sent.
  const subject = region === 'resource-field' ? region : 'building';
  if (action !== 'upgrade-to-level') return { kind: `${subject}-${action}`, slotId };
  return targetLevel === null ? null : { kind: `${subject}-${action}`, slotId, targetLevel };
}

/**
 * The card decides alone here. If it is not actionable, actions, levels and cost are all withheld,
 * while the reason lines still explain why.
 */
function describeFreeSlot(card: DirectSlotCard, options: PanelOptions): Omit<SlotPanelDescriptor, 'name'> {
  const { actionable, reasonCode } = card;
  const isEmpty = isEmptyCard(card);
  // Filtering the constant and not the card's list gives the fixed order and drops any action
  // unknown to this panel.
  const actions = DIRECT_PANEL_ACTION_ORDER.filter((action) => actionable && card.actions.includes(action));
  return {
    subtitleLines: [isEmpty ? translate('build.page.emptySlotSub') : getDirectPanelLevelLine(card)],
    actions,
    levelOptions: actionable && !isEmpty ? levelsAbove(getDirectCardQueuedTopLevel(card), card.maxLevel) : [],
    nextLevelCost: actionable && !isEmpty ? card.nextLevelCost : null,
    reasonCode,
    reasonLines: [
      ...(reasonCode ? [getDirectReasonText(reasonCode, card, options)] : []),
      ...getUnclearQueueLines(card, options),
      ...(card.region === 'resource-field' && options.capitalUnknown
        ? [translate('buildReason.capitalUnknownHint')]
        : []),
    ],
    hint: actions.length === 0 ? translate('buildDirect.panelNoActions') : null,
  };
}

function describeContinuation(card: DirectSlotCard, reservedLevel: number): Partial<SlotPanelDescriptor> {
  // Starts from the higher of what is reserved and what the game has queued. Reserved to 6 with 7
  // in the queue gives 8 and up; without a queued level, 0 leaves the reserved one to decide.
  const levels = levelsAbove(Math.max(reservedLevel, getDirectCardQueuedTopLevel(card) ?? 0), card.maxLevel);
  const [level] = levels;
  // No level left means that reserved or queued work reaches the top. A building that already
  // stands at its maximum says so; otherwise the hint credits the queued work.
  if (level === undefined) return { hint: describeMaximum(card) ?? translate('buildDirect.panelQueuedToMax') };
  // The card's cost counts only if it is for the very level that comes next. At level 3 reserved
  // to 8 the next is 9, so a cost for level 4 is dropped and the bare level is passed on.
  return {
    actions: DIRECT_RESERVED_CONTINUATION_ACTIONS.filter((action) => card.actions.includes(action)),
    levelOptions: levels,
    nextLevelCost: card.nextLevelCost?.level === level ? card.nextLevelCost : { level },
    hint: translate('buildDirect.panelContinueHint', { level: reservedLevel }),
  };
}

/** New work on a reserved slot must be the same building and aim higher; what does not show both stays read-only. */
function assessDirectReservation(
  card: DirectSlotCard,
  reservation: ReservedSlot,
  options: PanelOptions,
): Refusal | null {
  // The checks run from the most specific refusal to the most general, and the first hit wins, so
  // their order decides which text is shown.
  const { all, highestTargetLevel } = reservation;
  const { buildingKey, reasonCode } = card;
  // An empty slot takes nothing more while a reservation stands on it. The text names the first
  // entry, or the reservation itself if its list is empty.
  if (isEmptyCard(card)) {
    const text = translate('buildDirect.panelBlocked.constructReserved', describeEntry(all[0] ?? reservation));
    return { code: 'construct-on-reserved-slot', text };
  }
  // Both keys must be known to call them different. An entry without one passes here and is judged
  // by the proof further down.
  const other = all.find(
    ({ reservedBuildingKey }) => reservedBuildingKey && buildingKey && reservedBuildingKey !== buildingKey,
  );
  if (other)
    return {
      code: 'different-building',
      text: translate('buildDirect.panelBlocked.differentBuilding', describeEntry(other)),
    };
  const unverifiable = translate('buildDirect.panelBlocked.unverifiable');
  if (!card.actionable || !buildingKey || card.currentLevel === null || card.maxLevel === null) {
    // Being at the maximum is the clearest explanation, so it goes before the card's own reason;
    // the general text is the last resort.
    const text = describeMaximum(card) ?? (reasonCode ? getDirectReasonText(reasonCode, card, options) : unverifiable);
    return { code: reasonCode ?? 'slot-not-actionable', text };
  }
  // Each entry must name its building or be meant for all fields, and the stated highest level
  // must be that of the entries. The maximum of an empty list is −Infinity, so a reservation
  // without entries is refused as well.
  const isProven =
    all.every((entry) => entry.reservedBuildingKey || entry.resourceGroup === 'all') &&
    Math.max(...all.map((entry) => entry.targetLevel)) === highestTargetLevel;
  return isProven ? null : { code: 'reservation-unverifiable', text: unverifiable };
}

/**
 * The entry's own building wins, then its resource group; the building it reserves is used only
 * when both are absent. Work for a group is thus labelled as a group and not as one field.
 */
function describeEntry({ buildingKey, resourceGroup, reservedBuildingKey, targetLevel }: SlotReservation) {
  return {
    building: getWorkLabel(buildingKey ?? (resourceGroup ? null : reservedBuildingKey), resourceGroup),
    level: targetLevel,
  };
}

function getDirectPanelLevelLine(card: DirectSlotCard): string {
  if (card.currentLevel === null) return translate('build.slotGrid.noLevelData');
  // At the maximum the level line says just that; otherwise the level is shown together with the
  // one the game is building towards.
  return describeMaximum(card) ?? describeLevel(card.currentLevel, card.inGameTargetLevel);
}

function describeMaximum(card: DirectSlotCard): string | null {
  return isAtMaxLevel(card) ? translate('build.page.levelMaxReached', { level: card.currentLevel ?? '' }) : null;
}

function getUnclearQueueLines({ reasonCode }: DirectSlotCard, { reconciledState }: PanelOptions): string[] {
  // Unmatched queue entries are listed only when the incomplete observation is what blocks the
  // slot. For another reason they would point to the wrong cause.
  const isTheCause =
    reasonCode === 'direct-request-observation-incomplete' && reconciledState?.unmatchedQueueEntries.length;
  return isTheCause ? getUnmatchedQueueEntryLines(reconciledState) : [];
}
