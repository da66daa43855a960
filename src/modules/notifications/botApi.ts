import { safeErrorMessage } from '../../utils/errors.ts';
import { asInteger, asRecord } from '../../utils/readers.ts';

export type TelegramSendResult = { success: true; messageId: number | null } | { success: false; reason: string };

export type TelegramRecipient = { apiUrl: string; botToken: string; chatId: string };

type Attempt = { result: TelegramSendResult; mayPass: boolean };

const REQUEST_TIMEOUT_MS = 10_000;

/** One message in HTML to one chat, tried a second time where the trouble may pass. Never throws. */
export async function sendTelegramMessage(recipient: TelegramRecipient, text: string): Promise<TelegramSendResult> {
  const first = await post(recipient, text);
  return first.mayPass ? (await post(recipient, text)).result : first.result;
}

/** The token is part of the request's path, and so of many an error's text. */
export function redactToken(text: string, botToken: string): string {
  const withoutOwn = botToken ? text.replaceAll(botToken, '[REDACTED]') : text;
  return withoutOwn.replace(/bot\d+:[\w-]+/g, 'bot[REDACTED]');
}

async function post({ apiUrl, botToken, chatId }: TelegramRecipient, text: string): Promise<Attempt> {
  const fail = (reason: string, mayPass: boolean): Attempt => ({ result: { success: false, reason }, mayPass });
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS);
  try {
    const response = await fetch(`${apiUrl}/bot${botToken}/sendMessage`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ chat_id: chatId, text, parse_mode: 'HTML', disable_web_page_preview: true }),
      // A redirect could carry the token elsewhere.
      redirect: 'manual',
      signal,
    });
    const answer = asRecord(await response.json().catch(() => signal.throwIfAborted()));
    if (!response.ok || answer?.ok !== true) return fail(`HTTP ${response.status}`, response.status >= 500);
    return { result: { success: true, messageId: asInteger(asRecord(answer.result)?.message_id) }, mayPass: false };
  } catch (error) {
    // Cut only afterwards: half a token would no longer be recognised.
    const message = redactToken(error instanceof Error ? error.message : String(error), botToken);
    return fail(signal.aborted ? 'timeout' : (safeErrorMessage(message) ?? ''), true);
  }
}
