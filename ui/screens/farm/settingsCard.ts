/*
 * Ties the farm settings inputs to a form that loads, saves and resets them. Single values live in
 * their inputs, while the list of names lives in a variable and is shown as chips; read joins both
 * into one settings object and write spreads stored settings over them again. A successful load
 * also passes the registry of switched-off targets, which comes in the same answer, to the
 * callback. The handlers that change names or an input end with form.render, so that the form
 * takes note of the change.
 */
import type { FarmSettingsDetails } from '../../../src/control/settings/farmSettingsSection.ts';
import type { FarmSettings } from '../../../src/modules/farm/farmSettings.ts';
import { translate } from '../../i18n/translate.ts';
import { createChips } from '../../parts/chips.ts';
import { buttonById, byId, inputById, selectById } from '../../parts/elements.ts';
import { typedNumber } from '../../parts/fields.ts';
import { clampMinutesValue, settleMinutesRange } from '../../parts/minutesRange.ts';
import { createSettingsForm, type SettingsForm } from '../../parts/settingsForm.ts';
import type { Page } from '../../shell/page.ts';
import { addYellowSwordListName, MIN_COOLDOWN_MINUTES_BOUND, MIN_MINUTES_BOUND } from './settingsModel.ts';

export function startFarmSettingsCard(
  page: Page,
  showDeactivated: (registry: FarmSettingsDetails['deactivatedTargets']) => void,
): SettingsForm {
  const { commands, loaded } = page;
  const intervalMin = inputById('farmSettingIntervalMin');
  const intervalMax = inputById('farmSettingIntervalMax');
  const cooldown = inputById('farmSettingCooldown');
  const listCount = inputById('farmSettingListCount');
  const startMode = selectById('farmSettingSendAllStartMode');
  const newName = inputById('farmSettingYellowSwordInput');
  const add = buttonById('farmSettingYellowSwordAdd');
  const drawChips = createChips({
    list: byId('farmSettingYellowSwordList'),
    empty: byId('farmSettingYellowSwordNone'),
    input: newName,
    add,
    describeRemoval: (name) => translate('farm.settings.yellowSwordRemove', { name }),
    remove(name) {
      // An exact comparison is enough here, unlike when adding, because the chips are drawn from
      // these very names.
      names = names.filter((one) => one !== name);
      // form is declared further down. This works because the callback runs on a removal, when the
      // setup is long finished.
      form.render();
    },
  });
  // Each change assigns another array and leaves the old one as it is. write takes over the array
  // of the settings themselves, so changing it in place would alter those settings too.
  let names: readonly string[] = [];

  const form = createSettingsForm<FarmSettings>(page, {
    prefix: 'farmSettings',
    followsImport: true,
    hidesDirtyWhenReadOnly: true,
    controls: [intervalMin, intervalMax, cooldown, listCount, startMode, newName, add],
    async get() {
      const answer = await commands.getFarmSettings();
      // A failed answer leaves the list of switched-off targets as it was last shown.
      if (answer.success) showDeactivated(answer.deactivatedTargets);
      return answer;
    },
    set: commands.setFarmSettings,
    reset: commands.resetFarmSettings,
    lists: ['yellowSwordFarmListNames'],
    // Only the list of the last call is used, not its error: a blank field or a duplicate returns
    // names unchanged and does not stop the save. With "Oasis" listed and "Night round" typed,
    // both are saved.
    read: () => ({
      intervalMinMinutes: typedNumber(intervalMin.value),
      intervalMaxMinutes: typedNumber(intervalMax.value),
      recentlySentCooldownMinutes: typedNumber(cooldown.value),
      farmListCount: typedNumber(listCount.value),
      sendAllStartMode: startMode.value,
      // With the one that still stands in its field: who saves without adding it first means it too.
      yellowSwordFarmListNames: addYellowSwordListName(names, newName.value).list,
    }),
    write(settings) {
      intervalMin.value = String(settings.intervalMinMinutes);
      intervalMax.value = String(settings.intervalMaxMinutes);
      cooldown.value = String(settings.recentlySentCooldownMinutes);
      listCount.value = String(settings.farmListCount);
      startMode.value = settings.sendAllStartMode;
      // Has to run before names is replaced. After a save the typed name is already among the new
      // names and would count as a duplicate, so it would stay in the field. A name that was a
      // duplicate before stays there.
      if (!addYellowSwordListName(names, newName.value).error) newName.value = '';
      names = settings.yellowSwordFarmListNames;
    },
    // An empty list is passed on as null, not as the number 0.
    losses: ({ yellowSwordFarmListNames }) => [
      ['farm.settings.yellowSwordLabel', yellowSwordFarmListNames.length || null],
    ],
    faults: {
      'invalid-send-all-start-mode': ['farm.errors.sendAllStartModeInvalid', startMode],
      'invalid-intervalMinMinutes': ['farm.errors.intervalRange', intervalMin],
      'invalid-intervalMaxMinutes': ['farm.errors.intervalRange', intervalMax],
      'invalid-interval-range': ['farm.errors.intervalOrder', intervalMin, intervalMax],
      'invalid-recentlySentCooldownMinutes': ['farm.errors.cooldownRange', cooldown],
      'invalid-farmListCount': ['farm.errors.listCountInvalid', listCount],
      'invalid-yellow-sword-list': ['farm.errors.yellowSwordInvalid', newName],
      'invalid-yellow-sword-list-entry': ['farm.errors.yellowSwordInvalid', newName],
      'duplicate-yellow-sword-list-entry': ['farm.errors.yellowSwordInvalid', newName],
    },
    texts: {
      saved: 'farm.settings.saveSuccess',
      reset: 'farm.settings.resetSuccess',
      otherError: 'farm.errors.generic',
      busy: 'farm.settings.requestFailed',
    },
    // Draws from names and not from the stored settings, so that names added or removed but not
    // yet saved show as well.
    draw: ({ isLocked }) => drawChips(names, isLocked),
    onSettings(settings) {
      loaded.farmSettings = settings;
    },
  });

  // Settled on leaving the field and not while typing: the 1 of a half-typed 15 is below the bound
  // of 3 and would be judged too early.
  for (const input of [intervalMin, intervalMax]) input.addEventListener('blur', settleInterval);
  cooldown.addEventListener('blur', () => {
    const minutes = clampMinutesValue(cooldown.value, MIN_COOLDOWN_MINUTES_BOUND);
    // On null there is no number to put back, and the typed text stands.
    if (minutes !== null) cooldown.value = String(minutes);
    form.render();
  });
  add.addEventListener('click', addName);
  return form;

  function settleInterval(): void {
    // Both inputs are handed over whichever of them was left, because the two form one range.
    settleMinutesRange(intervalMin, intervalMax, MIN_MINUTES_BOUND);
    form.render();
  }

  function addName(): void {
    const { list, error } = addYellowSwordListName(names, newName.value);
    // After a success the empty text takes the place of an earlier error.
    form.showError(error ? translate(error, { name: newName.value.trim() }) : '');
    names = list;
    // A refused name stays in the field, where it can be corrected; names is unchanged then, since
    // the same list came back.
    if (!error) newName.value = '';
    form.render();
  }
}
