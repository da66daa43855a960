/*
 * Runs the proxy card: it loads the saved settings, saves the form, checks the saved proxy and
 * draws the result. Handlers change a few shared variables and then call render, which derives the
 * whole card from them and from the form. The last settings received are the baseline that tells
 * typed changes from saved ones, and an answer refills the form only if the owner hasn't typed in
 * the meantime.
 */
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setDisabled, setHidden, setText, setTone, showText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById, selectById } from '../../../parts/elements.ts';
import { isSame } from '../../../parts/isSame.ts';
import { letGo } from '../../../parts/letGo.ts';
import { drawSwitchWord } from '../../../parts/moduleSwitch.ts';
import { createSaveBar } from '../../../parts/saveBar.ts';
import type { Page } from '../../../shell/page.ts';
import {
  browserProxyFailureText,
  browserProxyFormFromSettings,
  buildBrowserProxySaveInput,
  describeBrowserProxyStatus,
  formatBrowserProxyExit,
  type KnownProxy,
  type ProxyForm,
} from './proxyModel.ts';

export type ProxyCard = { render(): void; noteBotStatus(status: StatusSnapshot): void };

/** Its text is put into words at each drawing, so that it follows a change of language. */
type Outcome = { isSuccess: boolean; text(): string };

export function startProxyCard({ commands }: Page): ProxyCard {
  const enabled = inputById('browserProxyEnabled');
  const type = selectById('browserProxyType');
  const host = inputById('browserProxyHost');
  const port = inputById('browserProxyPort');
  const username = inputById('browserProxyUsername');
  const password = inputById('browserProxyPassword');
  const clearPassword = inputById('browserProxyClearPassword');
  const saveButton = buttonById('browserProxySave');
  const checkButton = buttonById('browserProxyCheck');
  const drawSaveBar = createSaveBar('browserProxy', drop);
  // Read before the first load can fill anything. Until settings are known, this is the form that
  // drop restores and that render compares with.
  const untouched = readForm();
  let known: KnownProxy | null = null;
  let outcome: Outcome | null = null;
  let isBusy = false;
  let lastBotError: string | null = null;

  saveButton.addEventListener('click', () => letGo(run(save)));
  checkButton.addEventListener('click', () => letGo(run(check)));
  // Input events bubble, so one listener on the card redraws the save bar and the switch word for
  // its fields.
  byId('browserProxyCard').addEventListener('input', render);
  letGo(load());

  return {
    render,
    /** A start that the proxy refused has made a check of its own. */
    noteBotStatus({ bot }) {
      const error = bot.lastError?.startsWith('proxy-') ? bot.lastError : null;
      // Status reports repeat, so the same error in a row loads once. Any status without a proxy
      // error resets the memory, and the same error after that loads again.
      if (error !== null && error !== lastBotError) letGo(load());
      lastBotError = error;
    },
  };

  async function load(): Promise<void> {
    const answer = await commands.getBrowserProxySettings().catch(() => null);
    // The form of the previously known settings is worked out before takeOver replaces them. On
    // the first load it is null, which fills the form unconditionally.
    if (answer?.success) takeOver(answer, known && browserProxyFormFromSettings(known.settings));
    render();
  }

  function drop(): void {
    outcome = null;
    fill(known ? browserProxyFormFromSettings(known.settings) : untouched);
    render();
  }

  // Both buttons stay disabled while an action runs, and the old outcome disappears at once. An
  // action must resolve even when its request fails, as save and check do by catching it; a
  // rejection would skip the reset of isBusy.
  async function run(action: () => Promise<Outcome>): Promise<void> {
    isBusy = true;
    outcome = null;
    render();
    outcome = await action();
    isBusy = false;
    render();
  }

  async function save(): Promise<Outcome> {
    // Taken before the request, so that typing during the wait can be noticed. If port 80 was sent
    // and the field now says 8080, the field is kept and shows as unsaved against the new
    // settings.
    const sent = readForm();
    const answer = await commands.saveBrowserProxySettings(buildBrowserProxySaveInput(sent)).catch(() => null);
    if (answer?.success) {
      takeOver(answer, sent);
      return { isSuccess: true, text: () => translate('proxy.saved') };
    }
    // A refusal can still bring the current settings. Only the baseline changes then; the form
    // keeps what was typed so that it can be corrected.
    if (answer && 'settings' in answer) known = answer;
    return { isSuccess: false, text: () => browserProxyFailureText(answer) };
  }

  /** Of the saved proxy, not of what is typed. */
  async function check(): Promise<Outcome> {
    const answer = await commands.checkBrowserProxy().catch(() => null);
    if (answer?.settings) known = answer;
    const result = answer?.check;
    return result?.ok
      ? { isSuccess: true, text: () => translate('proxy.checkResult', { exit: formatBrowserProxyExit(result) }) }
      : { isSuccess: false, text: () => translate('proxy.checkFailed', { reason: browserProxyFailureText(answer) }) };
  }

  /** Leaves a form alone that no longer holds what it held: the owner is typing. */
  function takeOver(answer: KnownProxy, held: ProxyForm | null): void {
    known = answer;
    // On a successful save this also empties the password field, because a form built from
    // settings has none.
    if (!held || isSame(readForm(), held)) fill(browserProxyFormFromSettings(answer.settings));
  }

  // Setting values from code fires no input event, so whoever fills the form must see to a render
  // afterwards.
  function fill(form: ProxyForm): void {
    enabled.checked = form.enabled;
    type.value = form.type;
    host.value = form.host;
    port.value = form.port;
    username.value = form.username;
    password.value = form.password;
    clearPassword.checked = form.clearPassword;
  }

  function readForm(): ProxyForm {
    return {
      enabled: enabled.checked,
      type: type.value,
      host: host.value,
      port: port.value,
      username: username.value,
      password: password.value,
      clearPassword: clearPassword.checked,
    };
  }

  function render(): void {
    const hasPassword = known?.settings.hasPassword ?? false;
    const status = known && describeBrowserProxyStatus(known);
    setAttribute(byId('browserProxyCard'), 'aria-busy', String(isBusy));
    // The saved form has an empty password and an unticked clear box, so typing a password or
    // ticking the box already counts as a change.
    drawSaveBar(!isSame(readForm(), known ? browserProxyFormFromSettings(known.settings) : untouched));
    setDisabled(saveButton, isBusy);
    setDisabled(checkButton, isBusy);
    drawSwitchWord(byId('browserProxyEnabledState'), enabled.checked, known?.settings.enabled);
    showText(
      byId('browserProxyPasswordState'),
      known && translate(hasPassword ? 'proxy.passwordSaved' : 'proxy.passwordNone'),
    );
    setHidden(byId('browserProxyClearPasswordRow'), !hasPassword);
    showText(byId('browserProxyStatus'), status?.text ?? null);
    setTone(byId('browserProxyStatus'), status?.tone ?? 'muted');
    // Success and error have an element each. At most one of them has text, and an outcome of null
    // empties both.
    setText(byId('browserProxySuccess'), outcome?.isSuccess ? outcome.text() : '');
    setText(byId('browserProxyError'), outcome?.isSuccess === false ? outcome.text() : '');
  }
}
