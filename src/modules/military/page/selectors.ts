export type TrainingPageSelectors = typeof TRAINING_PAGE_SELECTORS;

export const TRAIN_BUTTON_SELECTOR = 'button.green.startTraining';

/** Of all the units that the building trains. */
export const AMOUNT_FIELDS_SELECTOR = 'form[name="snd"] input[name^="t"]:not([type="hidden"])';

export const TRAINING_PAGE_SELECTORS = {
  form: 'form[name="snd"] .trainUnits',
  queueTable: 'table.under_progress',
  queueRow: 'table.under_progress tbody tr',
  queueNextRowClass: 'next',
  queueTimer: 'td.dur span.timer',
  queueDesc: 'td.desc',
  queueUnitImage: 'td.desc img.unit',
  queueCancel: 'a.cancelDialog',
  queueFinish: 'td.fin',
  unitWrappers: [
    '#favouriteTroops .innerTroopWrapper[data-troopid]',
    '#nonFavouriteTroops .innerTroopWrapper[data-troopid]',
  ],
  unitNameLink: '.details .tit a',
  unitImage: '.details .tit img.unit',
  unitPresent: '.details .tit .furtherInfo',
  unitCostWrapper: '.details .resourceWrapper',
  unitCostIcons: { r1: '.r1Big', r2: '.r2Big', r3: '.r3Big', r4: '.r4Big' },
  unitUpkeepIcon: '.cropConsumptionBig',
  unitDuration: '.details .inlineIcon.duration .value',
  unitMaxLink: '.cta a[onclick*=".val("]',
  resourcesScript: 'script',
  resourcesScriptMarker: 'var resources',
  resourcesScriptMaxLength: 2_000,
} as const;

/** "u3" for the third unit of a tribe. Not the class of its picture, which counts across all tribes. */
export function normalizeUnitId(unitId: string | number): string {
  return String(unitId).startsWith('u') ? String(unitId) : `u${unitId}`;
}

/** "3", "u3" and "t3" all name the field "t3". */
export function toTrainingFormUnitId(unitId: string | number): string {
  return `t${String(unitId).trim().replace(/^[tu]/, '')}`;
}

export function buildUnitInputSelector(unitId: string): string {
  return `input[name="${toTrainingFormUnitId(unitId)}"]`;
}
