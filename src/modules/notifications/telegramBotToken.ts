import type { Config } from '../../config/config.ts';
import type { TelegramCredentialStore } from './telegramCredentialStore.ts';

/** Which token is in force: a saved one that can be read wins over the environment's. */
export type TelegramBotToken = {
  applyTelegramBotTokenToConfig(): TelegramBotTokenSource;
  /** Applies it too; never tells the token itself. */
  describeTelegramBotTokenStatus(): TelegramBotTokenStatus;
};

type TelegramBotTokenSource = 'saved' | 'environment' | 'none';

export type TelegramBotTokenStatus = {
  source: TelegramBotTokenSource;
  saved: boolean;
  /** One is saved, but can't be unsealed on this device. */
  savedUnreadable: boolean;
  environmentAvailable: boolean;
  secureStorageAvailable: boolean;
};

export function createTelegramBotToken(
  config: Pick<Config, 'telegram'>,
  store: TelegramCredentialStore,
): TelegramBotToken {
  const environmentToken = config.telegram.botToken.trim();

  return {
    applyTelegramBotTokenToConfig,
    describeTelegramBotTokenStatus() {
      const source = applyTelegramBotTokenToConfig();
      const saved = store.hasSavedToken();
      return {
        source,
        saved,
        savedUnreadable: saved && source !== 'saved',
        environmentAvailable: environmentToken !== '',
        secureStorageAvailable: store.isSecureStorageAvailable(),
      };
    },
  };

  function applyTelegramBotTokenToConfig(): TelegramBotTokenSource {
    const savedToken = store.readSavedToken();
    config.telegram.botToken = savedToken ?? environmentToken;
    if (savedToken) return 'saved';
    return environmentToken ? 'environment' : 'none';
  }
}
