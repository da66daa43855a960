/*
 * Runs the field for the Telegram bot token, which is edited as a draft next to the status of the
 * stored token. User actions replace the draft through `edit`, which tells the caller to redraw;
 * `draw` then derives what is visible from the status, the draft and the Telegram switch. `save`
 * sends the draft to the command that fits it and starts a fresh one on success.
 */
import type { SettingsRefusal } from '../../../src/control/settings/settingsAnswer.ts';
import type { TelegramBotTokenStatus } from '../../../src/modules/notifications/telegramBotToken.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { markInvalid, setAttribute, setDisabled, setHidden, setText, setTone } from '../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../parts/elements.ts';
import type { Page } from '../../shell/page.ts';
import {
  describeTelegramTokenField,
  FRESH_TOKEN_DRAFT,
  isTelegramTokenDraftDirty,
  isTelegramTokenDraftInvalid,
  type TelegramTokenDraft,
} from './formModel.ts';

const ID = 'attackProtectionTelegramToken';
const NOT_SAVED = 'telegram-token-not-saved';

export const TOKEN_ERROR_KEYS: Readonly<Record<string, TextKey>> = {
  'invalid-telegramBotToken': 'attackProtection.errors.telegramBotTokenInvalid',
  'telegram-token-secure-storage-unavailable': 'attackProtection.errors.telegramBotTokenStorageUnavailable',
  [NOT_SAVED]: 'attackProtection.errors.telegramBotTokenSaveFailed',
};

/** The bot's token: typed, replaced or removed as a draft, and saved by its own commands. */
export function createTokenField({ commands }: Page, onChange: () => void) {
  const input = inputById(`${ID}Input`);
  const reveal = buttonById(`${ID}Reveal`);
  const cancel = buttonById(`${ID}Cancel`);
  const replace = buttonById(`${ID}Replace`);
  const remove = buttonById(`${ID}Remove`);
  const hint = byId(`${ID}Hint`);
  // Null means that the status isn't known, which is not the same as no token being saved.
  let status: TelegramBotTokenStatus | null = null;
  let draft = FRESH_TOKEN_DRAFT;

  const edit = (next: TelegramTokenDraft) => {
    draft = next;
    // Skipped when the text already matches, as it does while typing, because writing a value can
    // move the caret.
    if (input.value !== next.value) input.value = next.value;
    onChange();
  };

  // Typing makes the draft a replacement, whatever action was chosen before.
  input.addEventListener('input', () => edit({ ...draft, action: 'replace', value: input.value }));
  reveal.addEventListener('click', () => edit({ ...draft, revealed: !draft.revealed }));
  cancel.addEventListener('click', () => edit(FRESH_TOKEN_DRAFT));
  // Works as a toggle: a second click takes the removal back. Either way typed text is dropped.
  remove.addEventListener('click', () =>
    edit({ ...FRESH_TOKEN_DRAFT, action: draft.action === 'remove' ? 'keep' : 'remove' }),
  );
  replace.addEventListener('click', () => {
    edit({ ...FRESH_TOKEN_DRAFT, action: 'replace' });
    input.focus();
  });

  async function refresh(): Promise<void> {
    // A request that throws ends like a refused one, with an unknown status and no error passed
    // on.
    const answer = await commands.getTelegramBotTokenStatus().catch(() => null);
    status = answer?.success ? answer.status : null;
    onChange();
  }

  return {
    refresh,
    isDirty: () => isTelegramTokenDraftDirty(draft),
    isInvalid: () => isTelegramTokenDraftInvalid(draft),

    /** Drops the draft. */
    async load(): Promise<void> {
      // The old draft stays until the status request has settled.
      await refresh();
      edit(FRESH_TOKEN_DRAFT);
    },

    /** Answers why it failed, or null. */
    async save(): Promise<SettingsRefusal | null> {
      if (!isTelegramTokenDraftDirty(draft)) return null;
      const answer = await (draft.action === 'remove'
        ? commands.clearTelegramBotToken()
        : commands.setTelegramBotToken(draft.value.trim()));
      if (!answer.success) {
        // Codes with a text of their own and shared ones are passed on as they are. Any other
        // becomes `NOT_SAVED`, so the user still reads that it was the token that failed.
        const hasOwnText = Object.hasOwn(TOKEN_ERROR_KEYS, answer.error) || answer.error.startsWith('shared-');
        return hasOwnText ? answer : { success: false, error: NOT_SAVED };
      }
      // Set before the draft is renewed, because `edit` triggers a redraw that reads the new
      // status.
      status = answer.status;
      edit(FRESH_TOKEN_DRAFT);
      return null;
    },

    draw(isLocked: boolean, isTelegramOn: boolean): void {
      const { mode, hintKey, tone } = describeTelegramTokenField(status, draft, isTelegramOn);
      // This and the next line have opposite conditions, so exactly one of the two parts is
      // visible.
      setHidden(byId(`${ID}Saved`), mode === 'input');
      setHidden(byId(`${ID}Entry`), mode !== 'input');
      setHidden(replace, mode === 'removing');
      // Without a saved token there is nothing to return to by cancelling.
      setHidden(cancel, !status?.saved);
      setText(remove, translate(`attackProtection.notifications.botToken${mode === 'removing' ? 'Keep' : 'Remove'}`));
      setText(reveal, translate(`attackProtection.notifications.botToken${draft.revealed ? 'Hide' : 'Show'}`));
      setAttribute(reveal, 'aria-pressed', String(draft.revealed));
      setAttribute(input, 'type', draft.revealed ? 'text' : 'password');
      markInvalid(input, isTelegramTokenDraftInvalid(draft));
      setText(hint, translate(hintKey));
      setTone(hint, tone);
      for (const control of [input, reveal, cancel, replace, remove]) setDisabled(control, isLocked);
    },
  };
}
