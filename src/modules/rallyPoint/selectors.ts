import { DIALOG } from '../../game/dialogs.ts';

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

/** The controls of the send form and of its confirmation page, each by its own mark, whatever it stands in. */
export const SEND_CONTROLS = {
  troops: '#troops',
  x: '#xCoordInput',
  y: '#yCoordInput',
  villageName: '#enterVillageName',
  eventType: 'input[type="radio"][name="eventType"]',
  ok: 'button#ok',
  confirmForm: 'form#troopSendForm',
  confirm: 'button#confirmSendTroops',
} as const;

/** What stands on one tab of the rally point and on no other. */
export const RALLY_POINT_CONTENT = {
  overview: '.rallyPointOverviewContainer',
  'send-troops': SEND_CONTROLS.troops,
  simulator: '#rallyPointSimulators',
  'farm-list': '.farmListWrapper',
} as const;

const SEND_ROOT = '.a2b';

/** The send form's controls in the game's usual containers. */
export const SEND_SELECTORS = {
  tileDetails: DIALOG.tile,
  raidLink: `${DIALOG.tile} a[href*="eventType=${RAID_EVENT_TYPE}"][href*="targetMapId="]`,
  sendRoot: SEND_ROOT,
  troopsTable: `${SEND_ROOT} table${SEND_CONTROLS.troops}`,
  xInput: `${SEND_ROOT} ${SEND_CONTROLS.x}`,
  yInput: `${SEND_ROOT} ${SEND_CONTROLS.y}`,
  okButton: `${SEND_ROOT} ${SEND_CONTROLS.ok}`,
  confirmForm: SEND_CONTROLS.confirmForm,
  confirmButton: `${SEND_CONTROLS.confirmForm} ${SEND_CONTROLS.confirm}`,
  overview: RALLY_POINT_CONTENT.overview,
} as const;

/** A group of troops, on the overview and on the confirmation page. */
export const TROOP_TABLE = {
  table: 'table.troop_details',
  headline: 'td.troopHeadline',
  units: 'tbody.units',
} as const;

/** The row of the overview that counts the village's own troops at home. */
export const OWN_TROOPS_ROW = '#unitRowAtTown';

export const troopControl = (unitKey: string): string => `input[name="troop[${unitKey}]"]`;
export const eventTypeControl = (value: string): string => `${SEND_CONTROLS.eventType}[value="${value}"]`;

export const troopInputSelector = (unitKey: string): string => `${SEND_SELECTORS.troopsTable} ${troopControl(unitKey)}`;
export const eventTypeSelector = (value: string): string => `${SEND_ROOT} ${eventTypeControl(value)}`;

/** Names of the confirmation page's fields. */
export const CONFIRM_FIELDS = { eventType: 'eventType', x: 'x', y: 'y' } as const;

/** The confirmation page's field for one unit type, or for `villageId`, of the first wave. */
export const waveField = (key: string): string => `troops[0][${key}]`;

/** Which wave and unit type a field of the confirmation page is for; null for other fields. */
export function readWaveField(name: string): { wave: number; key: string } | null {
  const [, wave, key = ''] = /^troops\[(\d+)\](?:\[(\w+)\])?/.exec(name) ?? [];
  return wave === undefined ? null : { wave: Number(wave), key };
}
