/*
 * Wires the hero settings forms to the shared screen object: a start function looks up its
 * elements, attaches its listeners and returns the function that draws it. Drawing copies the
 * stored overview into the inputs. Saving reads the inputs back, shows messages if they are
 * refused, and otherwise sends what changedFields finds between them and the values last drawn.
 * The two forms with a save button keep a snapshot of their card, and while the card differs from
 * it no drawing overwrites the inputs. Both save as 'settings', so a save of one locks the other;
 * the oases switch saves at once under its own kind.
 */
import type { HeroDecisionSettingKey, HeroDecisionSettings } from '../../../src/control/hero/heroAnswers.ts';
import type { HeroPacing } from '../../../src/modules/hero/settings/pacing.ts';
import { translate } from '../../i18n/translate.ts';
import { changedFields } from '../../parts/changedFields.ts';
import { setAttribute, setDisabled, setText } from '../../parts/draw.ts';
import { buttonById, byId, inputById, selectById } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { createSaveBar } from '../../parts/saveBar.ts';
import { isInspectionModeRefusal } from '../../shell/refusals.ts';
import { type HeroScreen, showFeedback } from './heroScreen.ts';
import {
  PACING_KEYS,
  readAdventureForm,
  readDecisionForm,
  refusedFieldMessages,
  SETTING_BLOCKS,
} from './model/forms.ts';
import { contentOf } from './model/texts.ts';

/**
 * A setting key without an input id here is a type error, so a new setting cannot be left out of
 * drawing and reading.
 */
const SETTING_INPUTS = {
  excludeFarmListOases: 'heroSettingExcludeFarmList',
  skipRecentOwnRaidHours: 'heroSettingRecentRaidHours',
  minExpectedRewardResources: 'heroSettingMinReward',
  minHealthPercent: 'heroSettingMinHealth',
  maxPredictedLossPoints: 'heroSettingMaxLoss',
  minHealthAfterPercent: 'heroSettingMinHealthAfter',
  minWinMargin: 'heroSettingMinWinMargin',
  maxSendsPerDay: 'heroSettingMaxSendsPerDay',
  avoidAutoDodgeWindows: 'heroSettingAvoidAutoDodge',
  radiusFields: 'heroSettingRadiusFields',
} satisfies Record<HeroDecisionSettingKey, string>;

/**
 * Stems of ids: 'Min' and 'Max' are appended for the two inputs and 'Label' for their text, as in
 * heroSettingDecisionIntervalMin.
 */
const PACING_INPUTS = {
  decisionIntervalMinutes: 'heroSettingDecisionInterval',
  discoveryIntervalMinutes: 'heroSettingDiscoveryInterval',
};

/** Saved with every change. */
export function startOasesSwitch({ commands, overview, save, isSaving }: HeroScreen): () => void {
  const input = inputById('heroOasesEnabled');
  input.addEventListener('change', () => {
    const oases = { enabled: input.checked };
    save(
      'oases',
      () => commands.saveHeroSettings({ oases }),
      (answer) => {
        // Success gives an empty text, which clears the message of an earlier failure; a null
        // answer counts as a failure.
        const text = answer?.success ? '' : describeRefusal(answer, translate('hero.oases.failed'));
        showFeedback('heroOasesSwitchFeedback', text);
      },
    );
  });

  return () => {
    const stored = overview();
    // While its save runs the switch stays where it was put. The drawing after the answer takes
    // the stored value again, so a refused change flips back.
    if (stored && !isSaving('oases')) input.checked = stored.oasesEnabled;
    setDisabled(input, !stored || isSaving('oases'));
  };
}

