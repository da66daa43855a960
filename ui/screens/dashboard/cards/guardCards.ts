/*
 * Turns one moment of status into the two guard cards of the dashboard, one for attack detection
 * and one for dodging. Both take their wording from a guard state that shared helpers work out, so
 * these functions only choose texts, tones and numbers. The detection card also searches the
 * attacks that were read for the nearest landing, counted from the same nowMs as its timer.
 */
import type { AttackGroupsSnapshot } from '../../../../src/modules/attackDetection/attacks/attackGroups.ts';
import { translate } from '../../../i18n/translate.ts';
import {
  describeDodgeGap,
  describeRelativeAge,
  GUARD_STATES,
  getDodgeState,
  getProtectionState,
} from '../../../parts/attackState.ts';
import { formatClockCountdown } from '../../../parts/format.ts';
import type { Moment } from '../modules.ts';
import { ahead, count, plain, planned, timerTo, type Value } from '../value.ts';
import type { Card } from './card.ts';

export function projectProtectionCard({ status: { attackDetection, attackGroups, bot }, nowMs }: Moment): Card {
  const isOn = attackDetection.enabled;
  const state = getProtectionState(attackDetection, attackGroups, bot);
  const isAlert = state === 'alert';
  // While detection is off no landing is sought, and the field stays blank instead of counting
  // down.
  const landing = isOn ? findFirstLanding(attackGroups, nowMs) : null;
  const attacks = (value: number | null): Value => ({
    ...count(value),
    tone: isAlert ? 'danger' : 'default',
  });
  // After an incomplete scan the number of attacked villages is passed as null, because the
  // villages read so far may not be all of them.
  return {
    isOn,
    state: { text: translate(GUARD_STATES[state].key), tone: GUARD_STATES[state].tone },
    timer: timerTo(isOn, planned(bot, attackDetection.nextCheckAt), nowMs),
    values: {
      dashAttackDetectionLastScan: plain(describeRelativeAge(attackDetection.lastScanAt, nowMs)),
      dashAttackDetectionAttackedVillages: attacks(
        attackDetection.lastScanComplete ? attackGroups.villages.length : null,
      ),
      dashAttackDetectionNewAttacks: attacks(attackDetection.newAttackCount),
      dashAttackDetectionLanding: {
        text: landing === null ? '' : formatClockCountdown(landing, nowMs),
        tone: 'danger',
      },
    },
    isAlert,
  };
}

export function projectDodgeCard({ status }: Moment): Card {
  const { autoDodge } = status;
  const state = getDodgeState(status);
  return {
    isOn: autoDodge.enabled,
    state: {
      text: translate(GUARD_STATES[state].key),
      tone: state === 'disabled' ? 'muted' : 'secondary',
    },
    timer: null,
    values: {
      dashAutoDodgeMode: plain(autoDodge.mode),
      dashAutoDodgeActive: count(autoDodge.activeAttackCount),
      dashAutoDodgeScheduled: count(autoDodge.scheduledCount),
      dashAutoDodgeGap: { text: describeDodgeGap(status), tone: 'warning' },
    },
  };
}

/** When the next attack that was read lands. */
function findFirstLanding({ villages }: AttackGroupsSnapshot, nowMs: number): number | null {
  // For a landing that ahead answers with null, the empty array adds nothing to the flattened
  // list.
  const landings = villages.flatMap(({ attacks }) => attacks.flatMap(({ arrivalAt }) => ahead(arrivalAt, nowMs) ?? []));
  // Math.min without arguments gives Infinity, so an empty list has to become null first.
  return landings.length > 0 ? Math.min(...landings) : null;
}
