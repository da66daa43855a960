import { expect, test } from 'vitest';
import type { ConfirmPageContent, ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import { SOLDIER_KEYS, waveField } from '../../rallyPoint/selectors.ts';
import type { SendFormRead, SendFormRoot, SendFormUnit } from '../../rallyPoint/sendForm.page.ts';
import { orderFor } from './scoutOrder.fixture.ts';
import { proveConfirmPage, proveFilledForm, proveSendForm } from './scoutProofs.ts';

const EXPECTED = { ...orderFor(1), unitKey: 't3', iconClass: 'u23' } as const;

const scout = (change: Partial<SendFormUnit> = {}): SendFormUnit => ({
  ...{ key: 't3', name: 'troop[t3]', disabled: false, iconClasses: ['unit', 'u23'], hero: false },
  ...{ available: '2', countLink: '2', ...change },
});

const form = (root: Partial<SendFormRoot> = {}, values: Partial<SendFormRead['values']> = {}): SendFormRead => ({
  root: {
    ...{ formActions: [], troopsTable: true, confirmForm: false, heroIcons: 0, xInputs: 1, yInputs: 1, okButtons: 1 },
    ...{ units: [scout()], eventTypes: [{ value: '4', disabled: false }], ...root },
  },
  values: { villageName: '', x: '-14', y: '-3', troops: { t1: '', t2: '0', t3: '2' }, ...values },
  ...{ eventTypeChecked: { 3: false, 4: true }, dialogCount: 0, heroEnabled: null, activeVillageIds: [] },
});

const radio = (value: string, change = {}) => ({
  ...{ name: 'troops[0][scoutTarget]', value, disabled: false, checked: false, inOptions: true, ...change },
});

function confirm(hidden: object = {}, content: Partial<ConfirmPageContent> = {}): ConfirmPageRead {
  const troops = Object.fromEntries(SOLDIER_KEYS.map((key) => [waveField(key), key === 't3' ? '2' : '0']));
  return {
    ...{ formCount: 1, troopsTableCount: 0, confirmButtonCount: 1 },
    content: {
      hidden: { x: '-14', y: '-3', eventType: '4', 'troops[0][villageId]': '11', ...troops, ...hidden },
      ...{ duplicates: [], inputs: {}, radios: [radio('1'), radio('2')], confirmButtons: 1, shortInfo: true },
      ...{ targetHref: null, playerLinks: 1, playerStrong: null, headline: null, inText: null, atText: null },
      ...{ atValue: null, ...content },
    },
  };
}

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

test.each([
  ['as typed', form(), true],
  ['a lost minus', form({}, { y: '3' }), false],
  ['a doubled digit', form({}, { troops: { t3: '22' } }), false],
  ['other troops', form({}, { troops: { t1: '5', t3: '2' } }), false],
  ['an attack', { ...form(), eventTypeChecked: { 3: true, 4: false } }, false],
])('the filled form: %s', (_, reading, isProven) => {
  expect(proveFilledForm(reading, EXPECTED)).toBe(isProven);
});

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
