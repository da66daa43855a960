/** Whatever may be a list's start button, in any layout; the page's start-all button is among them. */
export const FARM_START_BUTTON_SELECTOR = [
  'button.startFarmList',
  '.farmListFooter button.startFarmList',
  'button.start',
  'button.startRaid',
  'button[name="startRaid"]',
  'form.slots button[type="submit"]',
  'form.slots input[type="submit"]',
  '.slotsWrapper button.start',
  '.slotsWrapper button.green',
  '.slotsWrapper input[type="submit"]',
  '.farmListWrapper button.start',
  '.farmListWrapper button.green',
  '.farmListWrapper input[type="submit"]',
  'button.startAll',
  'button.startAllFarmLists',
  '.startAll button',
  '.startRaid button',
].join(', ');

export const FARM_TARGET_ROW_SELECTOR = 'tr.slot, .listEntry';
export const FARM_CHECKBOX_SELECTOR = 'input[type="checkbox"]';

/** Whatever may hold one list's rows. */
export const FARM_LIST_CONTAINER_SELECTOR = [
  'form.slots',
  '.slotsWrapper',
  'div.slotsWrapper',
  '.farmListWrapper',
  'div.farmListWrapper',
  'form',
  '.raidList',
  '.farmList',
  '.listContainer',
  'li',
].join(', ');

export const LAST_RAID_LOST_SELECTOR = '.lastRaidState.attack_lost_small';
export const LAST_RAID_WON_WITH_LOSSES_SELECTOR = '.lastRaidState.attack_won_withLosses_small';

export const FARM_START_ALL_BUTTON_SELECTOR = '#stickyPin button.startAllFarmLists';

export const FARM_ROW_DISABLED_CLASS = 'disabled';
export const FARM_ROW_SLOT_CHECKBOX_SELECTOR = 'input[name="selectOne"][data-slot-id]';
export const FARM_ROW_TARGET_LINK_SELECTOR = 'td.target a';
export const FARM_ROW_CONTEXT_MENU_OPENER_SELECTOR = ':scope > td.openContextMenu > a';
export const FARM_ROW_CONTEXT_MENU_SELECTOR = 'td.openContextMenu .contextMenuWrapper .contextMenu';
export const FARM_ROW_DEACTIVATE_CLASS = 'deactivate';
/** Entries of a row's menu that are never pressed. */
export const FARM_ROW_MENU_FORBIDDEN_CLASSES = Object.freeze(['delete', 'duplicate', 'edit', 'activate'] as const);

export const FARM_LIST_WRAPPER_SELECTOR = '.farmListWrapper';
export const FARM_LIST_STATUS_SELECTOR = '.farmListHeader .farmListStatus';
export const FARM_LIST_HEADER_START_SELECTOR = '.farmListHeader button.startFarmList';
export const FARM_LIST_ADD_TARGET_SELECTOR = 'tbody td.addTarget';
export const FARM_LIST_NAME_SELECTOR = [
  ':scope > .farmListHeader .farmListName .name',
  '.farmListHeader .farmListName .name',
  ':scope > .farmListHeader .name',
  '.farmListHeader .name',
  ':scope > .farmListHeader .title',
  '.farmListHeader .title',
].join(', ');

/** Carries the list's id in the game. */
export const FARM_LIST_ID_HANDLE_SELECTOR = ':scope > .farmListHeader .dragAndDrop[data-list]';
export const FARM_LIST_ROW_ID_INPUT_SELECTOR = 'input[name="selectOne"][data-farm-list-id]';
export const FARM_LIST_SELECT_ALL_ID_INPUT_SELECTOR = 'input[name="selectAll"][data-farm-list-id]';
export const SELECT_ALL_BASE_SELECTOR = 'input[type="checkbox"][name="selectAll"][data-check-all="true"]';

export const HEADER_START_BUTTON_SELECTOR = ':scope > .farmListHeader > button.startFarmList';
export const FOOTER_START_BUTTON_SELECTOR = ':scope > .slotsWrapper .farmListFooter > button.startFarmList';

/** Where pages without wrappers show a list. */
export const LEGACY_LIST_SELECTOR = 'form.slots, .slotsWrapper, div.slotsWrapper';
