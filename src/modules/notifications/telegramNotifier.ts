import type { Config } from '../../config/config.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import {
  type AlertedAttack,
  buildAutoDodgeFailureMessage,
  buildVillageAttackBatchMessage,
  type DodgeFailureDetails,
} from './alertTexts.ts';
import { redactToken, sendTelegramMessage } from './botApi.ts';

/** Tells the owner through his Telegram bot, as it is set at that moment. Nothing here throws, and nothing is kept. */
export type TelegramNotifier = {
  /** The text is HTML: see `escapeHtml`. */
  sendTelegramMessageToAll(text: string): Promise<TelegramBroadcastResult>;
  notifyNewIncomingAttacksForVillage(
    attacks: readonly AlertedAttack[],
    options: { gameWorldUrl: string | null; now?: number },
  ): Promise<TelegramBroadcastResult>;
  notifyAutoDodgeFailure(details: DodgeFailureDetails, options?: { now?: number }): Promise<TelegramBroadcastResult>;
};

export type TelegramBroadcastResult = {
  /** Whether every recipient got it. */
  success: boolean;
  partial: boolean;
  skipped: boolean;
  reason: string | null;
  total: number;
  sent: number;
  failed: number;
  results: RecipientResult[];
};

type RecipientResult = { chatId: string; success: boolean; reason: string | null; messageId: number | null };
type SkipReason = (typeof TELEGRAM_SKIP_REASON)[keyof typeof TELEGRAM_SKIP_REASON];

const TELEGRAM_SKIP_REASON = {
  DISABLED: 'telegram-disabled',
  TOKEN_MISSING: 'telegram-token-missing',
  RECIPIENTS_MISSING: 'telegram-recipients-missing',
} as const;

const SKIP_LINES: Record<SkipReason, string> = {
  'telegram-disabled': 'Disabled.',
  'telegram-token-missing': 'Bot token missing for this runtime; notification skipped.',
  'telegram-recipients-missing': 'No recipients (no local chat IDs and no default chat IDs); notification skipped.',
};

const log = createLogger('TELEGRAM', '📨');

export function createTelegramNotifier(config: Pick<Config, 'telegram'>): TelegramNotifier {
  const loggedSkips = new Set<SkipReason>();

  return {
    sendTelegramMessageToAll,
    async notifyNewIncomingAttacksForVillage(attacks, { gameWorldUrl, now = Date.now() }) {
      if (attacks.length === 0) return { ...nothingSent('no-new-attacks'), success: true, skipped: true };
      return notify('Batched notification', () => buildVillageAttackBatchMessage(attacks, { gameWorldUrl, now }));
    },
    notifyAutoDodgeFailure: (details, { now = Date.now() } = {}) =>
      notify('AutoDodge failure alert', () => buildAutoDodgeFailureMessage(details, { now })),
  };

  async function notify(what: string, buildText: () => string): Promise<TelegramBroadcastResult> {
    try {
      return await sendTelegramMessageToAll(buildText());
    } catch (error) {
      const reason = redactToken(safeErrorMessage(error) ?? 'unknown error', config.telegram.botToken);
      log.warn(`${what} failed | Reason: ${reason}`);
      return nothingSent(reason);
    }
  }

  async function sendTelegramMessageToAll(text: string): Promise<TelegramBroadcastResult> {
    const { enabled, apiUrl, botToken } = config.telegram;
    const chatIds = normalizeChatIds(config.telegram.chatIds);
    if (!enabled) return skip(TELEGRAM_SKIP_REASON.DISABLED);
    if (!botToken) return skip(TELEGRAM_SKIP_REASON.TOKEN_MISSING);
    if (chatIds.length === 0) return skip(TELEGRAM_SKIP_REASON.RECIPIENTS_MISSING);

    const results: RecipientResult[] = [];
    for (const chatId of chatIds) {
      const result = await sendTelegramMessage({ apiUrl, botToken, chatId }, text);
      if (!result.success) log.warn(`Recipient ${maskChatId(chatId)} failed | Reason: ${result.reason}`);
      results.push({ chatId, reason: null, messageId: null, ...result });
    }
    return summarise(results);
  }

  function skip(reason: SkipReason): TelegramBroadcastResult {
    if (!loggedSkips.has(reason)) log.info(SKIP_LINES[reason]);
    loggedSkips.add(reason);
    return { ...nothingSent(reason), skipped: true };
  }
}

function summarise(results: RecipientResult[]): TelegramBroadcastResult {
  const total = results.length;
  const sent = results.filter(({ success }) => success).length;
  const counts = { skipped: false, total, sent, failed: total - sent, results };
  if (sent === total) {
    log.info(`Notification sent | Recipients: ${sent}/${total}`);
    return { success: true, partial: false, reason: null, ...counts };
  }
  const partial = sent > 0;
  log.warn(`Notification ${partial ? 'partially sent' : 'failed'} | Recipients: ${sent}/${total}`);
  return { success: false, partial, reason: partial ? 'partial_failure' : 'all_failed', ...counts };
}

function nothingSent(reason: string): TelegramBroadcastResult {
  return { success: false, partial: false, skipped: false, reason, total: 0, sent: 0, failed: 0, results: [] };
}

function normalizeChatIds(chatIds: readonly string[]): string[] {
  return [...new Set(chatIds.map((id) => id.trim()).filter((id) => id !== ''))];
}

function maskChatId(chatId: string): string {
  return chatId.length > 4 ? `***${chatId.slice(-4)}` : '***';
}
