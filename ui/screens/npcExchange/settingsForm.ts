import type { NpcResource, PerNpcResource } from '../../../src/modules/npcExchange/amounts.ts';
import type {
  DistributionMode,
  NpcSettings,
  ScheduleMode,
} from '../../../src/modules/npcExchange/settings/npcSettingsFields.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { type Control, markInvalid, setAttribute, setText } from '../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../parts/elements.ts';
import { settleMinutesRange } from '../../parts/minutesRange.ts';
import { createSettingsForm, type SettingsForm } from '../../parts/settingsForm.ts';
import { createTabs } from '../../parts/tabs.ts';
import type { Page } from '../../shell/page.ts';
import {
  buildNpcSettingsPatch,
  describeRatioPercentages,
  eachResource,
  getInvalidCoreResourceKeys,
  IS_SAVABLE,
  isIntervalOutOfOrder,
  isNpcSettingsFormValid,
  MIN_CHECK_INTERVAL_BOUND,
  type NpcFormState,
  RESOURCE_KEYS,
} from './formModel.ts';

const ID_NAMES: PerNpcResource<string> = { lumber: 'Lumber', clay: 'Clay', iron: 'Iron', crop: 'Crop' };
const TAB_IDS = { ratio: 'npcDistributionModeRatio', exact: 'npcDistributionModeExact' } as const;
const SCHEDULE_MODES = ['smart', 'timer'] as const;

const ERROR_MESSAGE_KEYS: Readonly<Record<string, TextKey>> = {
  'invalid-dailyMaxSpendGold': 'npc.errors.dailyMaxSpendInvalid',
  'invalid-checkIntervalMinMinutes': 'npc.errors.checkIntervalInvalid',
  'invalid-checkIntervalMaxMinutes': 'npc.errors.checkIntervalInvalid',
  'invalid-checkIntervalRange': 'npc.errors.checkIntervalOrder',
  'invalid-minimumCropToExchange': 'npc.errors.minimumCropInvalid',
  'invalid-cropFillPercentToExchange': 'npc.errors.cropFillPercentInvalid',
  'invalid-distributionMode': 'npc.errors.distributionModeInvalid',
  'invalid-ratioWeights': 'npc.errors.ratioWeightsInvalid',
  'invalid-exactTargets': 'npc.errors.exactTargetsInvalid',
  'invalid-scheduleMode': 'npc.errors.scheduleModeInvalid',
  'persistence-failed': 'npc.errors.persistenceFailed',
};

