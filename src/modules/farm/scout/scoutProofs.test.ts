/*
 * Checks the three page proofs against readings that pass and against variants of them with
 * something changed. The blank form is judged by the code it answers, the filled form and the
 * confirmation page by true or false. A row that stops failing means that the proof has lost a
 * condition.
 */
import { expect, test } from 'vitest';
import type { SendFormRoot } from '../../rallyPoint/sendForm.page.ts';
import { confirm, EXPECTED, form, radio, scout } from './scoutPages.fixture.ts';
import { proveConfirmPage, proveFilledForm, proveSendForm } from './scoutProofs.ts';

// Two rows for the same unit report a missing unit, not a sum of both. An unreadable amount ends
// like too small a one, because it counts as 0, which is below the 2 asked for.
test.each<[Partial<SendFormRoot>, string | null]>([
  [{}, null],
  [{ okButtons: 2 }, 'scout-send-form-missing'],
  [{ confirmForm: true }, 'scout-send-form-missing'],
  [{ units: [scout({ iconClasses: ['u3'] })] }, 'scout-unit-not-in-form'],
  [{ units: [scout(), scout()] }, 'scout-unit-not-in-form'],
  [{ units: [scout({ available: '1' })] }, 'scout-not-enough-scouts'],
  [{ units: [scout({ available: null })] }, 'scout-not-enough-scouts'],
  [{ units: [scout({ disabled: true })] }, 'scout-not-enough-scouts'],
  [{ eventTypes: [{ value: '4', disabled: true }] }, 'scout-raid-unavailable'],
])('the blank form, case %#', (root, code) => {
  expect(proveSendForm(form(root), EXPECTED)).toBe(code);
});

// Values are compared as text, so '3' is not '-3' and '22' is not '2'. The row with '22' has no t1
// or t2 at all and fails on the count alone.
test.each([
  ['as typed', form(), true],
  ['a lost minus', form({}, { y: '3' }), false],
  ['a doubled digit', form({}, { troops: { t3: '22' } }), false],
  ['other troops', form({}, { troops: { t1: '5', t3: '2' } }), false],
  ['an attack', { ...form(), eventTypeChecked: { 3: true, 4: false } }, false],
])('the filled form: %s', (_, reading, isProven) => {
  expect(proveFilledForm(reading, EXPECTED)).toBe(isProven);
});

// A missing hero field passes, but a missing soldier field does not: undefined is not '0'. The
// last row fails on the troops table alone, although the rest of the page is as asked.
test.each([
  ['as asked, without a field for the hero', confirm(), true],
  ['the hero along', confirm({ 'troops[0][t11]': '1' }), false],
  ['a troop field missing', confirm({ 'troops[0][t5]': undefined }), false],
  ['more scouts', confirm({ 'troops[0][t3]': '6' }), false],
  ['another place', confirm({ x: '14' }), false],
  ['another village', confirm({ 'troops[0][villageId]': '12' }), false],
  ['an attack', confirm({ eventType: '3' }), false],
  ['a field twice', confirm({}, { duplicates: ['x'] }), false],
  ['two buttons', confirm({}, { confirmButtons: 2 }), false],
  ['a third radio', confirm({}, { radios: [radio('1'), radio('2'), radio('3')] }), false],
  ['a radio elsewhere', confirm({}, { radios: [radio('1'), radio('2', { inOptions: false })] }), false],
  ['the send form still there', { ...confirm(), troopsTableCount: 1 }, false],
])('the confirmation page: %s', (_, reading, isProven) => {
  expect(proveConfirmPage(reading, EXPECTED)).toBe(isProven);
});
