import type { SettingsAnswer, SettingsRefusal } from '../../src/control/settings/settingsAnswer.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { getLanguage, translate } from '../i18n/translate.ts';
import type { Page } from '../shell/page.ts';
import { SHARED_STATE_REFUSAL_KEYS, STORAGE_PERSISTENCE_REFUSAL_CODE_PREFIX } from '../shell/refusals.ts';
import { changedFields } from './changedFields.ts';
import { createCommandRunner } from './commandRunner.ts';
import { type Control, markInvalid, setDisabled, setText } from './draw.ts';
import { buttonById, byId } from './elements.ts';
import { layEntries } from './layEntries.ts';
import { letGo } from './letGo.ts';
import { createSaveBar } from './saveBar.ts';
import { createSharedBanner } from './sharedBanner.ts';

export type SettingsFormOptions<S extends object> = {
  /** What the ids of its banner, buttons and messages begin with, such as "farmSettings". */
  prefix: string;
  /** Everything that the owner edits in it. */
  controls: readonly Control[];
  get(): Promise<{ success: boolean; settings: S | null }>;
  /** A save brings the changed settings alone; the others may have been changed from another browser meanwhile. */
  set(patch: object, options?: { reapply: true }): Promise<SettingsAnswer<{ settings: S }>>;
  /** Left out by a form without such a button. */
  reset?: () => Promise<SettingsAnswer<{ settings: S }>>;
  /** What the owner would miss after a reset, by its name and how much of it there is; null where there is nothing. */
  losses?(settings: S): readonly (readonly [name: TextKey, amount: number | string | null])[];
  /** What a reset would set free. */
  resetWarning?(settings: S): TextKey | null;
  /** Settings that are lists or tables: of these, too, a save changes only the entries that were changed here. */
  lists?: readonly (keyof S & string)[];
  /** What the controls hold, in the shape of the settings; a number that is none is null. */
  read(): object;
  /** What was typed but can't be seen stays, unless the owner gives everything up. */
  write(settings: S, options: { keepsUnseen: boolean }): void;
  /** By the back end's error code: what is wrong, and with which controls. */
  faults: Faults;
  texts: {
    saved: TextKey;
    reset?: TextKey;
    /** For a code without a text of its own. */
    otherError: TextKey;
    /** While another save of this form still runs. */
    busy?: TextKey;
  };
  /** Where a refusal names its fields one by one. */
  faultyControls?(refusal: SettingsRefusal): readonly Control[];
  /** Says more about a refusal than the one line does; null takes it away. */
  explain?(refusal: SettingsRefusal | null): void;
  /** Draws what is the form's own; locked while a command runs and for members who may not edit. */
  draw?(state: { isLocked: boolean; isPending: boolean }): void;
  /** Hears of the settings now in force, however they came. */
  onSettings?(settings: S): void;
  /** For a form whose change is not a part of its settings, and so can't be compared with them. */
  isChanged?(): boolean;
  /** A lock of the form's own. */
  isLocked?(): boolean;
  /** What the form shows can be saved as it is. */
  savesUnchanged?: true;
  /** No workspace shares these settings. */
  staysOnDevice?: true;
  successShownMs?: number;
  /** The answer to a save stands until the next edit. */
  answerStays?: true;
  hidesDirtyWhenReadOnly?: true;
  followsSwitches?: true;
  /** Whether a settings file carries these settings. */
  followsImport?: true;
  /** A draft that is saved with the form but is none of its settings. A load drops it, a refresh never does. */
  beside?: { isDirty(): boolean; isInvalid(): boolean; load?(): Promise<void>; refresh?(): Promise<void> };
};

export type Faults = Readonly<Record<string, TextKey | readonly [TextKey, ...Control[]]>>;

/** By the back end's error code, and for every other one. */
export type ErrorTexts = { errors: Faults; otherError: TextKey };

export type SettingsForm<S extends object = object> = {
  load(): Promise<void>;
  /** Loads, unless that would throw away what the owner has edited. */
  refresh(): Promise<void>;
  /** Notes what was changed past the form, under whatever the owner has edited; his next save compares with it. */
  takeOver(changed: Partial<S>): void;
  /** After every change of what the form's own controls hold. */
  render(): void;
  isDirty(): boolean;
  /** Puts a text into the form's error line; empty takes it away. */
  showError(text: string): void;
};

type Action = 'save' | 'reapply' | 'reset';

const SUCCESS_SHOWN_MS = 3000;

