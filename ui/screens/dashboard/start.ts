import type { BotStatus } from '../../../src/control/status/botStatus.ts';
import { translate } from '../../i18n/translate.ts';
import { waitsForStart } from '../../parts/botState.ts';

/** What the owner of a bot that stands does next; null while it plays, starts or stops. */
export function getStartAdvice(bot: Pick<BotStatus, 'state'>, isPractice: boolean | null): string | null {
  if (!waitsForStart(bot)) return null;
  const start = translate('lifecycle.startBot');
  // A message over the screen says why, and what helps.
  if (bot.state === 'error') return translate('dashboard.start.again', { start });
  return translate(isPractice ? 'dashboard.start.practice' : 'dashboard.start.advice', { start });
}