export function startDecisionSettings({ commands, overview, save, isSaving }: HeroScreen): () => void {
  const saveButton = buttonById('heroSettingsSave');
  // The order matters: Min is at index 0 and Max at index 1, as in the pairs that fillPacing
  // reads.
  const pairOf = (key: keyof HeroPacing) => ['Min', 'Max'].map((end) => inputById(PACING_INPUTS[key] + end));
  const defaults = [
    offerDefaults('Rules', ({ decisionSettingDefaults }) => fill(SETTING_BLOCKS.rules, decisionSettingDefaults)),
    offerDefaults('Safety', ({ decisionSettingDefaults }) => fill(SETTING_BLOCKS.safety, decisionSettingDefaults)),
    offerDefaults('Pacing', ({ pacing }) => fillPacing(pacing.defaults)),
  ];
  const edits = watchEdits('heroDecisionSettingsCard', 'heroSettings', draw);
  // What the inputs were last filled from, and so the base for finding the changed fields on a
  // save.
  let loaded: object | null = null;
  saveButton.addEventListener('click', saveHeroDecisionSettings);
  return draw;

  function draw(): void {
    const stored = overview();
    const isBusy = isSaving('settings');
    const areUnsaved = edits.areUnsaved();
    for (const button of defaults) setDisabled(button, !stored || isBusy);
    setDisabled(saveButton, !stored || isBusy);
    for (const id of Object.values(SETTING_INPUTS)) setDisabled(inputById(id), isBusy);
    for (const key of PACING_KEYS) {
      // Here min and max are the default pair, low and high the limits. Without an overview all
      // four fall back to the placeholder, so the label can still be drawn.
      const [min = NOT_AVAILABLE, max = NOT_AVAILABLE] = stored?.pacing.defaults[key] ?? [];
      const { min: low = NOT_AVAILABLE, max: high = NOT_AVAILABLE } = stored?.pacing.limits[key] ?? {};
      setText(byId(`${PACING_INPUTS[key]}Label`), translate(`hero.settings.${key}`, { min, max, low, high }));
      for (const input of pairOf(key)) {
        setDisabled(input, !stored || isBusy);
        setAttribute(input, 'max', stored && String(high));
      }
    }
    edits.drawBar(areUnsaved);
    // Leaving here keeps loaded as well as the inputs, so a later save still compares with the
    // values the edits began from.
    if (areUnsaved) return;
    loaded = stored && { ...stored.decisionSettings, ...stored.pacing.values };
    if (stored) fill([...SETTING_BLOCKS.rules, ...SETTING_BLOCKS.safety], stored.decisionSettings);
    fillPacing(stored?.pacing.values);
    // The snapshot must follow the filling. If a stored 50 had become 60 in an input, the old
    // snapshot would still say 50 and the next drawing would take the card for edited.
    edits.noteStored();
  }

  // Defaults are put in as if they had been typed: the snapshot stays, so they count as unsaved
  // where they differ from it, and nothing is sent before the save button is pressed. A value set
  // by script fires no input event, hence the call of draw.
  function offerDefaults(block: string, fillBlock: (stored: NonNullable<ReturnType<typeof overview>>) => void) {
    const button = buttonById(`heroSettings${block}Defaults`);
    button.addEventListener('click', () => {
      const stored = overview();
      if (!stored) return;
      fillBlock(stored);
      showFeedback('heroSettingsFeedback', '');
      draw();
    });
    return button;
  }

  function fill(keys: readonly HeroDecisionSettingKey[], settings: HeroDecisionSettings): void {
    for (const key of keys) showValue(inputById(SETTING_INPUTS[key]), settings[key]);
  }

  function fillPacing(pacing: HeroPacing | undefined): void {
    for (const key of PACING_KEYS) {
      // Without an overview both ends are emptied.
      for (const [end, input] of pairOf(key).entries()) showValue(input, pacing?.[key][end] ?? '');
    }
  }

  function saveHeroDecisionSettings(): void {
    const stored = overview();
    if (!stored) return;
    // Checkboxes give booleans, other inputs their raw text; readDecisionForm makes the values of
    // them or says what is wrong.
    const typed = Object.entries(SETTING_INPUTS).map(([key, id]) => [key, typedIn(inputById(id))]);
    const pairs = PACING_KEYS.map((key) => [key, pairOf(key).map(({ value }) => value)]);
    const form = readDecisionForm(Object.fromEntries(typed), Object.fromEntries(pairs), stored);
    const say = (text: string, isGood?: boolean) => showFeedback('heroSettingsFeedback', text, isGood);
    if (!form.ok) {
      say(form.messages.join(' '));
      return;
    }
    save(
      'settings',
      () => commands.saveHeroSettings(changedFields(form.value, loaded)),
      (answer) => {
        if (answer?.success) {
          // The overview was loaded anew before this answer arrives, but the card still counted as
          // edited and was not filled. With the snapshot renewed, the drawing that follows can put
          // the stored values in.
          edits.noteStored();
          say(translate('hero.settings.saved'), true);
        } else {
          // The snapshot is left alone here, so what was typed stays for another try. Messages
          // about single fields come before the general one, and the notice of inspection mode
          // before both.
          const fields = refusedFieldMessages(answer?.errors, stored).join(' ');
          say(describeRefusal(answer, fields || translate('hero.settings.failed')));
        }
      },
    );
  }
}