const SHARED_FAILURE_KEYS: Readonly<Record<string, TextKey>> = {
  'shared-settings-conflict': 'sharedSettings.changedElsewhere',
  'shared-settings-not-permitted': 'command.refusal.sharedNotPermitted',
  'shared-settings-unreachable': 'sharedSettings.unreachable',
  'shared-settings-publish-failed': 'sharedSettings.publishFailed',
  'shared-settings-world-unavailable': 'sharedSettings.worldUnavailable',
  ...SHARED_STATE_REFUSAL_KEYS,
};

/**
 * A form over settings that the back end keeps: it saves, resets and tells what is wrong. What the owner types stays
 * until he saves it or loads the stored settings again.
 */
export function createSettingsForm<S extends object>(page: Page, options: SettingsFormOptions<S>): SettingsForm<S> {
  const { prefix, controls, faults, texts, successShownMs = SUCCESS_SHOWN_MS } = options;
  const { workspace, status } = page;
  const error = byId(`${prefix}Error`);
  const success = byId(`${prefix}Success`);
  const save = buttonById(`${prefix}Save`);
  const reset = options.reset && buttonById(`${prefix}Reset`);
  const drawBanner = options.staysOnDevice
    ? null
    : createSharedBanner(prefix, { reload, reapply: () => run('reapply') });
  const drawSaveBar = createSaveBar(prefix, () => letGo(reload()));
  const runner = createCommandRunner<Action, never, SettingsAnswer<{ settings: S }>>({
    executeCommand: async (action) => {
      if (action === 'reset' && options.reset) return options.reset();
      return action === 'save' ? options.set(await latestChanges()) : options.set(options.read(), { reapply: true });
    },
    onSettled: render,
  });
  let saved: S | null = null;
  /** What other devices changed meanwhile. */
  let elsewhere: 'changed' | 'conflict' | null = null;
  let successTimer = 0;
  let drawnFor = '';

  save.addEventListener('click', () => letGo(run('save')));
  reset?.addEventListener('click', () => letGo(askForReset()));
  for (const control of controls) {
    control.addEventListener('input', noteEdit);
    control.addEventListener('change', render);
  }
  if (!options.staysOnDevice) {
    workspace.register({
      followsSwitches: options.followsSwitches ?? false,
      isDirty,
      reload,
      noteChangedElsewhere: () => noteElsewhere(elsewhere ?? 'changed'),
      render,
    });
  }
  if (options.followsImport) page.settingsImport.follow(reload);
  status.onDraw(prefix, () => {
    if (drawnFor !== surroundings()) render();
  });

  return { load, refresh, takeOver, render, isDirty, showError };

  async function load(): Promise<void> {
    const [answer] = await Promise.all([options.get(), options.beside?.load?.()]);
    if (answer.success && answer.settings) apply(answer.settings);
  }

  async function refresh(): Promise<void> {
    if (isDirty()) return;
    const [answer] = await Promise.all([options.get(), options.beside?.refresh?.()]);
    if (answer.success && answer.settings && !isDirty()) apply(answer.settings, { keepsUnseen: true });
  }

  function takeOver(changed: Partial<S>): void {
    if (!saved) return;
    saved = { ...saved, ...changed };
    options.onSettings?.(saved);
    render();
  }

  async function reload(): Promise<void> {
    await load();
    noteElsewhere(null);
  }

  function apply(settings: S, { keepsUnseen } = { keepsUnseen: false }): void {
    saved = settings;
    options.write(settings, { keepsUnseen });
    options.onSettings?.(settings);
    clearFaults();
    render();
  }

  function isDirty(): boolean {
    if (options.beside?.isDirty()) return true;
    if (!saved) return false;
    return options.isChanged?.() ?? Object.keys(changes()).length > 0;
  }

  function changes(): object {
    return changedFields(options.read(), saved);
  }

  async function latestChanges(): Promise<object> {
    const loaded = saved;
    const changed = new Map(Object.entries(changes()));
    const lists = options.lists?.filter((field) => changed.has(field)) ?? [];
    const settings = lists.length > 0 ? (await options.get()).settings : null;
    if (loaded && settings) {
      for (const field of lists) changed.set(field, layEntries(loaded[field], changed.get(field), settings[field]));
    }
    return Object.fromEntries(changed);
  }

  /** All that a status poll can change of a form. */
  function surroundings(): string {
    return `${getLanguage()} ${workspace.areSettingsReadOnly()}`;
  }

  function render(): void {
    drawnFor = surroundings();
    const isReadOnly = !options.staysOnDevice && workspace.areSettingsReadOnly();
    const isPending = runner.isPending();
    const isLocked = isReadOnly || isPending || options.isLocked?.() === true;
    const isChanged = isDirty();
    for (const control of controls) setDisabled(control, isLocked);
    if (reset) setDisabled(reset, isLocked);
    setDisabled(save, isLocked || !(isChanged || options.savesUnchanged) || options.beside?.isInvalid() === true);
    drawSaveBar(isChanged && !(isReadOnly && options.hidesDirtyWhenReadOnly));
    options.draw?.({ isLocked, isPending });
    drawBanner?.(elsewhere ?? (isReadOnly ? 'read-only' : null));
  }

  /** Only where the owner would miss something. */
  async function askForReset(): Promise<void> {
    const lost = (saved && options.losses?.(saved)) ?? [];
    const losses = lost.flatMap(([name, amount]) => (amount === null ? [] : `${translate(name)} (${amount})`));
    const warning = saved && options.resetWarning?.(saved);
    if (losses.length === 0 && !warning) return run('reset');
    const isConfirmed = await page.confirm({
      title: translate('settings.resetAsk.title'),
      body: [
        translate('settings.resetAsk.body'),
        ...(losses.length > 0 ? [translate('settings.resetAsk.losses', { losses: losses.join(', ') })] : []),
        ...(warning ? [translate(warning)] : []),
      ].join(' '),
      cancelLabel: translate('common.cancel'),
      confirmLabel: translate('settings.reset'),
    });
    if (isConfirmed) await run('reset');
  }

  async function run(action: Action): Promise<void> {
    clearAnswer();
    const answering = runner.runCommand(action);
    render();
    const answer = await answering;
    const outcome = answer.accepted ? answer.outcome : null;
    if (outcome?.success !== true) return refuse(outcome);
    elsewhere = null;
    apply(outcome.settings, { keepsUnseen: action !== 'reset' });
    showSuccess(translate((action === 'reset' && texts.reset) || texts.saved));
    await status.refresh();
  }

  function refuse(outcome: { error?: string; reason?: string } | null): void {
    const code = outcome?.error ?? outcome?.reason ?? null;
    if (code === 'shared-settings-conflict') elsewhere = 'conflict';
    const errorTexts = { errors: faults, otherError: texts.otherError };
    showError(translate(outcome ? settingsErrorKey(code, errorTexts) : (texts.busy ?? texts.otherError)));
    if (outcome?.error) {
      const refusal = { success: false, ...outcome, error: outcome.error } as const;
      markFaulty(options.faultyControls?.(refusal) ?? controlsOf(faultFor(faults, refusal.error)));
      options.explain?.(refusal);
    }
    render();
  }

  function noteEdit(): void {
    if (options.answerStays) clearAnswer();
    render();
  }

  function clearAnswer(): void {
    clearFaults();
    showSuccess('');
  }

  function noteElsewhere(what: typeof elsewhere): void {
    elsewhere = what;
    render();
  }

  function clearFaults(): void {
    showError('');
    markFaulty([]);
    options.explain?.(null);
  }

  function markFaulty(faulty: readonly Control[]): void {
    for (const control of controls) markInvalid(control, faulty.includes(control));
  }

  function showError(text: string): void {
    setText(error, text);
  }

  function showSuccess(text: string): void {
    window.clearTimeout(successTimer);
    setText(success, text);
    if (text && !options.answerStays) successTimer = window.setTimeout(() => setText(success, ''), successShownMs);
  }
}

/** The text for a refusal's code: what every save can meet, then what the form knows of its own fields. */
export function settingsErrorKey(code: string | null, { errors, otherError }: ErrorTexts): TextKey {
  if (code?.startsWith(STORAGE_PERSISTENCE_REFUSAL_CODE_PREFIX)) return 'storage.blocked.persistence';
  const fault = faultFor(SHARED_FAILURE_KEYS, code) ?? faultFor(errors, code) ?? otherError;
  return typeof fault === 'string' ? fault : fault[0];
}

function faultFor(faults: Faults, code: string | null): Faults[string] | null {
  return (code !== null && Object.hasOwn(faults, code) && faults[code]) || null;
}

function controlsOf(fault: Faults[string] | null): readonly Control[] {
  if (fault === null || typeof fault === 'string') return [];
  const [, ...controls] = fault;
  return controls;
}
