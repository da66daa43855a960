/*
 * Holds the CSS selectors and class names by which farm lists, their rows and their buttons are
 * found, composed from a few base selectors so that a changed class needs one edit. Comma-joined
 * selectors are unions over several layouts. Those that begin with :scope work only when queried
 * from the right element, such as the list wrapper or the row.
 */
import { RALLY_POINT_CONTENT } from '../../rallyPoint/selectors.ts';

/**
 * Taken from the rally point's selectors, and built into the unions below, so a change there
 * reaches them too.
 */
export const FARM_LIST_WRAPPER_SELECTOR = RALLY_POINT_CONTENT['farm-list'];
export const FARM_LIST_HEADER_SELECTOR = '.farmListHeader';
export const FARM_LIST_FOOTER_SELECTOR = '.farmListFooter';
export const FARM_LIST_SLOTS_SELECTOR = '.slotsWrapper';
export const FARM_LIST_START_SELECTOR = 'button.startFarmList';

/** Whatever may be a list's start button, in any layout; the page's start-all button is among them. */
export const FARM_START_BUTTON_SELECTOR = [
  FARM_LIST_START_SELECTOR,
  `${FARM_LIST_FOOTER_SELECTOR} ${FARM_LIST_START_SELECTOR}`,
  'button.start',
  'button.startRaid',
  'button[name="startRaid"]',
  'form.slots button[type="submit"]',
  'form.slots input[type="submit"]',
  `${FARM_LIST_SLOTS_SELECTOR} button.start`,
  `${FARM_LIST_SLOTS_SELECTOR} button.green`,
  `${FARM_LIST_SLOTS_SELECTOR} input[type="submit"]`,
  `${FARM_LIST_WRAPPER_SELECTOR} button.start`,
  `${FARM_LIST_WRAPPER_SELECTOR} button.green`,
  `${FARM_LIST_WRAPPER_SELECTOR} input[type="submit"]`,
  'button.startAll',
  'button.startAllFarmLists',
  '.startAll button',
  '.startRaid button',
].join(', ');

/**
 * Only the table layout. The union below must not be used as a prefix: appending " a" to it would
 * narrow just its last part.
 */
export const FARM_SLOT_ROW_SELECTOR = 'tr.slot';
/** `.listEntry` is a target in another layout, not a village of the sidebar. */
export const FARM_TARGET_ROW_SELECTOR = `${FARM_SLOT_ROW_SELECTOR}, .listEntry`;
/**
 * Matches the select-all box as well as the row boxes, so totals counted with it include both.
 */
export const FARM_CHECKBOX_SELECTOR = 'input[type="checkbox"]';

/** Whatever may hold one list's rows. */
export const FARM_LIST_CONTAINER_SELECTOR = [
  'form.slots',
  FARM_LIST_SLOTS_SELECTOR,
  `div${FARM_LIST_SLOTS_SELECTOR}`,
  FARM_LIST_WRAPPER_SELECTOR,
  `div${FARM_LIST_WRAPPER_SELECTOR}`,
  'form',
  '.raidList',
  '.farmList',
  '.listContainer',
  'li',
].join(', ');

export const LAST_RAID_STATE_SELECTOR = '.lastRaidState';
/**
 * Joined without a blank, so both classes must sit on the same element.
 */
export const LAST_RAID_LOST_SELECTOR = `${LAST_RAID_STATE_SELECTOR}.attack_lost_small`;
export const LAST_RAID_WON_WITH_LOSSES_SELECTOR = `${LAST_RAID_STATE_SELECTOR}.attack_won_withLosses_small`;

/**
 * Narrower than the candidates above: only the button inside the sticky bar.
 */
export const FARM_START_ALL_BUTTON_SELECTOR = '#stickyPin button.startAllFarmLists';

/**
 * A bare class name without a dot, so it cannot serve as a selector as it stands.
 */
export const FARM_ROW_DISABLED_CLASS = 'disabled';
/**
 * The name keeps the select-all box out, which the general checkbox selector does not.
 */
