/*
 * Describes the two answers given to the owner's panel: the action model with a card for each
 * slot, and the chooser for one empty slot. Cards and resource groups share Verdict, which says
 * whether anything can be asked for and why not. Cards are told apart by `region` and chooser
 * results by `ok`. The only runtime value is the table of action names, from which the action type
 * is derived.
 */
import type { ResourceGroup } from '../../../game/catalog/buildAction.ts';
import type { BuildingCosts } from '../../../game/catalog/buildingLevelData.ts';
import type { AvailabilityStatus } from '../village/buildingAvailability.ts';
import type { UnclearQueueEntrySummary } from '../village/buildUnclearQueueEntries.ts';
import type { DirectBuildRefusal } from './directBuildError.ts';

/** What the owner can ask for on each slot of a village. Cards by rising slot id. */
export type DirectSlotActionModel = {
  readonly observationComplete: boolean;
  readonly observationWarnings: readonly string[];
  /**
   * True when an unclear order cannot be confined to certain slots, in which case every card and
   * group is closed.
   */
  readonly unclearQueueVillageWide: boolean;
  readonly unclearQueueEntries: readonly UnclearQueueEntrySummary[];
  readonly resourceFields: readonly DirectFieldCard[];
  /** All, wood, clay, iron, crop. */
  readonly resourceGroups: readonly DirectResourceGroup[];
  readonly cityBuildings: readonly DirectCityCard[];
};

export type DirectSlotCard = DirectFieldCard | DirectCityCard;

type DirectFieldCard = SlotCardFacts & { readonly region: 'resource-field' };

export type DirectCityCard = SlotCardFacts & {
  readonly region: 'ordinary-slot' | 'special-slot';
  readonly empty: boolean;
  readonly special: boolean;
};

export type SlotCardFacts = Verdict & {
  readonly slotId: number;
  readonly buildingKey: string | null;
  readonly gid: number | null;
  /**
   * Zero on an empty slot and null when the level could not be read, so the two must not be
   * treated alike.
   */
  readonly currentLevel: number | null;
  readonly inGameTargetLevel: number | null;
  /**
   * Null when no maximum could be verified; growth is then refused rather than guessed.
   */
  readonly maxLevel: number | null;
  /** Of the level after those that the game has queued. */
  readonly nextLevelCost: LevelCost | null;
  /**
   * Empty on a refused card. An empty slot offers the two build actions, an occupied one the three
   * upgrades.
   */
  readonly actions: readonly DirectSlotAction[];
};

export type DirectResourceGroup = Verdict & {
  readonly group: ResourceGroup;
  readonly fieldCount: number;
  readonly fieldSlotIds: readonly number[];
  /** Null unless the level of every field is known. */
  readonly lowestLevel: number | null;
  readonly highestLevel: number | null;
  readonly maxLevel: number | null;
};

/**
 * An open card or group carries a null reasonCode. The queue entries accompany a refusal for an
 * unclear order and show which orders caused it.
 */
export type Verdict = {
  readonly actionable: boolean;
  readonly reasonCode: DirectBuildRefusal['code'] | null;
  readonly unclearQueueEntries?: readonly UnclearQueueEntrySummary[];
};

export type LevelCost = BuildingCosts & { readonly level: number; readonly buildTimeSeconds1x: number };

export type DirectSlotAction = (typeof DIRECT_SLOT_ACTION)[keyof typeof DIRECT_SLOT_ACTION];

/**
 * Checking `ok` narrows `error`, so a caller needs no null test of its own. Entries exist in both
 * cases, but are an empty list on refusal.
 */
export type EmptySlotChooser = { readonly slotId: number; readonly entries: readonly EmptySlotChooserEntry[] } & (
  | { readonly ok: true; readonly error: null }
  | { readonly ok: false; readonly error: DirectBuildRefusal }
);

export type EmptySlotChooserEntry = {
  readonly buildingKey: string;
  readonly name: string | null;
  readonly gid: number;
  readonly group: 'infrastructure' | 'army' | 'resources';
  readonly status: AvailabilityStatus;
  /**
   * Can be false while status is 'available', for instance when the maximum level is unverified or
   * an unclear order may concern the building.
   */
  readonly selectable: boolean;
  readonly maxLevel: number | null;
  readonly firstLevelCost: LevelCost | null;
  /**
   * The code is a plain string because building rules such as 'tribe-not-allowed' appear here
   * beside the codes with the direct-request prefix.
   */
  readonly reason: { readonly code: string; readonly details?: DirectBuildRefusal['details'] } | null;
};

/**
 * The `as const` keeps the literal strings; without it DirectSlotAction would widen to string and
 * accept anything.
 */
export const DIRECT_SLOT_ACTION = {
  UPGRADE_ONE_LEVEL: 'upgrade-one-level',
  UPGRADE_TO_LEVEL: 'upgrade-to-level',
  UPGRADE_TO_MAX: 'upgrade-to-max',
  BUILD: 'build',
  BUILD_MAX: 'build-max',
} as const;
