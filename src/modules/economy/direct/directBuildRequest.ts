import type { ResourceGroup } from '../../../game/catalog/buildAction.ts';
import type { BuildTemplate } from '../templates/buildTemplate.ts';
import type { DirectBuildRefusal } from './directBuildError.ts';
import type { UpgradeAllSummary } from './upgradeAllSummary.ts';

/** What the owner asks for in one village, without a template. */
export type DirectBuildRequest =
  | DirectDraftItem
  | { readonly kind: 'village-upgrade-all-to-max'; readonly includeResourceFields: boolean }
  | { readonly kind: 'draft'; readonly items: readonly DirectDraftItem[] };

export type DirectDraftItem =
  | {
      readonly kind: `${'building' | 'resource-field'}-upgrade-${'one-level' | 'to-max'}`;
      readonly slotId: number;
    }
  | {
      readonly kind: `${'building' | 'resource-field'}-upgrade-to-level`;
      readonly slotId: number;
      readonly targetLevel: number;
    }
  | {
      readonly kind: 'building-construct';
      readonly slotId: number;
      readonly buildingKey: string;
      readonly targetLevel: number;
    }
  | { readonly kind: 'building-construct-max'; readonly slotId: number; readonly buildingKey: string }
  | {
      readonly kind: 'resource-group-upgrade-to-level';
      readonly group: ResourceGroup;
      readonly targetLevel: number;
      /** Only for the group "all". */
      readonly finishWithGold?: true;
    };

export type DirectBuildRequestKind = DirectBuildRequest['kind'];

/** What a request comes down to in the village as the game shows it; the bot's own queue is not counted. */
export type ResolvedDirectBuildRequest = {
  readonly mode:
    | 'existing-building'
    | 'resource-field'
    | 'new-construction'
    | 'resource-group'
    | 'village-upgrade-all'
    | 'draft';
  readonly slotId: number | null;
  readonly buildingKey: string | null;
  readonly group: ResourceGroup | null;
  /** Of a group its lowest field. */
  readonly currentLevel: number | null;
  readonly targetLevel: number | null;
  /** Where the game's own queue takes the slot already. */
  readonly queuedTopLevel: number | null;
  readonly physicalUpgradeCount: number;
  readonly items?: readonly ResolvedDraftItem[];
  readonly upgradeAll?: UpgradeAllSummary;
};

export type ResolvedDraftItem = {
  readonly itemIndex: number;
  readonly request: DirectDraftItem;
  readonly resolved: ResolvedDirectBuildRequest;
};

/** The plan spec stands in a template's place, and is never stored in the library. */
export type DirectBuildResolution =
  | { readonly ok: true; readonly resolved: ResolvedDirectBuildRequest; readonly planSpec: BuildTemplate }
  | { readonly ok: false; readonly resolved: null; readonly planSpec: null; readonly error: DirectBuildRefusal };

export const DIRECT_BUILD_REQUEST_KIND = {
  BUILDING_UPGRADE_ONE_LEVEL: 'building-upgrade-one-level',
  BUILDING_UPGRADE_TO_LEVEL: 'building-upgrade-to-level',
  BUILDING_UPGRADE_TO_MAX: 'building-upgrade-to-max',
  BUILDING_CONSTRUCT: 'building-construct',
  BUILDING_CONSTRUCT_MAX: 'building-construct-max',
  RESOURCE_FIELD_UPGRADE_ONE_LEVEL: 'resource-field-upgrade-one-level',
  RESOURCE_FIELD_UPGRADE_TO_LEVEL: 'resource-field-upgrade-to-level',
  RESOURCE_FIELD_UPGRADE_TO_MAX: 'resource-field-upgrade-to-max',
  RESOURCE_GROUP_UPGRADE_TO_LEVEL: 'resource-group-upgrade-to-level',
  VILLAGE_UPGRADE_ALL_TO_MAX: 'village-upgrade-all-to-max',
  DRAFT: 'draft',
} as const satisfies Record<string, DirectBuildRequestKind>;

export const DIRECT_DRAFT_MAX_ITEMS = 30;
