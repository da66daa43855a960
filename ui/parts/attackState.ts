/*
 * Turns the status of attack detection and of AutoDodge into the states, counts and sentences that
 * the page shows. The state functions test their conditions in order of precedence, so the first
 * match hides the later ones. The explanation of why troops would stay at home builds on the dodge
 * state and on the check for a missing target. Nothing is stored here: each result follows from
 * the snapshot and, for ages, from the given time.
 */
import type { AttackDetectionSection } from '../../src/control/status/attackStatus.ts';
import type { BotStatus } from '../../src/control/status/botStatus.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { AttackGroupsSnapshot } from '../../src/modules/attackDetection/attacks/attackGroups.ts';
import { translate } from '../i18n/translate.ts';
import { joinFacts } from './format.ts';

/** How the states of the detection and of the dodges are told. */
export const GUARD_STATES = {
  active: { key: 'attackProtection.card.stateActive', tone: 'success' },
  alert: { key: 'attackProtection.card.stateAlert', tone: 'danger' },
  disabled: { key: 'attackProtection.card.stateDisabled', tone: 'muted' },
  elsewhere: { key: 'attackProtection.card.stateElsewhere', tone: 'warning' },
  scheduled: { key: 'attackProtection.card.stateScheduled', tone: 'warning' },
  stopped: { key: 'attackProtection.card.stateStopped', tone: 'secondary' },
} as const;

/** How bad it is, as the attack protection shows it. */
export function getProtectionState(
  detection: Pick<AttackDetectionSection, 'enabled'>,
  groups: AttackGroupsSnapshot,
  bot: Pick<BotStatus, 'state'>,
): 'disabled' | 'alert' | 'active' | 'stopped' {
  // Comes before the alert, so villages still listed as attacked don't raise one while detection
  // is off.
  if (!detection.enabled) return 'disabled';
  // Precedes the look at the bot, so a known attack stays an alert even when the bot has stopped.
  if (groups.villages.length) return 'alert';
  return bot.state === 'running' ? 'active' : 'stopped';
}

/** The game may report more attacks on a village than were read one by one. */
export function countIncomingAttacks(groups: AttackGroupsSnapshot): number {
  // Takes the larger count for each village, not for the total: 2 read and 5 reported count as 5,
  // 3 read and none reported as 3, together 8. No villages give 0.
  return groups.villages.reduce(
    (sum, { attackCount, reportedIncomingCount }) => sum + Math.max(attackCount, reportedIncomingCount ?? 0),
    0,
  );
}

export function describeLastScanResult({
  lastScanAt,
  lastScanSuccess,
  lastScanComplete,
}: Pick<AttackDetectionSection, 'lastScanAt' | 'lastScanSuccess' | 'lastScanComplete'>):
  | 'never'
  | 'success'
  | 'failed'
  | 'incomplete' {
  if (lastScanAt === null) return 'never';
  if (lastScanSuccess && lastScanComplete) return 'success';
  // "failed" needs both flags to be false. A scan that succeeded without being complete, or a flag
  // that is neither true nor false, ends as "incomplete".
  return lastScanSuccess === false && lastScanComplete === false ? 'failed' : 'incomplete';
}

export function getDodgeState({
  autoDodge: { enabled, nearestJob, notOnThisDevice, scheduledCount },
  bot,
}: Pick<StatusSnapshot, 'autoDodge' | 'bot'>): Exclude<keyof typeof GUARD_STATES, 'alert'> {
  if (!enabled) return 'disabled';
  // Tested before the bot's state: where the dodges are not on this device, a bot stopped here is
  // not what should be shown.
  if (notOnThisDevice) return 'elsewhere';
  if (bot.state !== 'running') return 'stopped';
  // Either sign is enough, so a nearest job counts as scheduled even while the count is 0.
  return nearestJob || scheduledCount > 0 ? 'scheduled' : 'active';
}

/** Why troops would stay at home although AutoDodge stands guard; empty where they wouldn't. */
export function describeDodgeGap(
  status: Pick<StatusSnapshot, 'autoDodge' | 'attackDetection' | 'attackGroups' | 'bot'>,
): string {
  const { autoDodge, attackDetection, attackGroups } = status;
  // In the other states the troops stay at home for a reason that the state itself already tells.
  if (!['active', 'scheduled'].includes(getDodgeState(status))) return '';
  // A village is named only if it has no target and none of its attacks has a dodge job. With two
  // attacks, a job for one of them is enough to leave it out.
  const undodged = attackGroups.villages.filter(
    ({ villageId, attacks }) => lacksDodgeTarget(autoDodge, villageId) && !attacks.some(({ dodgeJob }) => dodgeJob),
  );
  const villages = undodged.map(({ villageName, villageId }) => villageName || villageId).join(', ');
  // The named villages take the place of the general hint about missing targets, which appears
  // only when no village is named and no target exists at all. The warning that detection is off
  // can stand beside either.
  return joinFacts(
    !attackDetection.enabled && translate('attackProtection.card.unwatched'),
    villages
      ? translate('attackProtection.card.undodged', { villages })
      : autoDodge.villagesWithTarget.length === 0 && translate('attackProtection.card.noTargets'),
  );
}

export function lacksDodgeTarget(
  { enabled, villagesWithTarget }: Pick<StatusSnapshot['autoDodge'], 'enabled' | 'villagesWithTarget'>,
  villageId: string,
): boolean {
  // With AutoDodge off the answer is false for every village, so a missing target is not reported
  // where it would not matter.
  return enabled && !villagesWithTarget.includes(villageId);
}

/** To the second, as an owner under attack wants it. */
export function describeRelativeAge(atMs: number | null, nowMs: number): string {
  if (atMs === null) return translate('attackProtection.detection.neverScanned');
  // A time slightly ahead of this clock would give a negative age; it is shown as 0 seconds
  // instead.
  const seconds = Math.max(0, Math.floor((nowMs - atMs) / 1000));
  if (seconds < 60) return translate('attackProtection.card.agoSeconds', { value: seconds });
  if (seconds < 3_600) return translate('attackProtection.card.agoMinutes', { value: Math.floor(seconds / 60) });
  // Hours are the largest unit here, so two days read as 48 hours.
  return translate('attackProtection.card.agoHours', { value: Math.floor(seconds / 3_600) });
}
