/*
 * Binds the attack protection settings form to its controls, its commands and the settings stored
 * on the page. Values travel from a command's answer through `write` into the controls and the two
 * draft lists, and back through `read` into the patch that `set` sends. Scan intervals are edited
 * in whole minutes but sent in seconds, so answers are rounded to minutes before the form gets
 * them. The bot token sits beside the form and is saved by its own command, ahead of the other
 * settings. The caller gets back a few functions that load the form and keep it in step with the
 * live status.
 */
import type { SettingsAnswer } from '../../../src/control/settings/settingsAnswer.ts';
import type { AttackProtectionSettings } from '../../../src/modules/attackProtection/protectionFields.ts';
import { findCodeText } from '../../parts/codeText.ts';
import { setText } from '../../parts/draw.ts';
import { byId, inputById, selectById } from '../../parts/elements.ts';
import { typedNumber } from '../../parts/fields.ts';
import { drawSwitchWord } from '../../parts/moduleSwitch.ts';
import { createSettingsForm, type Faults, type SettingsForm } from '../../parts/settingsForm.ts';
import type { Page } from '../../shell/page.ts';
import { createChatIdList, createTargetList } from './draftLists.ts';
import {
  minutesToSeconds,
  secondsToWholeMinutes,
  targetsListToMap,
  targetsMapToList,
  withWholeMinutes,
} from './formModel.ts';
import { startTestMessage } from './testMessage.ts';
import { createTokenField, TOKEN_ERROR_KEYS } from './tokenField.ts';

type Answer = SettingsAnswer<{ settings: AttackProtectionSettings }>;

const input = (name: string) => inputById(`attackProtection${name}`);