const ROW_CHECKBOX = 'input[name="selectOne"]';
export const FARM_ROW_SLOT_CHECKBOX_SELECTOR = `${ROW_CHECKBOX}[data-slot-id]`;
/**
 * Slot 11 gives input[name="selectOne"][data-slot-id="11"]. The id is inserted as it is, so it
 * must not contain a double quote.
 */
export const rowCheckboxOfSlot = (slotId: string): string => `${ROW_CHECKBOX}[data-slot-id="${slotId}"]`;
export const FARM_ROW_TARGET_LINK_SELECTOR = 'td.target a';
/**
 * To be queried from the row element itself; the child steps keep links deeper in the cell, such
 * as menu entries, from matching.
 */
export const FARM_ROW_CONTEXT_MENU_OPENER_SELECTOR = ':scope > td.openContextMenu > a';
export const FARM_ROW_CONTEXT_MENU_SELECTOR = 'td.openContextMenu .contextMenuWrapper .contextMenu';
export const FARM_ROW_DEACTIVATE_CLASS = 'deactivate';
/** Entries of a row's menu that are never pressed. */
export const FARM_ROW_MENU_FORBIDDEN_CLASSES = Object.freeze(['delete', 'duplicate', 'edit', 'activate'] as const);

export const FARM_LIST_STATUS_SELECTOR = `${FARM_LIST_HEADER_SELECTOR} .farmListStatus`;
/**
 * Accepts the button at any depth of the header, whereas the header start button below must be a
 * direct child.
 */
export const FARM_LIST_HEADER_START_SELECTOR = `${FARM_LIST_HEADER_SELECTOR} ${FARM_LIST_START_SELECTOR}`;
export const FARM_LIST_ADD_TARGET_SELECTOR = 'tbody td.addTarget';
/**
 * The order of the entries gives no priority: querySelector returns the first match in document
 * order, whichever entry it fits.
 */
export const FARM_LIST_NAME_SELECTOR = [
  `:scope > ${FARM_LIST_HEADER_SELECTOR} .farmListName .name`,
  `${FARM_LIST_HEADER_SELECTOR} .farmListName .name`,
  `:scope > ${FARM_LIST_HEADER_SELECTOR} .name`,
  `${FARM_LIST_HEADER_SELECTOR} .name`,
  `:scope > ${FARM_LIST_HEADER_SELECTOR} .title`,
  `${FARM_LIST_HEADER_SELECTOR} .title`,
].join(', ');

/** Carries the list's id in the game. */
export const FARM_LIST_ID_HANDLE_SELECTOR = `:scope > ${FARM_LIST_HEADER_SELECTOR} .dragAndDrop[data-list]`;
/**
 * Together with the select-all input below, this gives two independent places to read a list's id
 * from.
 */
export const FARM_LIST_ROW_ID_INPUT_SELECTOR = `${ROW_CHECKBOX}[data-farm-list-id]`;
export const FARM_LIST_SELECT_ALL_ID_INPUT_SELECTOR = 'input[name="selectAll"][data-farm-list-id]';
/**
 * All three attributes are required, so a checkbox that only shares the name does not match.
 */
export const SELECT_ALL_BASE_SELECTOR = 'input[type="checkbox"][name="selectAll"][data-check-all="true"]';

export const HEADER_START_BUTTON_SELECTOR = `:scope > ${FARM_LIST_HEADER_SELECTOR} > ${FARM_LIST_START_SELECTOR}`;
/**
 * The leading child step binds the footer to the queried list's own slots, which keeps the buttons
 * of other lists out.
 */
export const FOOTER_START_BUTTON_SELECTOR = `:scope > ${FARM_LIST_SLOTS_SELECTOR} ${FARM_LIST_FOOTER_SELECTOR} > ${FARM_LIST_START_SELECTOR}`;

/** Where pages without wrappers show a list. */
export const LEGACY_LIST_SELECTOR = `form.slots, ${FARM_LIST_SLOTS_SELECTOR}, div${FARM_LIST_SLOTS_SELECTOR}`;

/** A list's footer counts the troops that the ticked targets take. */
export const SUMMED_TROOPS_SELECTOR = '.summedTroops';
export const UNIT_ICON_SELECTOR = 'i.unit_small';
