/*
 * Connects the market settings page to the form model, the offer editor and the common settings
 * form. Reading the settings refreshes the details from the back end; filling the form sets the
 * inputs, the village switches and the offer groups, and keeps the result as the baseline. A
 * redraw follows each edit, and the patch and the dirty check compare the current state with that
 * baseline. A save works out which villages are gone, sends the patch and then reads the details
 * again. Errors from a refusal go either to their offer group or to the form's own lists.
 */
import type { MarketSettingsDetails } from '../../../../src/control/settings/marketSettingsSection.ts';
import type { SettingsAnswer } from '../../../../src/control/settings/settingsAnswer.ts';
import type { OffersProjection } from '../../../../src/modules/market/offers/offersTypes.ts';
import type { MarketSettings } from '../../../../src/modules/market/settings/marketFields.ts';
import { translate } from '../../../i18n/translate.ts';
import { markInvalid, setDisabled, showText } from '../../../parts/draw.ts';
import { byId, inputById } from '../../../parts/elements.ts';
import { MARKET_ERROR_TEXTS } from '../../../parts/marketSwitch.ts';
import { createSettingsForm, type SettingsForm } from '../../../parts/settingsForm.ts';
import type { Page } from '../../../shell/page.ts';
import { createErrorList } from './controls.ts';
import { describeFieldErrors, fieldErrorText, type MarketFieldError } from './fieldErrors.ts';
import {
  buildSettingsPatch,
  FORM_INPUTS,
  formStateFromSettings,
  GIVES_AND_RECEIVES,
  isFormDirty,
  type MarketFormState,
  removedVillageIdsFrom,
  type Village,
  type VillageSwitches,
  villageName,
} from './formModel.ts';
import { createOfferEditor } from './offerEditor.ts';
import { createOfferGroups } from './offerGroups.ts';
import { createVillagesTable } from './villagesTable.ts';

export type MarketSettingsForm = SettingsForm & {
  /** What the form was last filled with. */
  loaded(): Loaded | null;
  /** Once the first start has found them; what was typed before it stays. */
  loadVillages(): Promise<void>;
};

/**
 * The state is the baseline for patches and the dirty check, so it must be replaced together with
 * what the form shows.
 */
type Loaded = { settings: MarketSettings; villages: readonly Village[]; state: MarketFormState };
type Saved = SettingsAnswer<{ settings: MarketSettings }>;

const INCOMING_INVALID_NOTICE = 'shared-market-invalid-defaults-used';
const SUCCESS_SHOWN_MS = 4000;

