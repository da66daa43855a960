/*
 * Sends HTML messages to each configured chat in turn and sums up the outcome in one result.
 * Alerts go through `notify`, which makes a first try, returns its result, and leaves further
 * tries to the background if nobody was reached. Each try builds its text anew and reads the
 * settings again, so a changed token or a shorter countdown takes effect between tries. Direct
 * calls of `sendTelegramMessageToAll` get no such later tries.
 */
import type { Config } from '../../config/config.ts';
import { estimateArrivalAt } from '../../game/attackRecord.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { letGo } from '../../utils/letGo.ts';
import { wait } from '../../utils/wait.ts';
import {
  type AlertedAttack,
  buildAutoDodgeFailureMessage,
  buildVillageAttackBatchMessage,
  type DodgeFailureDetails,
} from './alertTexts.ts';
import { redactToken, sendTelegramMessage } from './botApi.ts';

/**
 * Tells the owner through his Telegram bot, as it is set at that moment. Nothing here throws. What reaches nobody is
 * lost, but for the alerts of an attack: they are sent again until it lands.
 */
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
  /**
   * Some got it and some didn't.
   */
  partial: boolean;
  /**
   * Nothing was tried, for want of a setting or of attacks.
   */
  skipped: boolean;
  /**
   * Null once every recipient got it. An empty batch is a success too, but has 'no-new-attacks'
   * here.
   */
  reason: string | null;
  /**
   * Counts the chats after blanks and duplicates are dropped; 0 where no sending was begun.
   */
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

/** Each pause is twice as long as the one before. */
const FIRST_PAUSE_MS = 30_000;

const log = createLogger('TELEGRAM', '📨');

export function createTelegramNotifier(config: Pick<Config, 'telegram'>): TelegramNotifier {
  // Never emptied: each reason is logged once in the notifier's life, even if the settings were
  // right in between.
  const loggedSkips = new Set<SkipReason>();

  return {
    sendTelegramMessageToAll,
    async notifyNewIncomingAttacksForVillage(attacks, { gameWorldUrl, now }) {
      if (attacks.length === 0) return { ...nothingSent('no-new-attacks'), success: true, skipped: true };
      // The last landing counts, so the tries go on while any attack of the batch is under way. An
      // unknown arrival counts as 0 and prolongs nothing; if all are unknown, there is no second
      // try.
      const landsAt = Math.max(...attacks.map((attack) => estimateArrivalAt(attack) ?? 0));
      return notify('Batched notification', landsAt, () =>
        buildVillageAttackBatchMessage(attacks, { gameWorldUrl, now: now ?? Date.now() }),
      );
    },
    notifyAutoDodgeFailure: (details, { now } = {}) =>
      notify('AutoDodge failure alert', details.attackArrivalAt ?? 0, () =>
        buildAutoDodgeFailureMessage(details, { now: now ?? Date.now() }),
      ),
  };

  async function notify(what: string, landsAt: number, buildText: () => string): Promise<TelegramBroadcastResult> {
    const result = await tryToNotify(what, buildText);
    // Not awaited: the caller has the first result at once, and how the later tries end is seen
    // only in the log.
    if (isLost(result)) letGo(notifyAgain(what, landsAt, buildText));
    return result;
  }

  async function notifyAgain(what: string, landsAt: number, buildText: () => string): Promise<void> {
    // The check comes before the pause, so no pause begins that would end after the landing. For
    // an attack in 600 s the tries come after about 30, 90, 210 and 450 s; the next pause of 480 s
    // would end too late.
    for (let pauseMs = FIRST_PAUSE_MS; Date.now() + pauseMs < landsAt; pauseMs *= 2) {
      await wait(pauseMs);
      // A skip ends it too, as when the owner switches Telegram off meanwhile.
      if (!isLost(await tryToNotify(what, buildText))) return;
    }
  }

  async function tryToNotify(what: string, buildText: () => string): Promise<TelegramBroadcastResult> {
    try {
      // The text is built inside the `try`, so an error in building it also becomes a result.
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
    // One after another: a chat that doesn't answer holds up the next for both of its tries.
    for (const chatId of chatIds) {
      const result = await sendTelegramMessage({ apiUrl, botToken, chatId }, text);
      if (!result.success) log.warn(`Recipient ${maskChatId(chatId)} failed | Reason: ${result.reason}`);
      // The spread comes last, so that a success puts in its message id and a failure its reason
      // over the nulls.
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

/**
 * A partial success is not repeated, or those who have the message would get it again.
 */
const isLost = ({ success, partial, skipped }: TelegramBroadcastResult) => !success && !partial && !skipped;

/**
 * Needs at least one result: with none, 0 of 0 would count as sent to all. The check for
 * recipients sees to that.
 */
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

/**
 * As it stands this counts as lost and is tried again; whoever means a skip has to set `skipped`
 * over it.
 */
function nothingSent(reason: string): TelegramBroadcastResult {
  return { success: false, partial: false, skipped: false, reason, total: 0, sent: 0, failed: 0, results: [] };
}

function normalizeChatIds(chatIds: readonly string[]): string[] {
  // Trimmed before the set is made, or ' 11 ' and '11' would be two chats.
  return [...new Set(chatIds.map((id) => id.trim()).filter((id) => id !== ''))];
}

function maskChatId(chatId: string): string {
  // An id of four characters or fewer would be shown whole by its ending, so it is hidden
  // altogether.
  return chatId.length > 4 ? `***${chatId.slice(-4)}` : '***';
}
