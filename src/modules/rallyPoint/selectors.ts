/** The ten unit types of a tribe, in the game's order. */
export const SOLDIER_KEYS = ['t1', 't2', 't3', 't4', 't5', 't6', 't7', 't8', 't9', 't10'] as const;
export const HERO_UNIT_KEY = 't11';
export const TROOP_KEYS = [...SOLDIER_KEYS, HERO_UNIT_KEY] as const;

export type SoldierKey = (typeof SOLDIER_KEYS)[number];
export type TroopKey = (typeof TROOP_KEYS)[number];
/** A missing key means none. */
export type TroopCounts = Partial<Record<TroopKey, number>>;

export const RAID_EVENT_TYPE = '4';
export const SEND_FORM_ACTION = '/build.php?gid=16&tt=2';

export const SEND_SELECTORS = {
  tileDetails: '#tileDetails',
  raidLink: '#tileDetails a[href*="eventType=4"][href*="targetMapId="]',
  sendRoot: '.a2b',
  troopsTable: '.a2b table#troops',
  xInput: '.a2b #xCoordInput',
  yInput: '.a2b #yCoordInput',
  villageNameInput: '.a2b #enterVillageName',
  okButton: '.a2b button#ok',
  confirmForm: 'form#troopSendForm',
  confirmButton: 'form#troopSendForm button#confirmSendTroops',
  overview: '.rallyPointOverviewContainer',
} as const;

/** The row of the overview that counts the village's own troops at home. */
export const OWN_TROOPS_ROW = '#unitRowAtTown';

export const troopInputSelector = (unitKey: string): string =>
  `${SEND_SELECTORS.troopsTable} input[name="troop[${unitKey}]"]`;

export const eventTypeSelector = (value: string): string =>
  `${SEND_SELECTORS.sendRoot} input[name="eventType"][value="${value}"]`;

/** The confirmation page's field for one unit type, or for `villageId`, of the first wave. */
export const waveField = (key: string): string => `troops[0][${key}]`;
