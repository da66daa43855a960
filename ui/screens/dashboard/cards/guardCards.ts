import { translate } from '../../../i18n/translate.ts';
import { describeRelativeAge, getDodgeState, getProtectionState } from '../../../parts/attackState.ts';
import type { Moment } from '../modules.ts';
import { count, plain, timerTo, UNKNOWN, type Value } from '../value.ts';
import type { Card } from './card.ts';

const PROTECTION_STATES = {
  disabled: { key: 'attackProtection.card.stateDisabled', tone: 'muted' },
  alert: { key: 'attackProtection.card.stateAlert', tone: 'danger' },
  active: { key: 'attackProtection.card.stateActive', tone: 'success' },
} as const;

export function projectProtectionCard({ status: { attackDetection, attackGroups }, nowMs }: Moment): Card {
  const isOn = attackDetection?.enabled ?? null;
  const state = attackDetection ? getProtectionState(attackDetection, attackGroups) : null;
  const isAlert = state === 'alert';
  const attacks = (value: number | null | undefined): Value => ({
    ...count(value),
    tone: isAlert ? 'danger' : 'default',
  });
  return {
    isOn,
    state: state ? { text: translate(PROTECTION_STATES[state].key), tone: PROTECTION_STATES[state].tone } : UNKNOWN,
    timer: timerTo(isOn, attackDetection?.nextCheckAt, nowMs),
    values: {
      dashAttackDetectionLastScan: plain(attackDetection && describeRelativeAge(attackDetection.lastScanAt, nowMs)),
      dashAttackDetectionAttackedVillages: attacks(attackDetection?.attackedVillageCount),
      dashAttackDetectionNewAttacks: attacks(attackDetection?.newAttackCount),
    },
    isAlert,
  };
}

const DODGE_STATES = {
  disabled: 'attackProtection.card.stateDisabled',
  scheduled: 'attackProtection.card.stateScheduled',
  active: 'attackProtection.card.stateActive',
} as const;

export function projectDodgeCard({ status: { autoDodge } }: Moment): Card {
  return {
    isOn: autoDodge?.enabled ?? null,
    state: autoDodge
      ? { text: translate(DODGE_STATES[getDodgeState(autoDodge)]), tone: autoDodge.enabled ? 'secondary' : 'muted' }
      : UNKNOWN,
    timer: null,
    values: {
      dashAutoDodgeMode: plain(autoDodge?.mode),
      dashAutoDodgeActive: count(autoDodge?.activeAttackCount),
      dashAutoDodgeScheduled: count(autoDodge?.scheduledCount),
    },
  };
}
