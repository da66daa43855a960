import type { BotStatus } from '../../../src/control/status/botStatus.ts';
import { translate } from '../../i18n/translate.ts';
import { findRefusalText } from '../refusals.ts';

/** `said` is the back end's own message, where the page has no better words for it. */
export type Stoppage = { text: string; said: string | null };

/** Why the bot doesn't play although it was started; null while nothing has gone wrong. */
export function describeStoppage({ state, reason, lastError }: BotStatus): Stoppage | null {
  const known = reason && findRefusalText(reason);
  if (known) return { text: known, said: null };
  if (state !== 'error') return null;
  if (lastError?.startsWith('proxy-')) return { text: translate('reason.proxyUnusable'), said: null };
  // A refused start has the code of its refusal as its message.
  const refusal = lastError && findRefusalText(lastError);
  return refusal ? { text: refusal, said: null } : { text: translate('reason.runFailed'), said: lastError };
}
