/*
 * Connects the gold settings form, its status lines and the gold journal to the page's commands.
 * The last loaded answer, result, is the state they share: a load or a successful save replaces
 * it, and the drawing functions derive their texts from it and from the frame's current village.
 * Loading starts at once, again on entering, and when a render finds that the day or a press has
 * changed. Unsaved input survives a reload, because the form is refreshed only while it is not
 * dirty.
 */
import type { SaveBuildGoldAnswer } from '../../../../src/control/build/goldCommands.ts';
import type { SettingsRefusal } from '../../../../src/control/settings/settingsAnswer.ts';
import type { FinishWithGoldSettings } from '../../../../src/modules/economy/finishing/goldSettings.ts';
import { type GoldAnswer, loadBuildGoldSettings, toFailure } from '../../../parts/build/goldAnswer.ts';
import { getBuildGoldVillageStatusDescriptor } from '../../../parts/build/goldStatus.ts';
import { setAttribute, setText, setTone, showText } from '../../../parts/draw.ts';
import { byId, inputById, make } from '../../../parts/elements.ts';
import { fieldsOf, typedNumber } from '../../../parts/fields.ts';
import { letGo } from '../../../parts/letGo.ts';
import { drawSwitchWord } from '../../../parts/moduleSwitch.ts';
import { createRows } from '../../../parts/rows.ts';
import { createSettingsForm } from '../../../parts/settingsForm.ts';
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
  // The day and press times the latest load was started for, as one string to compare.
  let loadedFor = '';

  const form = createSettingsForm<FinishWithGoldSettings>(frame.page, {
    prefix: 'buildGold',
    staysOnDevice: true,
    controls: [enabled, ...Object.values(inputs)],
    // Answers from result without a request of its own, so result has to be set before the form is
    // refreshed, as load does.
    async get() {
      const { formValues } = getBuildGoldSettingsDescriptor(result);
      return { success: formValues !== null, settings: formValues };
    },
    async set(changes) {
      // The raw input text is checked here, before anything is sent, so that a refusal can name
      // each field with its bounds.
      const { errors } = parseBuildGoldSettingsForm(readBuildGoldForm(), result?.limits ?? null);
      if (errors.length > 0) return refusal(describeBuildGoldFieldErrors(errors), errors);
      // Another browser may have changed the rest, and they are stored as a whole.
      const { formValues } = getBuildGoldSettingsDescriptor(await loadBuildGoldSettings(commands));
      // The changes are spread last and win over the freshly loaded values. A failed request
      // becomes an answer through toFailure, so it is handled like a refused save.
      const answer: SaveBuildGoldAnswer = await commands
        .setBuildGoldSettings({ ...formValues, ...changes })
        .catch(toFailure);
      if (!answer.success) return refusal(describeBuildGoldSaveResult(answer), answer.errors);
      // The lock, the next get and the card all read result; without this load they would go on
      // showing the settings from before the save.
      result = await loadBuildGoldSettings(commands);
      return answer;
    },
    read: () => ({
      enabled: enabled.checked,
      dailyCapGold: typedNumber(inputs.dailyCapGold.value),
      reserveGold: typedNumber(inputs.reserveGold.value),
      secondEntryWaitMinutes: typedNumber(inputs.secondEntryWaitMinutes.value),
    }),
    write(settings) {
      enabled.checked = settings.enabled;
      for (const field of BUILD_GOLD_SETTINGS_NUMBER_FIELDS) inputs[field].value = String(settings[field]);
    },
    // Locked while there are neither stored settings nor defaults. Broken settings with defaults
    // stay editable, so that they can be replaced.
    isLocked: () => getBuildGoldSettingsDescriptor(result).formValues === null,
    savesUnchanged: true,
    answerStays: true,
    faults: {},
    texts: { saved: 'build.gold.settings.saved', otherError: 'npc.settings.requestFailed' },
    // Goes from field names to errors and not the other way, so an input is listed once even if
    // two errors name it, and errors for other fields are passed over.
    faultyControls: ({ errors = [] }) =>
      BUILD_GOLD_SETTINGS_NUMBER_FIELDS.filter((name) => errors.some((error) => fieldsOf(error).field === name)).map(
        (name) => inputs[name],
      ),
    // Without a refusal the line goes back to the load error, or to empty text if there is none.
    explain: (refused) => form.showError(refused?.message ?? getBuildGoldSettingsDescriptor(result).errorText ?? ''),
    draw: renderBuildGoldCard,
  });
  letGo(load());

  return {
    enter: () => letGo(load()),
    render() {
      // While another screen is shown, a render neither loads nor draws; entering loads afresh.
      if (frame.page.navigation.current() !== 'build') return;
      if (loadedFor !== dayAndPresses()) letGo(load());
      renderBuildGoldCard();
    },
  };

  /** They change the day's sum and the journal, which no status carries. */
  function dayAndPresses(): string {
    const standings = Object.values(frame.build()?.goldFinishByVillageId ?? {});
    // toDateString leaves out the time, so this part changes only with the local date. A village
    // without a press adds an empty place, which its first press then fills.
    return [new Date().toDateString(), ...standings.map(({ press }) => press?.at)].join();
  }

  async function load(): Promise<void> {
    // Set before the request is awaited; otherwise each render during a slow load would see a
    // difference and start another one.
    loadedFor = dayAndPresses();
    result = await loadBuildGoldSettings(commands);
    // A refresh writes the loaded values into the inputs and would overwrite what the user has
    // typed but not saved.
    if (!form.isDirty()) {
      await form.refresh();
      form.showError(getBuildGoldSettingsDescriptor(result).errorText ?? '');
    }
    form.render();
  }

  function renderBuildGoldCard(): void {
    const { limits, ...card } = getBuildGoldSettingsDescriptor(result);
    const status = getBuildGoldVillageStatusDescriptor(frame.build(), frame.villageId());
    setText(byId('buildGoldSpentToday'), card.spentTodayText);
    setText(byId('buildGoldLivePressNote'), card.livePressNoteText);
    showText(byId('buildGoldAvailabilityNote'), card.availabilityNoteText);
    setText(byId('buildGoldVillageStatus'), status.text);
    setTone(byId('buildGoldVillageStatus'), status.tone);
    renderBuildGoldJournal();
    drawSwitchWord(byId('buildGoldEnabledState'), enabled.checked, result?.settings?.enabled);
    // Without limits the loop runs over nothing and the inputs keep the bounds they have.
    for (const field of limits ? BUILD_GOLD_SETTINGS_NUMBER_FIELDS : []) {
      setAttribute(inputs[field], 'min', String(limits?.[field].min));
      setAttribute(inputs[field], 'max', String(limits?.[field].max));
    }
  }

  function renderBuildGoldJournal(): void {
    const journal = getBuildGoldJournalDescriptor(result, frame.villageId());
    setText(byId('buildGoldJournalVillageToday'), journal.villageTodayText);
    setText(byId('buildGoldJournalAccount'), journal.accountCountersText);
    drawJournalRows(journal.rows);
    // The descriptor calls a null answer unreadable, so the note is held back until a first answer
    // is there.
    showText(byId('buildGoldJournalNote'), result && journal.noteText);
  }

  // Gives the numbers as typed text, which the parser needs in order to judge the exact
  // characters.
  function readBuildGoldForm() {
    return {
      enabled: enabled.checked,
      dailyCapGold: inputs.dailyCapGold.value,
      reserveGold: inputs.reserveGold.value,
      secondEntryWaitMinutes: inputs.secondEntryWaitMinutes.value,
    };
  }
}

/** In words already: they name the fields and their bounds. */
function refusal(message: string, errors: readonly object[] = []): SettingsRefusal {
  // The errors travel with the message so that faultyControls can find the inputs they belong to.
  return { success: false, error: 'build-gold-settings-refused', message, errors };
}
