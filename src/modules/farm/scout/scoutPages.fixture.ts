/*
 * Builds the page readings that the scout tests feed to the proofs and to a whole send. Left
 * alone, the send form and the confirmation page agree with EXPECTED; a test passes in just the
 * part it wants different. Overrides are spread last and one level deep, so a given key replaces
 * the default value whole.
 */
import type { ConfirmPageContent, ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import { SOLDIER_KEYS, waveField } from '../../rallyPoint/selectors.ts';
import type { SendFormRead, SendFormRoot, SendFormUnit } from '../../rallyPoint/sendForm.page.ts';
import { orderFor } from './scoutOrder.fixture.ts';

/** The rally point's pages for these scouts, filled in as asked. */
export const EXPECTED = { ...orderFor(1), unitKey: 't3', iconClass: 'u23' } as const;

export const scout = (change: Partial<SendFormUnit> = {}): SendFormUnit => ({
  key: 't3',
  name: 'troop[t3]',
  disabled: false,
  iconClasses: ['unit', 'u23'],
  hero: false,
  available: '2',
  countLink: '2',
  ...change,
});

/**
 * The same defaults serve as the blank and the filled form, since proveSendForm never looks at
 * `values`. Overriding `troops` replaces the whole record: { t3: '22' } leaves no t1 or t2.
 */
export const form = (root: Partial<SendFormRoot> = {}, values: Partial<SendFormRead['values']> = {}): SendFormRead => ({
  root: {
    formActions: [],
    troopsTable: true,
    confirmForm: false,
    heroIcons: 0,
    xInputs: 1,
    yInputs: 1,
    okButtons: 1,
    units: [scout()],
    eventTypes: [{ value: '4', disabled: false }],
    ...root,
  },
  values: { villageName: '', x: '-14', y: '-3', troops: { t1: '', t2: '0', t3: '2' }, ...values },
  eventTypeChecked: { 3: false, 4: true },
  dialogCount: 0,
  heroEnabled: null,
  activeVillageIds: [],
});

export const radio = (value: string, change = {}) => ({
  name: 'troops[0][scoutTarget]',
  value,
  disabled: false,
  checked: false,
  inOptions: true,
  ...change,
});

export function confirm(hidden: object = {}, content: Partial<ConfirmPageContent> = {}): ConfirmPageRead {
  // The caller's `hidden` is spread after these fields, so it can overwrite a troop field by its
  // full name, or give undefined to make it read as missing.
  const troops = Object.fromEntries(SOLDIER_KEYS.map((key) => [waveField(key), key === 't3' ? '2' : '0']));
  return {
    formCount: 1,
    troopsTableCount: 0,
    confirmButtonCount: 1,
    content: {
      hidden: { x: '-14', y: '-3', eventType: '4', 'troops[0][villageId]': '11', ...troops, ...hidden },
      duplicates: [],
      inputs: {},
      radios: [radio('1'), radio('2')],
      confirmButtons: 1,
      shortInfo: true,
      targetHref: null,
      playerLinks: 1,
      playerStrong: null,
      headline: null,
      inText: null,
      atText: null,
      atValue: null,
      ...content,
    },
  };
}
