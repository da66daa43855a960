import type { BotStatus } from '../../src/control/status/botStatus.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';

const STATUS_I18N_KEYS: Readonly<Record<string, TextKey>> = {
  running: 'common.running',
  stopped: 'common.stopped',
  starting: 'common.starting',
  stopping: 'common.stopping',
  enabled: 'common.enabled',
  disabled: 'common.disabled',
  active: 'common.active',
  idle: 'common.idle',
  ready: 'common.ready',
  error: 'common.error',
  'auth-failed': 'common.authFailed',
  unknown: 'common.unknown',
};

/** A start that found no way to the game has failed like one that was not let in. */
export function translateBotState(bot: Pick<BotStatus, 'state' | 'reason'> | undefined): string {
  const isOffline = bot?.state === 'auth-failed' && bot.reason === 'lobby-unreachable';
  return isOffline ? translate('common.noConnection') : translateStatusValue(bot?.state);
}

/** The word for a state of the back end; a state nobody has a word for is shown as it is. */
function translateStatusValue(value: string | null | undefined): string {
  if (!value) return '-';
  const key = Object.hasOwn(STATUS_I18N_KEYS, value) && STATUS_I18N_KEYS[value];
  return key ? translate(key) : value;
}
