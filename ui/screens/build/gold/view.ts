import { type GoldAnswer, loadBuildGoldSettings, toFailure } from '../../../parts/build/goldAnswer.ts';
import { getBuildGoldVillageStatusDescriptor } from '../../../parts/build/goldStatus.ts';
import { markInvalid, setAttribute, setDisabled, setHidden, setText, setTone, showText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById, make } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { drawSwitchWord } from '../../../parts/moduleSwitch.ts';
import { createRows } from '../../../parts/rows.ts';
import type { BuildFrame } from '../frame.ts';
import { type GoldJournalRow, getBuildGoldJournalDescriptor } from './journalModel.ts';
import {
  BUILD_GOLD_SETTINGS_NUMBER_FIELDS,
  describeBuildGoldFieldErrors,
  describeBuildGoldSaveResult,
  getBuildGoldSettingsDescriptor,
  parseBuildGoldSettingsForm,
} from './settingsModel.ts';

/** The account's settings for finishing with gold, and what became of gold in the village shown. */
export function startBuildGold(frame: BuildFrame) {
  const { commands } = frame.page;
  const enabled = inputById('buildGoldEnabled');
  const inputs = {
    dailyCapGold: inputById('buildGoldDailyCap'),
    reserveGold: inputById('buildGoldReserve'),
    secondEntryWaitMinutes: inputById('buildGoldWait'),
  };
  const save = buttonById('buildGoldSave');
  const drawJournalRows = createRows<GoldJournalRow>(byId('buildGoldJournalList'), {
    keyOf: ({ id }) => id,
    createRow() {
      const element = make('li');
      return {
        element,
        draw({ text, tone }) {
          setText(element, text);
          setTone(element, tone);
        },
      };
    },
  });
  let result: GoldAnswer | null = null;
  let saving = false;
  /** What the owner has changed; the others follow what is stored. */
  const edited = new Set<HTMLInputElement>();
  let message: { isOk: boolean; describe(): string; fields?: string[] } | null = null;
  let loadedFor = '';

  for (const control of [enabled, ...Object.values(inputs)]) {
    control.addEventListener('input', () => markBuildGoldFormDirty(control));
  }
  save.addEventListener('click', () => letGo(handleBuildGoldSave()));
  letGo(load());

  return {
    enter: () => letGo(load()),
    render() {
      if (frame.page.navigation.current() !== 'build') return;
      if (loadedFor !== dayAndPresses()) letGo(load());
      renderBuildGoldCard();
    },
  };

  /** They change the day's sum and the journal, which no status carries. */
  function dayAndPresses(): string {
    const standings = Object.values(frame.build()?.goldFinishByVillageId ?? {});
    return [new Date().toDateString(), ...standings.map(({ press }) => press?.at)].join();
  }

  async function load(): Promise<void> {
    loadedFor = dayAndPresses();
    result = await loadBuildGoldSettings(commands);
    renderBuildGoldCard();
  }

  function renderBuildGoldCard(): void {
    const card = getBuildGoldSettingsDescriptor(result);
    const { formValues, limits } = card;
    const status = getBuildGoldVillageStatusDescriptor(frame.build(), frame.villageId());
    setText(byId('buildGoldSpentToday'), card.spentTodayText);
    setText(byId('buildGoldLivePressNote'), card.livePressNoteText);
    showText(byId('buildGoldAvailabilityNote'), card.availabilityNoteText);
    setText(byId('buildGoldVillageStatus'), status.text);
    setTone(byId('buildGoldVillageStatus'), status.tone);
    renderBuildGoldJournal();

    if (formValues && !edited.has(enabled)) enabled.checked = formValues.enabled;
    drawSwitchWord(byId('buildGoldEnabledState'), enabled.checked);
    for (const field of BUILD_GOLD_SETTINGS_NUMBER_FIELDS) {
      const input = inputs[field];
      const isInvalid = message?.fields?.includes(field) === true;
      const isFollowing = formValues && !edited.has(input);
      if (isFollowing && input.value !== String(formValues[field])) input.value = String(formValues[field]);
      if (limits) setAttribute(input, 'min', String(limits[field].min));
      if (limits) setAttribute(input, 'max', String(limits[field].max));
      markInvalid(input, isInvalid);
    }
    for (const control of [enabled, ...Object.values(inputs), save]) setDisabled(control, !formValues || saving);
    setHidden(byId('buildGoldDirty'), edited.size === 0);
    setText(byId('buildGoldError'), message && !message.isOk ? message.describe() : (card.errorText ?? ''));
    setText(byId('buildGoldSuccess'), message?.isOk ? message.describe() : '');
  }

  function renderBuildGoldJournal(): void {
    const journal = getBuildGoldJournalDescriptor(result, frame.villageId());
    setText(byId('buildGoldJournalVillageToday'), journal.villageTodayText);
    setText(byId('buildGoldJournalAccount'), journal.accountCountersText);
    drawJournalRows(journal.rows);
    showText(byId('buildGoldJournalNote'), result && journal.noteText);
  }

  function markBuildGoldFormDirty(control: HTMLInputElement): void {
    edited.add(control);
    message = null;
    renderBuildGoldCard();
  }

  function readBuildGoldForm() {
    return {
      enabled: enabled.checked,
      dailyCapGold: inputs.dailyCapGold.value,
      reserveGold: inputs.reserveGold.value,
      secondEntryWaitMinutes: inputs.secondEntryWaitMinutes.value,
    };
  }

  async function handleBuildGoldSave(): Promise<void> {
    const { values, errors } = parseBuildGoldSettingsForm(readBuildGoldForm(), result?.limits ?? null);
    const fields = errors.map(({ field }) => field);
    message = values ? null : { isOk: false, describe: () => describeBuildGoldFieldErrors(errors), fields };
    saving = values !== null;
    renderBuildGoldCard();
    if (!values) return;

    // Another browser may have changed the rest.
    await load();
    const latest = parseBuildGoldSettingsForm(readBuildGoldForm(), null).values ?? values;
    const answer = await commands.setBuildGoldSettings(latest).catch(toFailure);
    // Until the stored values are back, the form keeps the owner's.
    if (answer.success) result = await loadBuildGoldSettings(commands);
    if (answer.success) edited.clear();
    saving = false;
    message = { isOk: answer.success, describe: () => describeBuildGoldSaveResult(answer) };
    renderBuildGoldCard();
  }
}
