import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { AttackGroupsSnapshot } from '../../../src/modules/attackDetection/attacks/attackGroups.ts';
import { translate } from '../../i18n/translate.ts';
import { countIncomingAttacks, GUARD_STATES, getDodgeState, getProtectionState } from '../../parts/attackState.ts';
import { formatClockCountdown, NOTHING } from '../../parts/format.ts';
import type { Moment } from './modules.ts';
import { ahead, plain, UNKNOWN, type Value } from './value.ts';

/** One fact about the account's safety, with its mark. */
type SecurityFact = Value & { dot: 'success' | 'danger' | 'off' };

export type Security = {
  isAlert: boolean;
  /** By the id of the element that shows it. */
  facts: Readonly<Record<string, SecurityFact>>;
};

/** When the next attack that was read lands. */
export function findFirstLanding({ villages }: AttackGroupsSnapshot, nowMs: number): number | null {
  const landings = villages.flatMap(({ attacks }) => attacks.flatMap(({ arrivalAt }) => ahead(arrivalAt, nowMs) ?? []));
  return landings.length > 0 ? Math.min(...landings) : null;
}

export function getDashboardSecurity({ status, nowMs }: Pick<Moment, 'status' | 'nowMs'>): Security {
  const { attackDetection, attackGroups, autoDodge, bot } = status;
  const dodge = getDodgeState(status);
  return {
    isAlert: getProtectionState(attackDetection, attackGroups, bot) === 'alert',
    facts: {
      dashSecDetection: describeGuard(attackDetection.enabled, translate('common.active'), bot),
      dashSecIncoming: describeIncoming({ attackDetection, attackGroups }, nowMs),
      dashSecAutoDodge:
        dodge === 'elsewhere'
          ? { text: translate(GUARD_STATES[dodge].key), tone: GUARD_STATES[dodge].tone, dot: 'danger' }
          : describeGuard(dodge !== 'disabled', autoDodge.mode, bot),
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
function describeIncoming(
  { attackDetection, attackGroups }: Pick<StatusSnapshot, 'attackDetection' | 'attackGroups'>,
  nowMs: number,
): SecurityFact {
  if (!attackDetection.enabled) return { text: NOTHING, tone: 'muted', dot: 'off' };
  const incoming = countIncomingAttacks(attackGroups);
  if (incoming > 0) {
    const landing = findFirstLanding(attackGroups, nowMs);
    const values = { count: incoming, time: formatClockCountdown(landing, nowMs) };
    const text = landing === null ? String(incoming) : translate('dashboard.security.incomingValue', values);
    return { text, tone: 'danger', dot: 'danger' };
  }
  return { ...(attackDetection.lastScanComplete ? plain('0') : UNKNOWN), dot: 'off' };
}