export function startNpcSettingsForm(page: Page): SettingsForm {
  const { commands } = page;
  const limit = inputById('npcSettingDailyMaxSpend');
  const intervalMin = inputById('npcSettingCheckIntervalMin');
  const intervalMax = inputById('npcSettingCheckIntervalMax');
  const minimumCrop = inputById('npcSettingMinimumCrop');
  const cropFill = inputById('npcSettingCropFillPercent');
  const schedule = { smart: buttonById('npcScheduleModeSmart'), timer: buttonById('npcScheduleModeTimer') };
  const ratio = eachResource((key) => inputById(`npcRatio${ID_NAMES[key]}`));
  const exact = eachResource((key) => inputById(`npcExact${ID_NAMES[key]}`));
  const percents = eachResource((key) => byId(`npcRatio${ID_NAMES[key]}Percent`));
  const tabs = createTabs<DistributionMode>({ buttons: TAB_IDS, first: 'ratio', onSelect: () => form.render() });
  const faulty: Readonly<Record<string, readonly Control[]>> = {
    'invalid-dailyMaxSpendGold': [limit],
    'invalid-checkIntervalMinMinutes': [intervalMin],
    'invalid-checkIntervalMaxMinutes': [intervalMax],
    'invalid-checkIntervalRange': [intervalMin, intervalMax],
    'invalid-minimumCropToExchange': [minimumCrop],
    'invalid-cropFillPercentToExchange': [cropFill],
    'invalid-ratioWeights': Object.values(ratio),
    'invalid-exactTargets': Object.values(exact),
    'invalid-scheduleMode': Object.values(schedule),
  };
  let scheduleMode: ScheduleMode | null = null;

  const form: SettingsForm = createSettingsForm<NpcSettings>(page, {
    prefix: 'npcSettings',
    followsImport: true,
    controls: [...new Set(Object.values(faulty).flat()), ...Object.values(TAB_IDS).map(buttonById)],
    get: commands.getNpcSettings,
    set: commands.setNpcSettings,
    reset: commands.resetNpcSettings,
    lists: ['ratioWeights', 'exactTargets'],
    read: () => buildNpcSettingsPatch(readForm()),
    write(settings) {
      limit.value = String(settings.dailyMaxSpendGold ?? '');
      intervalMin.value = String(settings.checkIntervalMinMinutes);
      intervalMax.value = String(settings.checkIntervalMaxMinutes);
      minimumCrop.value = String(settings.minimumCropToExchange);
      cropFill.value = String(settings.cropFillPercentToExchange);
      for (const key of RESOURCE_KEYS) {
        ratio[key].value = String(settings.ratioWeights[key]);
        exact[key].value = String(settings.exactTargets[key]);
      }
      scheduleMode = settings.scheduleMode;
      tabs.select(settings.distributionMode);
    },
    texts: {
      saved: 'npc.settings.saveSuccess',
      reset: 'npc.settings.resetSuccess',
      errors: ERROR_MESSAGE_KEYS,
      otherError: 'npc.errors.generic',
      busy: 'npc.settings.requestFailed',
    },
    faultyControls: ({ error }) => faulty[error] ?? [],
    beside: { isDirty: () => false, isInvalid: () => !isNpcSettingsFormValid(readForm()) },
    draw,
  });

  for (const mode of SCHEDULE_MODES) {
    schedule[mode].addEventListener('click', () => {
      scheduleMode = mode;
      form.render();
    });
  }
  for (const input of [intervalMin, intervalMax]) {
    input.addEventListener('blur', () => {
      settleMinutesRange(intervalMin, intervalMax, MIN_CHECK_INTERVAL_BOUND);
      form.render();
    });
  }
  for (const [input, name] of [
    [limit, 'dailyMaxSpendGold'],
    [minimumCrop, 'minimumCropToExchange'],
    [cropFill, 'cropFillPercentToExchange'],
  ] as const) {
    // Not with each drawing, which would take away the mark of a refused save.
    input.addEventListener('input', () => markInvalid(input, !IS_SAVABLE[name](readForm()[name])));
  }
  return form;

  function readForm(): NpcFormState {
    return {
      // A number field calls what it can't read empty.
      dailyMaxSpendGold: limit.validity.badInput ? '?' : limit.value,
      checkIntervalMinMinutes: intervalMin.value,
      checkIntervalMaxMinutes: intervalMax.value,
      minimumCropToExchange: minimumCrop.value,
      cropFillPercentToExchange: cropFill.value,
      scheduleMode,
      distributionMode: tabs.current(),
      amounts: eachResource((key) => shownInput(key).value),
    };
  }

  function shownInput(key: NpcResource): HTMLInputElement {
    return (tabs.current() === 'exact' ? exact : ratio)[key];
  }

  function draw(): void {
    const typed = readForm();
    const lacking = getInvalidCoreResourceKeys(typed.amounts).map(shownInput);
    const percentages = describeRatioPercentages(eachResource((key) => ratio[key].value));
    for (const mode of SCHEDULE_MODES) setAttribute(schedule[mode], 'aria-pressed', String(mode === scheduleMode));
    for (const input of [intervalMin, intervalMax]) markInvalid(input, isIntervalOutOfOrder(typed));
    for (const key of RESOURCE_KEYS) {
      setText(percents[key], percentages[key]);
      if (key !== 'crop') for (const input of [ratio[key], exact[key]]) markInvalid(input, lacking.includes(input));
    }
  }
}
