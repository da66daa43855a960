/*
 * Runs verifyConfirmationPage on a page that shows the expected raid except for one field per row,
 * and compares the reason it gives. A row with a null reason has to pass.
 */
import { expect, test } from 'vitest';
import { TROOP_KEYS, waveField } from '../../rallyPoint/selectors.ts';
import { verifyConfirmationPage } from './confirmationCheck.ts';

const EXPECTED = { troops: { t1: 1120 }, target: { x: 0, y: -3 }, sourceVillageId: '20001' };
/**
 * Later entries replace the zeros of the spread, so the order matters: only t1 ends up above 0.
 */
const FIELDS = {
  ...Object.fromEntries(TROOP_KEYS.map((key) => [waveField(key), '0'])),
  eventType: '4',
  x: '0',
  y: '-3',
  'troops[0][t1]': '1120',
  'troops[0][villageId]': '20001',
};

test.each([
  ['x', '0', null],
  ['troops[0][t11]', null, null],
  ['eventType', null, 'Hidden eventType input not found'],
  ['eventType', '3', 'Movement type is not Raid (eventType=3)'],
  ['x', '', 'target coordinates do not match'],
  ['y', '3', 'target coordinates do not match'],
  ['troops[0][t1]', '112', 'troop counts do not match'],
  ['troops[0][t4]', '1', 'troop counts do not match'],
  ['troops[0][t4]', null, 'troop counts do not match'],
  ['troops[0][t11]', '1', 'Hero (t11) count must be zero'],
  ['troops[0][villageId]', '20002', 'source village ID does not match'],
  ['troops[0][villageId]', null, 'source village ID does not match'],
])('a confirmation page whose %s is %j: %s', (name, value, reason) => {
  const others = Object.entries(FIELDS).filter(([other]) => other !== name);
  // Null leaves the field out altogether, while '' keeps it but empties it. An empty x must not
  // pass for the expected 0.
  const fields = Object.fromEntries(value === null ? others : [...others, [name, value]]);
  const check = verifyConfirmationPage({ hidden: fields, inputs: fields, inText: null, atText: null }, EXPECTED);
  // A null reason stays null through &&, so toEqual then demands null itself.
  expect(check.reason).toEqual(reason && expect.stringContaining(reason));
});
