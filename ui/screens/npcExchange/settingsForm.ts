/*
 * Connects the NPC settings inputs to the shared settings form, which is given the page's commands
 * for loading, saving and resetting. Typed text goes from the inputs through readForm to the rules
 * and the patch builder in formModel.ts, and stored settings come back through write. The inputs
 * themselves hold what is typed; beside them, the schedule mode, the current tab and the last
 * written settings are kept. Only the amounts on the shown tab are judged and sent, so unsaved
 * typing on the hidden one is found by comparing its inputs with those last written settings.
 */
import type { NpcResource, PerNpcResource } from '../../../src/modules/npcExchange/amounts.ts';
import type {
  DistributionMode,
  NpcSettings,
  ScheduleMode,
} from '../../../src/modules/npcExchange/settings/npcSettingsFields.ts';
import { translate } from '../../i18n/translate.ts';
import { markInvalid, setAttribute, setText, setTitle } from '../../parts/draw.ts';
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

/**
 * Pieces of element ids: lumber leads to npcRatioLumber, npcExactLumber and npcRatioLumberPercent,
 * so the spelling must match the markup.
 */
const ID_NAMES: PerNpcResource<string> = { lumber: 'Lumber', clay: 'Clay', iron: 'Iron', crop: 'Crop' };
const TAB_IDS = { ratio: 'npcDistributionModeRatio', exact: 'npcDistributionModeExact' } as const;
const SCHEDULE_MODES = ['smart', 'timer'] as const;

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
  // Ties a tab to its inputs and to the settings field that fills them, so that the tab's name is
  // enough to find both.
  const amountsOf = {
    ratio: { inputs: ratio, field: 'ratioWeights' },
    exact: { inputs: exact, field: 'exactTargets' },
  } as const;
  const percents = eachResource((key) => byId(`npcRatio${ID_NAMES[key]}Percent`));
  // The callback reads form when a tab is selected, not here. The constant is assigned further
  // down, so a selection before that would throw.
  const tabs = createTabs<DistributionMode>({ buttons: TAB_IDS, first: 'ratio', onSelect: () => form.render() });
  // Set by write or by a click on a mode button; as long as it is null, the form doesn't count as
  // valid.
  let scheduleMode: ScheduleMode | null = null;
  // What write last put into the form, kept to tell typed amounts from stored ones.
  let filledWith: NpcSettings | null = null;

  const form: SettingsForm = createSettingsForm<NpcSettings>(page, {
    prefix: 'npcSettings',
    followsImport: true,
    controls: [
      limit,
      intervalMin,
      intervalMax,
      minimumCrop,
      cropFill,
      ...[ratio, exact, schedule].flatMap((group) => Object.values(group)),
      ...Object.values(TAB_IDS).map(buttonById),
    ],
    get: commands.getNpcSettings,
    set: commands.setNpcSettings,
    reset: commands.resetNpcSettings,
    lists: ['ratioWeights', 'exactTargets'],
    // Reads the inputs afresh at each call, so the patch follows the tab shown at that moment.
    read: () => buildNpcSettingsPatch(readForm()),
    write(settings, { keepsUnseen }) {
      // No limit is shown as an empty field, which the patch builder turns back into null.
      limit.value = String(settings.dailyMaxSpendGold ?? '');
      intervalMin.value = String(settings.checkIntervalMinMinutes);
      intervalMax.value = String(settings.checkIntervalMaxMinutes);
      minimumCrop.value = String(settings.minimumCropToExchange);
      cropFill.value = String(settings.cropFillPercentToExchange);
      // Both tabs are filled before filledWith is replaced and before the tab changes, because
      // isTypedUnseen needs the old settings and the tab still on screen. Were filledWith replaced
      // first, an untouched 1 would look typed as soon as the stored amount became 2, and would be
      // kept.
      fillTab('ratio', settings, keepsUnseen);
      fillTab('exact', settings, keepsUnseen);
      filledWith = settings;
      scheduleMode = settings.scheduleMode;
      // Comes last, since a render set off by the selection would draw from scheduleMode and
      // filledWith.
      tabs.select(settings.distributionMode);
    },
    // A limit of 0 is still a limit and is listed with its amount; only null stands for none.
    losses: ({ dailyMaxSpendGold: gold }) => [
      ['npc.settings.dailyMaxSpendLabel', gold === null ? null : `${gold} ${translate('common.gold')}`],
    ],
    resetWarning({ dailyMaxSpendGold }) {
      // Comparing with true makes a status that isn't there yet count as not spending, so no
      // warning is given then.
      const isSpending = page.status.current()?.npcExchange.automatic.autoEnabled === true;
      return dailyMaxSpendGold !== null && isSpending ? 'npc.settings.resetUnlimited' : null;
    },
    faults: {
      'invalid-dailyMaxSpendGold': ['npc.errors.dailyMaxSpendInvalid', limit],
      'invalid-checkIntervalMinMinutes': ['npc.errors.checkIntervalInvalid', intervalMin],
      'invalid-checkIntervalMaxMinutes': ['npc.errors.checkIntervalInvalid', intervalMax],
      'invalid-checkIntervalRange': ['npc.errors.checkIntervalOrder', intervalMin, intervalMax],
      'invalid-minimumCropToExchange': ['npc.errors.minimumCropInvalid', minimumCrop],
      'invalid-cropFillPercentToExchange': ['npc.errors.cropFillPercentInvalid', cropFill],
      'invalid-distributionMode': 'npc.errors.distributionModeInvalid',
      'invalid-ratioWeights': ['npc.errors.ratioWeightsInvalid', ...Object.values(ratio)],
      'invalid-exactTargets': ['npc.errors.exactTargetsInvalid', ...Object.values(exact)],
      'invalid-scheduleMode': ['npc.errors.scheduleModeInvalid', ...Object.values(schedule)],
      'persistence-failed': 'npc.errors.persistenceFailed',
    },
    texts: {
      saved: 'npc.settings.saveSuccess',
      reset: 'npc.settings.resetSuccess',
      otherError: 'npc.errors.generic',
      busy: 'npc.settings.requestFailed',
    },
    beside: { isDirty: () => false, isInvalid: () => !isNpcSettingsFormValid(readForm()) },
    draw,
  });

  for (const mode of SCHEDULE_MODES) {
    // Changes the form alone; the choice reaches the settings with the next save.
    schedule[mode].addEventListener('click', () => {
      scheduleMode = mode;
      form.render();
    });
  }
  for (const input of [intervalMin, intervalMax]) {
    // Waits until the field is left, as a 2 on the way to 20 isn't yet the number meant. The
    // render is called here because values set by script raise no input event.
    input.addEventListener('blur', () => {
      settleMinutesRange(intervalMin, intervalMax, MIN_CHECK_INTERVAL_BOUND);
      form.render();
    });
  }
  // These three are judged one by one as they are typed; the intervals and amounts depend on each
  // other or on the tab, and are marked in draw.
  for (const [input, name] of [
    [limit, 'dailyMaxSpendGold'],
    [minimumCrop, 'minimumCropToExchange'],
    [cropFill, 'cropFillPercentToExchange'],
  ] as const) {
    // Not with each drawing, which would take away the mark of a refused save.
    input.addEventListener('input', () => markInvalid(input, !IS_SAVABLE[name](readForm()[name])));
  }
  return form;

  // Bad input in the limit becomes '?', which is no number, because an empty text there would lift
  // the limit. The other fields need no such mark: empty is already refused for them.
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

  /** A save stores the shown tab alone, so what was typed on the other one is still the owner's. */
  function fillTab(tab: DistributionMode, settings: NpcSettings, keepsUnseen: boolean): void {
    // Leaves before any input is touched. If 5 was typed over a stored 1 on the hidden tab, a save
    // of the shown tab keeps the 5, which goes on counting as unsaved.
    if (keepsUnseen && isTypedUnseen(tab)) return;
    const { inputs, field } = amountsOf[tab];
    for (const key of RESOURCE_KEYS) inputs[key].value = String(settings[field][key]);
  }

  // Compares texts, so '01' over a stored 1 counts as typed. Before the first write there is
  // nothing to compare with, and the answer is false; it is false for the shown tab too.
  function isTypedUnseen(tab: DistributionMode): boolean {
    const { inputs, field } = amountsOf[tab];
    const before = filledWith?.[field];
    return tab !== tabs.current() && RESOURCE_KEYS.some((key) => before && inputs[key].value !== String(before[key]));
  }

  function shownInput(key: NpcResource): HTMLInputElement {
    return amountsOf[tabs.current()].inputs[key];
  }

  function draw(): void {
    const typed = readForm();
    // Holds inputs of the shown tab only, so the loop at the end clears the marks on the hidden
    // tab's inputs.
    const lacking = getInvalidCoreResourceKeys(typed.amounts).map(shownInput);
    // Reads the ratio inputs directly, since typed.amounts holds the exact targets while that tab
    // is shown.
    const percentages = describeRatioPercentages(eachResource((key) => ratio[key].value));
    for (const mode of SCHEDULE_MODES) setAttribute(schedule[mode], 'aria-pressed', String(mode === scheduleMode));
    for (const [tab, id] of Object.entries(TAB_IDS) as [DistributionMode, string][]) {
      const isUnsaved = isTypedUnseen(tab);
      byId(id).classList.toggle('is-unsaved', isUnsaved);
      setTitle(byId(id), isUnsaved ? translate('settings.unsaved') : '');
    }
    // Marks both fields or neither, as either one can be changed to put the order right; equal
    // values count as out of order.
    for (const input of [intervalMin, intervalMax]) markInvalid(input, isIntervalOutOfOrder(typed));
    for (const key of RESOURCE_KEYS) {
      setText(percents[key], percentages[key]);
      if (key !== 'crop') for (const input of [ratio[key], exact[key]]) markInvalid(input, lacking.includes(input));
    }
  }
}
