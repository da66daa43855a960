import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import {
  countIncomingAttacks,
  describeDodgeGap,
  GUARD_STATES,
  getDodgeState,
  getProtectionState,
} from '../../parts/attackState.ts';
import { NOTHING } from '../../parts/format.ts';
import { plain, UNKNOWN, type Value } from './value.ts';

/** One fact about the account's safety, with its mark. */
type SecurityFact = Value & { dot: 'success' | 'danger' | 'off' };

export type Security = {
  isAlert: boolean;
  /** By the id of the element that shows it. */
  facts: Readonly<Record<string, SecurityFact>>;
};

export function getDashboardSecurity(status: StatusSnapshot): Security {
  const { attackDetection, attackGroups, autoDodge, bot } = status;
  const dodge = getDodgeState(status);
  return {
    isAlert: getProtectionState(attackDetection, attackGroups, bot) === 'alert',
    facts: {
      dashSecDetection: describeGuard(attackDetection.enabled, translate('common.active'), bot),
      dashSecIncoming: describeIncoming(status),
      dashSecAutoDodge:
        dodge === 'elsewhere'
          ? { text: translate(GUARD_STATES[dodge].key), tone: GUARD_STATES[dodge].tone, dot: 'danger' }
          : {
              ...describeGuard(autoDodge.enabled, autoDodge.mode, bot),
              ...(describeDodgeGap(status) && { dot: 'danger' }),
            },
      // The status counts no failed tasks across the modules.
      dashSecFailed: { ...UNKNOWN, dot: 'off' },
    },
  };
}

function describeGuard(isOn: boolean, text: string, bot: StatusSnapshot['bot']): SecurityFact {
  if (!isOn) return { text: translate('common.disabled'), tone: 'muted', dot: 'off' };
  if (bot.state !== 'running') return { ...plain(translate(GUARD_STATES.stopped.key)), dot: 'off' };
  return { ...plain(text), dot: 'success' };
}

/** Attacks that are known count even when the scan was not complete; only none at all has to be proven. */
function describeIncoming({
  attackDetection,
  attackGroups,
}: Pick<StatusSnapshot, 'attackDetection' | 'attackGroups'>): SecurityFact {
  if (!attackDetection.enabled) return { text: NOTHING, tone: 'muted', dot: 'off' };
  const incoming = countIncomingAttacks(attackGroups);
  if (incoming > 0) return { text: String(incoming), tone: 'danger', dot: 'danger' };
  return { ...(attackDetection.lastScanComplete ? plain('0') : UNKNOWN), dot: 'off' };
}
