import { translate } from '../../../i18n/translate.ts';
import { describeRelativeAge, getDodgeState, getProtectionState } from '../../../parts/attackState.ts';
import type { Moment } from '../modules.ts';
import { count, plain, timerTo, type Value } from '../value.ts';
import type { Card } from './card.ts';

const PROTECTION_STATES = {
  disabled: { key: 'attackProtection.card.stateDisabled', tone: 'muted' },
  alert: { key: 'attackProtection.card.stateAlert', tone: 'danger' },
  active: { key: 'attackProtection.card.stateActive', tone: 'success' },
} as const;

export function projectProtectionCard({ status: { attackDetection, attackGroups, bot }, nowMs }: Moment): Card {
  const isOn = attackDetection.enabled;
  const state = getProtectionState(attackDetection, attackGroups);
  const isAlert = state === 'alert';
  const attacks = (value: number | null): Value => ({
    ...count(value),
    tone: isAlert ? 'danger' : 'default',
  });
  return {
    isOn,
    state: { text: translate(PROTECTION_STATES[state].key), tone: PROTECTION_STATES[state].tone },
    timer: timerTo(isOn, bot.state === 'running' ? attackDetection.nextCheckAt : null, nowMs),
    values: {
      dashAttackDetectionLastScan: plain(describeRelativeAge(attackDetection.lastScanAt, nowMs)),
      dashAttackDetectionAttackedVillages: attacks(attackDetection.attackedVillageCount),
      dashAttackDetectionNewAttacks: attacks(attackDetection.newAttackCount),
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
    isOn: autoDodge.enabled,
    state: { text: translate(DODGE_STATES[getDodgeState(autoDodge)]), tone: autoDodge.enabled ? 'secondary' : 'muted' },
    timer: null,
    values: {
      dashAutoDodgeMode: plain(autoDodge.mode),
      dashAutoDodgeActive: count(autoDodge.activeAttackCount),
      dashAutoDodgeScheduled: count(autoDodge.scheduledCount),
    },
  };
}
