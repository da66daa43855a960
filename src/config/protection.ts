export type AutoDodgeMode = 'prepare-only' | 'confirm-dry-run' | 'live';

export const attackDetectionDefaults = () => ({
  enabled: true,
  baseScanIntervalMinSeconds: 180,
  baseScanIntervalMaxSeconds: 420,
  incompleteScanRetry: { minSeconds: 45, maxSeconds: 90, maxConsecutive: 5 },
  passiveScanMaxDocumentAgeMinutes: 5,
  passiveScanMaxActiveGapMinutes: 20,
});

export const autoDodgeDefaults = () => ({
  enabled: true,
  mode: 'confirm-dry-run' as AutoDodgeMode,
  sendBeforeAttackSecondsRange: { min: 30, max: 240 },
  dueToleranceSeconds: 15,
  targetsByVillageId: {} as Record<string, { x: number; y: number }>,
});

/** The owner's Telegram account, from the environment until a token is saved. */
export const telegramDefaults = (env: NodeJS.ProcessEnv) => ({
  enabled: true,
  /** Gets the token with every request; no settings file carries it. */
  apiUrl: 'https://api.telegram.org',
  botToken: env.TELEGRAM_BOT_TOKEN ?? '',
  chatIds: (env.TELEGRAM_CHAT_IDS || env.TELEGRAM_CHAT_ID || '')
    .split(',')
    .map((id) => id.trim())
    .filter((id) => id !== ''),
});