export function startProtectionSettings(page: Page) {
  const { commands, loaded } = page;
  const detection = input('SettingDetectionEnabled');
  const cardDetection = input('CardDetectionToggle');
  const scanMin = input('SettingBaseScanMin');
  const scanMax = input('SettingBaseScanMax');
  const leadMin = input('SettingSendBeforeMin');
  const leadMax = input('SettingSendBeforeMax');
  const telegram = input('TelegramEnabledToggle');
  const voice = input('VoiceEnabledToggle');
  const mode = selectById('attackProtectionSettingAutoDodgeMode');
  // `form` is declared further down and is read only when this runs, so the lists, the token field
  // and the test button can be given the callback first. Calling it before `createSettingsForm`
  // has returned would throw.
  const render = () => form.render();
  const afterEdit = (error: string) => {
    form.showError(error);
    render();
  };
  const targets = createTargetList(afterEdit);
  const chatIds = createChatIdList(afterEdit);
  const token = createTokenField(page, render);
  const drawTest = startTestMessage(page, render);
  // An error code leads to a text and, where a control is to blame, to that control. The order
  // errors name both ends of a range, since changing either can settle them; a failed write to
  // storage concerns no control.
  const faults: Faults = {
    ...TOKEN_ERROR_KEYS,
    'invalid-baseScanIntervalMinSeconds': ['attackProtection.errors.baseScanIntervalRange', scanMin],
    'invalid-baseScanIntervalMaxSeconds': ['attackProtection.errors.baseScanIntervalRange', scanMax],
    'invalid-base-scan-interval-range': ['attackProtection.errors.baseScanIntervalOrder', scanMin, scanMax],
    'invalid-autoDodgeMode': ['attackProtection.errors.autoDodgeMode', mode],
    'invalid-sendBeforeAttackSecondsMin': ['attackProtection.errors.sendBeforeAttackRange', leadMin],
    'invalid-sendBeforeAttackSecondsMax': ['attackProtection.errors.sendBeforeAttackRange', leadMax],
    'invalid-send-before-attack-range': ['attackProtection.errors.sendBeforeAttackOrder', leadMin, leadMax],
    'invalid-targetsByVillageId': ['attackProtection.errors.targets', targets.input],
    'dodge-target-is-own-village': ['attackProtection.errors.targetIsOwnVillage', targets.input],
    'invalid-telegramChatIds': ['attackProtection.errors.telegramChatIds', chatIds.input],
    'persistence-failed': 'npc.errors.persistenceFailed',
  };
  let drawnVillages = '';

  // Before the form's own listener, which draws the card's switch from the other one.
  cardDetection.addEventListener('input', () => {
    // `read` looks at `detection` alone, so without this copy a click on the card would not reach
    // the patch, and the next draw would set the card's switch back.
    detection.checked = cardDetection.checked;
  });

  const form: SettingsForm<AttackProtectionSettings> = createSettingsForm(page, {
    prefix: 'attackProtectionSettings',
    followsImport: true,
    controls: [
      detection,
      cardDetection,
      scanMin,
      scanMax,
      mode,
      leadMin,
      leadMax,
      telegram,
      voice,
      ...targets.controls,
      ...chatIds.controls,
    ],
    beside: token,
    followsSwitches: true,
    lists: ['targetsByVillageId', 'telegramChatIds'],
    // The seconds are rounded here because the inputs hold whole minutes. A stored 90 seconds
    // could not be read back from them, so the form would differ from its stored settings though
    // nobody had typed anything.
    async get() {
      const answer = await commands.getAttackProtectionSettings();
      return answer.success ? { ...answer, settings: withWholeMinutes(answer.settings) } : answer;
    },
    async set(patch, options) {
      // A refused token ends the save before any other setting is sent. If the settings are
      // refused afterwards, the token is already stored and its draft is gone.
      const refusal = await token.save();
      if (refusal) return refusal;
      // Asked after the token is dealt with. With no other edit and no `reapply` nothing is sent;
      // the stored settings are fetched instead, so the form still gets an answer with settings in
      // it.
      const isToBeSent = options?.reapply || form.isDirty();
      return asShown(
        await (isToBeSent
          ? commands.setAttackProtectionSettings(patch, options)
          : commands.getAttackProtectionSettings()),
      );
    },
    async reset() {
      const answer = await commands.resetAttackProtectionSettings();
      // Also drops a half-typed token, but only once the reset has succeeded.
      if (answer.success) await token.load();
      return asShown(answer);
    },
    // Only the scan intervals are converted: 5 typed minutes become 300 seconds, while the lead
    // times are typed in seconds already.
    read: () => ({
      attackDetectionEnabled: detection.checked,
      baseScanIntervalMinSeconds: minutesToSeconds(typedNumber(scanMin.value)),
      baseScanIntervalMaxSeconds: minutesToSeconds(typedNumber(scanMax.value)),
      autoDodgeMode: mode.value,
      sendBeforeAttackSecondsMin: typedNumber(leadMin.value),
      sendBeforeAttackSecondsMax: typedNumber(leadMax.value),
      targetsByVillageId: targetsListToMap(targets.get()),
      telegramEnabled: telegram.checked,
      telegramChatIds: chatIds.get(),
      voiceAttackAlertEnabled: voice.checked,
    }),
    // Has to stay the mirror image of `read`. The card's own switch is left out because `draw`
    // copies it from `detection`.
    write(settings) {
      detection.checked = settings.attackDetectionEnabled;
      scanMin.value = String(secondsToWholeMinutes(settings.baseScanIntervalMinSeconds));
      scanMax.value = String(secondsToWholeMinutes(settings.baseScanIntervalMaxSeconds));
      mode.value = settings.autoDodgeMode;
      leadMin.value = String(settings.sendBeforeAttackSecondsMin);
      leadMax.value = String(settings.sendBeforeAttackSecondsMax);
      targets.set(targetsMapToList(settings.targetsByVillageId));
      telegram.checked = settings.telegramEnabled;
      chatIds.set(settings.telegramChatIds);
      voice.checked = settings.voiceAttackAlertEnabled;
    },
    // An empty list gives null instead of 0, and the mode is named only when it is 'live'.
    losses: ({ targetsByVillageId, telegramChatIds, autoDodgeMode }) => [
      ['attackProtection.settings.targets', Object.keys(targetsByVillageId).length || null],
      ['attackProtection.settings.mode', autoDodgeMode === 'live' ? autoDodgeMode : null],
      ['attackProtection.notifications.chatIds', telegramChatIds.length || null],
    ],
    faults,
    texts: {
      saved: 'attackProtection.settings.saveSuccess',
      reset: 'attackProtection.settings.resetSuccess',
      otherError: 'attackProtection.errors.generic',
      busy: 'attackProtection.settings.requestFailed',
    },
    draw({ isLocked, isPending }) {
      cardDetection.checked = detection.checked;
      // Undefined until settings have arrived, hence the optional reads below.
      const stored = loaded.attackProtectionSettings;
      const boxes = [
        ['SettingDetectionEnabled', detection, stored?.attackDetectionEnabled],
        ['CardDetection', detection, stored?.attackDetectionEnabled],
        ['TelegramEnabled', telegram, stored?.telegramEnabled],
        ['VoiceEnabled', voice, stored?.voiceAttackAlertEnabled],
      ] as const;
      for (const [name, { checked }, storedIsOn] of boxes) {
        drawSwitchWord(byId(`attackProtection${name}State`), checked, storedIsOn);
      }
      setText(
        byId('attackProtectionSettingAutoDodgeModeHelp'),
        findCodeText('attackProtection.settings.', `modeHelp-${mode.value}`) ?? '',
      );
      targets.draw(page.status.current()?.villages ?? [], isLocked);
      chatIds.draw(isLocked);
      // Takes the switch as it stands in the form, so the token's hint reacts before anything is
      // saved.
      token.draw(isLocked, telegram.checked);
      drawTest({ isDirty: form.isDirty(), isPending });
    },
    onSettings(settings) {
      loaded.attackProtectionSettings = settings;
    },
  });

  return {
    load: form.load,
    refresh: form.refresh,
    /** An untrue switch could not be saved: the form would see no change in it. */
    followDetection(isDetecting: boolean): void {
      // When the stored value already agrees, the switch is left alone, so a repeated status
      // doesn't wipe out an edit the user hasn't saved yet.
      if (loaded.attackProtectionSettings?.attackDetectionEnabled === isDetecting) return;
      detection.checked = isDetecting;
      form.takeOver({ attackDetectionEnabled: isDetecting });
    },
    // Before the settings are loaded this compares undefined with a boolean and answers false, so
    // nothing is called unsaved too early.
    isDetectionUnsaved: () => loaded.attackProtectionSettings?.attackDetectionEnabled === !detection.checked,
    /** The targets are shown with their villages' names. */
    showVillages(villages: readonly { id: string; name: string }[]): void {
      // Compares content, not array identity: a new array with the same ids and names in the same
      // order causes no redraw. The drawing itself takes the villages from `page.status`, not from
      // this argument.
      const names = villages.map(({ id, name }) => id + name).join();
      if (names !== drawnVillages) render();
      drawnVillages = names;
    },
  };
}

/**
 * Gives the answers to saving and resetting the same rounding as `get`; a refusal passes through
 * unchanged.
 */
function asShown(answer: Answer): Answer {
  return answer.success ? { ...answer, settings: withWholeMinutes(answer.settings) } : answer;
}
