import type { BuildPageProof } from './buildPageProof.page.ts';

/** Why a village view or a building slot was not reached. */
export const BUILD_UI_NAVIGATION_CODE = {
  VIEW_UNKNOWN: 'navigation-view-unknown',
  CONTROL_NOT_RESOLVED: 'navigation-control-not-resolved',
  CLICK_FAILED: 'navigation-click-failed',
  CONTEXT_NOT_LOADED: 'navigation-context-not-loaded',
  VILLAGE_IDENTITY_MISMATCH: 'navigation-village-identity-mismatch',
  SLOT_NOT_RESOLVED: 'navigation-slot-not-resolved',
  SLOT_IDENTITY_MISMATCH: 'navigation-slot-identity-mismatch',
  SLOT_POST_CLICK_MISMATCH: 'navigation-slot-post-click-mismatch',
  SLOT_WRAPPER_AMBIGUOUS: 'navigation-slot-wrapper-ambiguous',
  SLOT_TARGET_NOT_FOUND: 'navigation-slot-target-not-found',
  SLOT_TARGET_NOT_VISIBLE: 'navigation-slot-target-not-visible',
  SLOT_TARGET_UNSTABLE: 'navigation-slot-target-unstable',
  SLOT_MOUSE_MOVE_FAILED: 'navigation-slot-mouse-move-failed',
  SLOT_PAGE_NOT_PROVEN: 'navigation-slot-page-not-proven',
  SLOT_PAGE_NOT_LOADED: 'navigation-slot-page-not-loaded',
  SLOT_POINT_CHECK_FAILED: 'navigation-slot-point-check-failed',
  WALL_CLICK_TARGET_UNPROVEN: 'navigation-wall-click-target-unproven',
  HOST_CHANGED: 'navigation-host-changed',
} as const;

export type BuildUiNavigationCode = (typeof BUILD_UI_NAVIGATION_CODE)[keyof typeof BUILD_UI_NAVIGATION_CODE];

/** The page's structure did not prove the slot: the next try ends the same way. */
export const BUILD_UI_NAVIGATION_STRUCTURAL_CODES: readonly BuildUiNavigationCode[] = [
  BUILD_UI_NAVIGATION_CODE.SLOT_NOT_RESOLVED,
  BUILD_UI_NAVIGATION_CODE.SLOT_IDENTITY_MISMATCH,
  BUILD_UI_NAVIGATION_CODE.SLOT_WRAPPER_AMBIGUOUS,
  BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_FOUND,
  BUILD_UI_NAVIGATION_CODE.SLOT_TARGET_NOT_VISIBLE,
  BUILD_UI_NAVIGATION_CODE.SLOT_PAGE_NOT_PROVEN,
  BUILD_UI_NAVIGATION_CODE.SLOT_POINT_CHECK_FAILED,
  BUILD_UI_NAVIGATION_CODE.WALL_CLICK_TARGET_UNPROVEN,
];

/** Plain data that may be logged and stored: no page text, no markup, no whole address. */
export type NavigationDetails = Readonly<Record<string, unknown>>;

export type NavigationFailure = { ok: false; code: BuildUiNavigationCode; details: NavigationDetails };

/** `clicked` is false when the page showed the view already. */
export type VillageViewReached = { ok: true; clicked: boolean; url: string };

export type SlotPageKind = 'field-page' | 'building-page' | 'construction-choice-page';

export type SlotOpened = {
  ok: true;
  url: string;
  pageKind: SlotPageKind;
  evidence: { urlPath: string | null; page: BuildPageProof | null };
};

export type NavigationResult<Success = VillageViewReached | SlotOpened> = Success | NavigationFailure;

export function navigationFailure(code: BuildUiNavigationCode, details: NavigationDetails = {}): NavigationFailure {
  return { ok: false, code, details };
}

/** Whether a press was made, and the page it leads to did not come. */
export function isNotLoaded(result: NavigationResult<{ ok: true }>): boolean {
  return !result.ok && result.code === BUILD_UI_NAVIGATION_CODE.CONTEXT_NOT_LOADED;
}
