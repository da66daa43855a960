import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { type Timer, UNKNOWN, type Value } from '../value.ts';

/** What a module's card says. */
export type Card = {
  isOn: boolean | null;
  state: Value;
  /** Null for a module that waits for no time. */
  timer: CardTimer | null;
  /** By the id of the element that shows it. */
  values: Readonly<Record<string, Value>>;
  isAlert?: boolean;
};

type CardTimer = Timer & {
  label?: TextKey;
  title?: string;
  /** Says it in more than a figure. */
  isText?: boolean;
};

/** The state of a module that tells no more than its switch. */
export function describeSwitch(isOn: boolean | null, bot: StatusSnapshot['bot']): Value {
  if (isOn === null) return UNKNOWN;
  if (!isOn) return { text: translate('dashboard.state.disabled'), tone: 'muted' };
  const key = bot.state === 'running' ? 'dashboard.state.active' : 'dashboard.state.botStopped';
  return { text: translate(key), tone: 'secondary' };
}