export function startMarketSettingsForm(page: Page, offers: () => OffersProjection | null): MarketSettingsForm {
  const { commands, marketSwitch, status, workspace } = page;
  const numbers = FORM_INPUTS.map((name) => ({ name, input: inputById(`marketSetting-${name}`) }));
  const useThreshold = inputById('marketSetting-useStorageThreshold');
  const threshold = inputById('marketSetting-storageThresholdPercent');
  const notice = byId('marketIncomingNotice');
  const drawErrors = createErrorList(byId('marketSettingsFieldErrors'));
  const drawOfferErrors = createErrorList(byId('marketOffersFieldErrors'));
  // The arrow looks form up only when called; it is declared further down and could not be read
  // here yet.
  const editor = createOfferEditor({ confirm: marketSwitch.ask, onChange: () => form.render() });
  const drawGroups = createOfferGroups(editor);
  const drawVillages = createVillagesTable((id, field, isOn) => {
    // A village without an entry starts from both switches on, so turning one off keeps the other
    // on.
    switches = { ...switches, [id]: { ...switchesOf(id), [field]: isOn } };
    form.render();
  });
  // The last successful answer. It can be newer than loaded, since reading the settings does not
  // fill the form.
  let details: MarketSettingsDetails | null = null;
  let loaded: Loaded | null = null;
  let switches: VillageSwitches = {};
  /** Those that no offer group shows. */
  let errors: readonly MarketFieldError[] = [];

  const form: SettingsForm = createSettingsForm<MarketSettings>(page, {
    prefix: 'marketSettings',
    // The threshold has a lock of its own.
    controls: [useThreshold, ...numbers.map(({ input }) => input).filter((input) => input !== threshold)],
    get: readSettings,
    set: (changes, options) =>
      store(async () => {
        // The villages are read again right before saving, to know which are gone by now. If this
        // read throws or is refused, none is treated as gone and the save still goes ahead.
        const fresh = await readSettings().catch(() => null);
        const isShared = workspace.getState()?.settings.active === true;
        const { villages } = patch(fresh?.success ? removedVillageIdsFrom(fresh.villages, { isShared }) : []);
        // The villages are built anew with the removed ones as null, and take the place of those
        // already in the changes.
        return commands.setMarketSettings({ ...changes, ...(villages !== undefined && { villages }) }, options);
      }),
    reset: () => store(commands.resetMarketSettings),
    read: patch,
    write,
    // Before the first fill there is no baseline, so nothing counts as changed.
    isChanged: () => loaded !== null && isFormDirty(typed(), loaded.state),
    // Locked until the form is first filled, while a market switch is pending, and while the
    // status reports an active inspection.
    isLocked: () => loaded === null || marketSwitch.isPending() || status.current()?.inspection.active === true,
    losses: (settings) => [
      ['market.control.title', settings.enabled ? translate('common.on') : null],
      ['market.villages.title', villagesWith(settings, ({ give, receive }) => !give || !receive)],
      ['market.offers.title', villagesWith(settings, ({ offerTemplates = [] }) => offerTemplates.length > 0)],
    ],
    faults: MARKET_ERROR_TEXTS.errors,
    texts: {
      saved: 'market.settings.saveSuccess',
      reset: 'market.settings.resetSuccess',
      otherError: MARKET_ERROR_TEXTS.otherError,
    },
    successShownMs: SUCCESS_SHOWN_MS,
    // Without a refusal both lists become empty, which clears the old errors.
    explain(refusal) {
      const all = refusal ? describeFieldErrors(refusal, details?.limits ?? {}) : [];
      // The village must still have a group for its card to show the error. If the group has been
      // removed, the error stays in the form's own list and is not lost.
      const isInGroup = ({ group, villageId }: MarketFieldError) => group && editor.state().groups[villageId ?? ''];
      errors = all.filter((error) => !isInGroup(error));
      editor.showErrors(all.filter(isInGroup));
    },
    draw,
    onSettings: marketSwitch.note,
  });
  // The threshold is left out of the controls above, so its typing triggers the redraw here.
  threshold.addEventListener('input', form.render);
  // A function rather than a value, because loaded is replaced with each fill.
  return { ...form, loaded: () => loaded, loadVillages };

  async function loadVillages(): Promise<void> {
    // With nothing typed there is nothing to keep, so the whole form is read and filled again.
    if (!form.isDirty()) return form.refresh();
    await readSettings();
    // Only the villages are filled in here, and the typed numbers stay. Switches and groups are
    // replaced, which loses nothing, as none could be edited while no village was listed.
    if (loaded?.villages.length === 0) listVillages(loaded.settings);
  }

  async function readSettings() {
    const answer = await commands.getMarketSettings();
    // A refused answer leaves the earlier details in place.
    if (answer.success) details = answer;
    return answer;
  }

  /** A save's answer has only the settings; the villages and the notice are read after it. */
  function store(change: () => Promise<Saved>): Promise<Saved> {
    return marketSwitch.hold(async () => {
      const answer = await change();
      // Reading comes before the answer is returned, so whoever fills the form from it finds the
      // new villages. A failure here is swallowed, because the save itself has succeeded and must
      // be reported so.
      if (answer.success) await readSettings().catch(() => null);
      return answer;
    });
  }

  function switchesOf(villageId: string) {
    return switches[villageId] ?? GIVES_AND_RECEIVES;
  }

  function typed(): MarketFormState {
    return {
      numbers: Object.fromEntries(numbers.map(({ name, input }) => [name, input.value])),
      useStorageThreshold: useThreshold.checked,
      villages: switches,
      offerGroups: editor.state().groups,
    };
  }

  // Before the first fill there is nothing to compare with, so the patch is empty.
  function patch(removedVillageIds: readonly string[] = []): Record<string, unknown> {
    return loaded ? buildSettingsPatch(typed(), loaded.state, removedVillageIds) : {};
  }

  function listVillages(settings: MarketSettings): void {
    // Villages no longer available are not shown; a save removes their entries instead.
    const villages = details?.villages.rows.filter(({ available }) => available) ?? [];
    const state = formStateFromSettings(settings, villages);
    // The baseline and the switches must be set before the editor loads, because loading triggers
    // a redraw that would otherwise compare the new groups with the old state.
    loaded = { settings, villages, state };
    switches = state.villages;
    editor.load(villages, state.offerGroups);
  }

  function write(settings: MarketSettings): void {
    // Only the numbers and the threshold switch are needed from this state, so it is made without
    // villages.
    const state = formStateFromSettings(settings, []);
    for (const { name, input } of numbers) input.value = state.numbers[name] ?? '';
    useThreshold.checked = state.useStorageThreshold;
    // Comes last, since it redraws the form, and by then the inputs must hold the new values.
    listVillages(settings);
  }

  function draw({ isLocked }: { isLocked: boolean }): void {
    const villages = loaded?.villages ?? [];
    // Marks a village's row for errors of the village itself, not for those of its offer group.
    const isFaulty = (id: string) => errors.some(({ villageId, group }) => villageId === id && !group);
    const lineOf = (error: MarketFieldError) => {
      const id = error.villageId;
      // A village that is not listed is named by its id, as in '#9'.
      return fieldErrorText(error, id && villageName(villages.find((one) => one.id === id) ?? { id, name: null }));
    };
    // One error can concern two inputs, such as both ends of the check interval.
    const faulty = errors.flatMap(({ inputs }) => inputs);
    for (const { name, input } of numbers) markInvalid(input, faulty.includes(name));
    // On top of the form's lock, the percent can be edited only while the threshold is in use.
    setDisabled(threshold, isLocked || !useThreshold.checked);
    drawVillages(villages.map((one) => ({ ...one, ...switchesOf(one.id), isFaulty: isFaulty(one.id), isLocked })));
    drawGroups({ isLocked, offers: offers() });
    // The offers part of the page has a list of its own, so each error appears in one of the two.
    drawErrors(errors.filter((error) => !error.offers).map(lineOf));
    drawOfferErrors(errors.filter((error) => error.offers).map(lineOf));
    const usesDefaults = details?.incomingNotice?.kind === INCOMING_INVALID_NOTICE;
    showText(notice, usesDefaults ? translate('market.notice.sharedInvalid') : null);
  }
}

function villagesWith(
  { villages }: MarketSettings,
  isMeant: (village: MarketSettings['villages'][string]) => boolean,
): number | null {
  // A count of 0 becomes null, so the caller gets no number when no village matches.
  return Object.values(villages).filter(isMeant).length || null;
}
