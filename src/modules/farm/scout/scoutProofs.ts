/*
 * Decides from readings of the rally point whether a scout send may go on: before the form is
 * filled, after it is filled, and on the confirmation page. Nothing here touches the page; each
 * proof compares a reading with the expected target, count, unit and village. The first answers a
 * code that says what is wrong, the other two just yes or no. Numbers are compared as text, the
 * way the fields hold them.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import type { ConfirmPageRadio, ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import { CONFIRM_FIELDS, HERO_UNIT_KEY, RAID_EVENT_TYPE, TROOP_KEYS, waveField } from '../../rallyPoint/selectors.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';
import { SCOUT_SEND_CODE as CODE, type ScoutCode } from './scoutCodes.ts';
import type { ScoutMission, ScoutOrder } from './scoutQueue.ts';
import type { ScoutUnit } from './scoutUnits.ts';

export type ExpectedScouts = Pick<ScoutOrder, 'targetX' | 'targetY' | 'count' | 'sourceVillageId'> & ScoutUnit;

export const SCOUT_TARGET_FIELD = waveField('scoutTarget');
/**
 * proveMissionRadios asks for every value listed here, so a further mission also changes the
 * number of radios it must accept.
 */
export const SCOUT_MISSION_VALUES: Readonly<Record<ScoutMission, string>> = { resources: '1', defense: '2' };

/** Why the form is not fit for these scouts; null when it is. */
export function proveSendForm(form: SendFormRead, expected: ExpectedScouts): ScoutCode | null {
  const { root } = form;
  // Asking for exactly one catches a control that is missing as well as one that is doubled. A
  // null root ends here too, so the lines below can rely on it.
  if (!root?.troopsTable || root.confirmForm || [root.xInputs, root.yInputs, root.okButtons].some((n) => n !== 1)) {
    return CODE.SEND_FORM_MISSING;
  }
  const [scout, another] = root.units.filter(({ key }) => key === expected.unitKey);
  // The icon must agree as well as the key, because tribes share keys: t4 is the scout of several
  // tribes, each with an icon of its own.
  if (another || !scout?.iconClasses.includes(expected.iconClass)) return CODE.SCOUT_UNIT_MISSING;
  // An amount that cannot be read counts as 0, so it is too few for any count of 1 or more.
  if (scout.disabled || (scoutsAtHome(form, expected) ?? 0) < expected.count) return CODE.NOT_ENOUGH_SCOUTS;
  const raids = root.eventTypes.filter(({ value }) => value === RAID_EVENT_TYPE);
  return raids.length === 1 && !raids[0]?.disabled ? null : CODE.RAID_UNAVAILABLE;
}

export function scoutsAtHome({ root }: SendFormRead, { unitKey }: ScoutUnit): number | null {
  return onlyAmountIn(root?.units.find(({ key }) => key === unitKey)?.available);
}

export function proveFilledForm({ root, values, eventTypeChecked }: SendFormRead, expected: ExpectedScouts): boolean {
  // Takes the scouts' own field out, so that whatever is left must be blank or '0' and no other
  // troops go along.
  const { [expected.unitKey]: scouts, ...others } = values.troops;
  return (
    root !== null &&
    values.x === String(expected.targetX) &&
    values.y === String(expected.targetY) &&
    scouts === String(expected.count) &&
    Object.values(others).every((value) => value === '' || value === '0') &&
    Object.entries(eventTypeChecked).every(([value, isChecked]) => isChecked === (value === RAID_EVENT_TYPE))
  );
}

export function proveConfirmPage(confirm: ConfirmPageRead, expected: ExpectedScouts): boolean {
  const { formCount, troopsTableCount, content } = confirm;
  if (!content || formCount !== 1 || troopsTableCount !== 0) return false;
  const { duplicates, confirmButtons, radios, hidden } = content;
  // The scouts must match the count and all others must be exactly '0'. Only the hero's field may
  // be absent; a soldier field that is absent fails, as the page then does not say how many would
  // go.
  const isAsAsked = (key: string) => {
    const value = hidden[waveField(key)];
    if (key === expected.unitKey) return value === String(expected.count);
    return value === '0' || (key === HERO_UNIT_KEY && value === undefined);
  };
  return (
    duplicates.length === 0 &&
    confirmButtons === 1 &&
    proveMissionRadios(radios) &&
    hidden[CONFIRM_FIELDS.x] === String(expected.targetX) &&
    hidden[CONFIRM_FIELDS.y] === String(expected.targetY) &&
    hidden[CONFIRM_FIELDS.eventType] === RAID_EVENT_TYPE &&
    hidden[waveField('villageId')] === expected.sourceVillageId &&
    TROOP_KEYS.every(isAsAsked)
  );
}

/**
 * Two radios that between them hold both values means each value occurs once: '1' and '1' would
 * pass the length but lack '2'. Which one is checked is not looked at here.
 */
function proveMissionRadios(radios: readonly ConfirmPageRadio[]): boolean {
  return (
    radios.length === 2 &&
    radios.every(({ name, inOptions, disabled }) => name === SCOUT_TARGET_FIELD && inOptions && !disabled) &&
    Object.values(SCOUT_MISSION_VALUES).every((value) => radios.some((radio) => radio.value === value))
  );
}
