/*
 * Lets the settings page save, clear and test the Telegram bot token, and answers with a status
 * instead of the token. Saving and clearing first pass the local refusal check, then go to the
 * credential store, and the outcome is logged and turned into a fresh status. The test message
 * goes straight to the notifier, since it changes no setting. Nothing here is published to the
 * workspace: shared settings are only asked whether this member may edit.
 */
import { createLogger } from '../../logging/logger.ts';
import type { TelegramBotToken, TelegramBotTokenStatus } from '../../modules/notifications/telegramBotToken.ts';
import type {
  TelegramCredentialOutcome,
  TelegramCredentialStore,
} from '../../modules/notifications/telegramCredentialStore.ts';
import type { TelegramBroadcastResult, TelegramNotifier } from '../../modules/notifications/telegramNotifier.ts';
import type { SettingsAnswer, SettingsRefusal } from './settingsAnswer.ts';
import type { SettingsCommandsDeps } from './settingsCommands.ts';

/** The bot's token goes in here and never comes out again. */
export type TelegramCommands = {
  getTelegramBotTokenStatusCommand(): { success: true; status: TelegramBotTokenStatus };
  setTelegramBotTokenCommand(token: unknown): TelegramTokenAnswer;
  clearTelegramBotTokenCommand(): TelegramTokenAnswer;
  sendTestTelegramNotificationCommand(): Promise<TestNotificationAnswer>;
};

export type TelegramTokenAnswer = SettingsAnswer<{ status: TelegramBotTokenStatus }>;

export type TestNotificationAnswer = { success: boolean; reason: string | null; result: TelegramBroadcastResult };

export type TelegramCommandsDeps = SettingsCommandsDeps & {
  store: Pick<TelegramCredentialStore, 'saveToken' | 'clearToken'>;
  botToken: Pick<TelegramBotToken, 'describeTelegramBotTokenStatus'>;
  notifier: Pick<TelegramNotifier, 'sendTelegramMessageToAll'>;
};

const NOT_PERMITTED = 'shared-settings-not-permitted';
const TEST_MESSAGE = '✅ Travian Attack Protection: test notification.';

const log = createLogger('TELEGRAM SETTINGS', '📨');

export function createTelegramCommands({
  guard,
  shared,
  store,
  botToken,
  notifier,
}: TelegramCommandsDeps): TelegramCommands {
  // Described anew on each call, so the answer to a save or clear shows the state after it.
  const getStatus = () => ({ success: true, status: botToken.describeTelegramBotTokenStatus() }) as const;

  return {
    getTelegramBotTokenStatusCommand: getStatus,
    // The store is called only when the refusal is null, because the right side of ?? is not
    // evaluated otherwise; a refused token never reaches it.
    setTelegramBotTokenCommand: (token) =>
      refuseChange() ?? answer(store.saveToken(token), 'Bot token saved on this device.', 'Bot token not saved'),
    clearTelegramBotTokenCommand: () =>
      refuseChange() ??
      answer(store.clearToken(), 'Saved bot token removed from this device.', 'Bot token not removed'),
    async sendTestTelegramNotificationCommand() {
      const result = await notifier.sendTelegramMessageToAll(TEST_MESSAGE);
      // Success and reason are lifted out for a quick reading, while the whole broadcast result
      // goes along with them.
      return { success: result.success, reason: result.reason, result };
    },
  };

  /** The token is never shared, yet it may be changed only by who may change the other settings of the alerts. */
  function refuseChange(): SettingsRefusal | null {
    // Only a plain false forbids the change. Null, meaning the workspace has not been read yet,
    // lets it through.
    const isForbidden = shared.isSharedModeActive() && shared.mayEdit() === false;
    return (
      guard.refuseChange() ?? (isForbidden ? { success: false, error: NOT_PERMITTED, reason: NOT_PERMITTED } : null)
    );
  }

  function answer(outcome: TelegramCredentialOutcome, done: string, notDone: string): TelegramTokenAnswer {
    if (!outcome.success) {
      log.warn(`${notDone}: ${outcome.error}`, '📨');
      // A failed outcome goes back as it came, without a status; the log gets its error code.
      return outcome;
    }
    log.info(done);
    return getStatus();
  }
}