export function startAdventureSettings({ commands, overview, save, isSaving }: HeroScreen): () => void {
  const enabled = inputById('heroAdventuresEnabled');
  const hardFloor = inputById('heroAdventuresHardFloor');
  const maxDuration = inputById('heroAdventuresMaxDuration');
  const order = selectById('heroAdventuresOrder');
  const saveButton = buttonById('heroAdventuresSave');
  const stored = () => contentOf(overview()?.adventures);
  const edits = watchEdits('heroAdventuresCard', 'heroAdventures', draw);
  let loaded: object | null = null;
  saveButton.addEventListener('click', saveHeroAdventureSettings);
  return draw;

  function draw(): void {
    const settings = stored()?.settings;
    const isLocked = !settings || isSaving('settings');
    const areUnsaved = edits.areUnsaved();
    for (const control of [enabled, hardFloor, maxDuration, order, saveButton]) setDisabled(control, isLocked);
    edits.drawBar(areUnsaved);
    if (!settings || areUnsaved) return;
    loaded = settings;
    showValue(enabled, settings.enabled);
    showValue(hardFloor, settings.minHealthHardPercent);
    showValue(maxDuration, settings.maxDurationMinutes);
    // The same comparison as in showValue, which takes inputs but no select.
    if (order.value !== settings.order) order.value = settings.order;
    edits.noteStored();
  }

  function saveHeroAdventureSettings(): void {
    const form = readAdventureForm(
      {
        enabled: enabled.checked,
        minHealthHardPercent: hardFloor.value,
        maxDurationMinutes: maxDuration.value,
        order: order.value,
      },
      stored()?.settingLimits ?? {},
    );
    const say = (text: string, isGood?: boolean) => showFeedback('heroAdventuresSettingsFeedback', text, isGood);
    if (!form.ok) {
      say(form.messages.join(' '));
      return;
    }
    // These fields travel under their own adventures key, while the decision form sends its
    // changes as the whole request.
    save(
      'settings',
      () => commands.saveHeroSettings({ adventures: changedFields(form.value, loaded) }),
      (answer) => {
        if (answer?.success) {
          edits.noteStored();
          say(translate('hero.adventures.settings.saved'), true);
        } else {
          say(describeRefusal(answer, translate('hero.adventures.settings.failed')));
        }
      },
    );
  }
}

/** While a card holds something unsaved no overview writes into it. */
function watchEdits(cardId: string, prefix: string, draw: () => void) {
  // Collected once, so a control put into the card later would not be watched.
  const controls = [...byId(cardId).querySelectorAll<HTMLInputElement | HTMLSelectElement>('input, select')];
  // A ticked box and a 50 give [true,"50"]. Comparing contents rather than noting that something
  // was typed means that going back to the old value by hand leaves nothing unsaved.
  const held = () => JSON.stringify(controls.map(typedIn));
  const noteStored = () => {
    stored = held();
  };
  let stored = held();
  // Input events bubble, so one listener on the card hears its controls.
  byId(cardId).addEventListener('input', draw);
  return {
    areUnsaved: () => held() !== stored,
    /** What the card holds now is stored, or given up: the next drawing fills it. */
    noteStored,
    drawBar: createSaveBar(prefix, () => {
      // Giving up works by taking the typed values for stored: draw then finds nothing unsaved and
      // fills the card from the overview.
      noteStored();
      draw();
    }),
  };
}

function describeRefusal(answer: unknown, otherwise: string): string {
  return isInspectionModeRefusal(answer) ? translate('inspection.readOnlyNotice') : otherwise;
}

function typedIn(control: HTMLInputElement | HTMLSelectElement): boolean | string {
  // The value of a checkbox doesn't change with its tick, so checked has to be read.
  return control instanceof HTMLInputElement && control.type === 'checkbox' ? control.checked : control.value;
}

/**
 * Numbers are compared as text, so 50 equals a shown '50' and the input is left untouched.
 */
function showValue(input: HTMLInputElement, value: boolean | number | string): void {
  if (typeof value === 'boolean') input.checked = value;
  else if (input.value !== String(value)) input.value = String(value);
}
