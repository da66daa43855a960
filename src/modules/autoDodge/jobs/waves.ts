import type { DodgeJob } from './dodgeJob.ts';

export const WAVE_MS = 60_000;

export type Landing = Pick<DodgeJob, 'targetVillageDid' | 'attackArrivalAt'>;

/** Attacks on one village that land within a minute of each other: troops that evade one evade them all. */
export const areOneWave = (one: Landing, other: Landing): boolean =>
  one.targetVillageDid === other.targetVillageDid && Math.abs(one.attackArrivalAt - other.attackArrivalAt) <= WAVE_MS;

/** Whether the dodge of another attack of the wave has left nobody at home. */
export function isVillageEmptied(job: Landing, jobs: readonly DodgeJob[]): boolean {
  return jobs.some((other) => other !== job && areOneWave(other, job) && hasLeftNobody(other));
}

/** Whether everybody who was sent away is still on his way when this attack lands. */
export function areTroopsAway({ targetVillageDid, attackArrivalAt }: Landing, jobs: readonly DodgeJob[]): boolean {
  return jobs.some((one) => {
    const homeAt = (one.completedAt ?? 0) + (one.result?.awayMs ?? 0);
    return one.targetVillageDid === targetVillageDid && hasLeftNobody(one) && attackArrivalAt < homeAt;
  });
}

/** Whether a dodge has sent all of the village's troops away, for whichever attack. */
export function haveTroopsGotAway({ targetVillageDid }: Landing, jobs: readonly DodgeJob[]): boolean {
  return jobs.some((one) => one.targetVillageDid === targetVillageDid && one.confirmPressStarted && hasLeftNobody(one));
}

function hasLeftNobody({ status, confirmPressStarted, result }: DodgeJob): boolean {
  if (status === 'skipped-no-troops') return true;
  const haveTroopsLeft = confirmPressStarted && (status === 'executed' || status === 'executed-late');
  return haveTroopsLeft && !result?.leftBehind?.length;
}
