/*
 * Wires the TOTP block of a card once and hands back the function that redraws it. Presses go out
 * through the given actions, and nothing here redraws after them, so the caller has to draw again
 * once something changed. A draw joins two sources: the model gives the status, the words and
 * which buttons show, while the core gives the revealed stage and whether the card is held.
 */
import { translate } from '../../../i18n/translate.ts';
import { setDisabled, setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { dualTimestamp, localTimestamps } from '../model/times.ts';
import type { CardCore } from './cardCore.ts';
import { type CardModel, groupSecret } from './model.ts';
import type { TotpActions } from './totpActions.ts';

const element = (name: string) => byId(`webAccessTotp${name}`);

export function startTotpBlock(core: CardCore, actions: TotpActions) {
  const code = inputById('webAccessTotpCode');
  const button = (name: string, press: () => unknown) => {
    const control = buttonById(`webAccessTotp${name}`);
    // Promise.resolve lets an action answer with a promise or with nothing; letGo gets a promise
    // either way.
    control.addEventListener('click', () => letGo(Promise.resolve(press())));
    return control;
  };
  // The text comes as a function so that the page is read when the copy runs, not when the button
  // is wired.
  const copyButton = (name: string, text: () => string) =>
    button(`Copy${name}`, () => actions.copy(() => navigator.clipboard.writeText(text())));
  const enable = button('Enable', actions.begin);
  const regenerate = button('Regenerate', actions.regenerate);
  const disable = button('Disable', actions.disable);
  const others = [
    button('Confirm', () => {
      const typed = code.value;
      // Emptied before the action starts, so the code is gone from the field whatever confirm
      // comes to.
      code.value = '';
      return actions.confirm(typed);
    }),
    button('Cancel', actions.cancel),
    button('CodesSaved', actions.acknowledgeCodes),
    copyButton('Codes', () => element('RecoveryCodes').textContent),
  ];
  // The spaces are for reading only: a shown "ABCD EFGH" is copied as "ABCDEFGH".
  copyButton('Secret', () => element('Secret').textContent.replaceAll(' ', ''));
  copyButton('Uri', () => element('Uri').textContent);

  /** Null while the card is hidden: nothing secret stays in the document. */
  return (model: CardModel | null) => {
    // Without an overview nothing counts as revealed, and the stage decides between enrolment and
    // codes, so the two are never both set.
    const revealed = model?.overview ? core.revealed() : null;
    const enrolment = revealed?.stage === 'enrolling' ? revealed : null;
    const codes = revealed?.stage === 'codes' ? revealed : null;
    setHidden(element('Block'), !model?.overview);
    setHidden(element('Idle'), revealed !== null);
    setHidden(element('Enrolment'), !enrolment);
    setHidden(element('Codes'), !codes);
    setHidden(element('OldStopped'), codes?.source !== 'regenerate');
    setText(element('Secret'), groupSecret(enrolment?.secret ?? ''));
    setText(element('Uri'), enrolment?.otpauthUri ?? '');
    setText(element('RecoveryCodes'), codes?.recoveryCodes.join('\n') ?? '');
    showText(
      element('Expiry'),
      enrolment && translate('web.totp.enrol.expires', { time: dualTimestamp(enrolment.expiresAt) }),
    );
    setTitle(element('Expiry'), localTimestamps(enrolment?.expiresAt));
    if (!enrolment) code.value = '';
    // Has to stay below the lines above: they overwrite the secret fields for a null model too,
    // and an earlier return would leave the old text in place.
    if (!model) return;

    const { totp } = model;
    const need = totp.needsCredential ? translate('web.totp.needsPassword') : null;
    setText(element('Status'), translate(totp.statusKey, { count: totp.remainingRecoveryCodes }));
    // Unavailable codes outrank the password hint, as there is one place for both.
    showText(element('Extra'), totp.codesUnavailable ? translate('web.totp.status.codesUnavailable') : need);
    setText(element('Error'), totp.errorKey ? translate(totp.errorKey) : '');
    setText(element('Notice'), totp.notice ? translate(totp.notice) : '');
    setHidden(enable, !totp.showEnable);
    setHidden(regenerate, !totp.showRegenerate);
    setHidden(disable, !totp.showDisable);
    setDisabled(enable, core.isHeld() || !totp.canEnable);
    for (const control of [regenerate, disable, code, ...others]) setDisabled(control, core.isHeld());
  };
}
