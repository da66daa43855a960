/*
 * Builds the attack and dodge parts of a status snapshot, either idle or with attacks under way.
 * defenceSections picks the attacked villages, has groupOf make two attacks for each, attaches a
 * dodge to the first attack of the first group and derives the counts from the groups. All times
 * hang on the now passed in, so the detection, group and dodge sections share one timeline. With
 * no village picked, the dodge section waits for attacks and holds no job.
 */
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { GroupedAttack, VillageAttackGroup } from '../../src/modules/attackDetection/attacks/attackGroups.ts';
import type { AttackProtectionSettings } from '../../src/modules/attackProtection/protectionFields.ts';
import type { PreviewVillage } from './villages.ts';

type DefenceSections = Pick<StatusSnapshot, 'attackDetection' | 'attackGroups' | 'autoDodge'>;

const MINUTE = 60_000;
/**
 * Lies within the 30 to 240 seconds that PROTECTION_SETTINGS allows for sending before an attack.
 */
const LEAD_SECONDS = 120;

export const PROTECTION_SETTINGS: AttackProtectionSettings = {
  attackDetectionEnabled: true,
  baseScanIntervalMinSeconds: 180,
  baseScanIntervalMaxSeconds: 420,
  autoDodgeMode: 'live',
  sendBeforeAttackSecondsMin: 30,
  sendBeforeAttackSecondsMax: 240,
  targetsByVillageId: { 20977: { x: -44, y: 71 } },
  telegramEnabled: true,
  telegramChatIds: ['-1001234567890'],
  voiceAttackAlertEnabled: false,
};

/** Before the first scan. */
export const IDLE_DEFENCE: DefenceSections = {
  attackDetection: {
    enabled: true,
    lastScanAt: null,
    lastScanSuccess: null,
    lastScanComplete: null,
    attackedVillageCount: null,
    activeAttackCount: null,
    newAttackCount: null,
    nextCheckAt: null,
    monitoringMode: null,
    nextCheckDeferredForDodge: null,
    nextCheckRetryCause: null,
    earliestActiveAttackAt: null,
    blind: false,
  },
  attackGroups: { villages: [], scanMeta: { lastScanAt: null, complete: false } },
  autoDodge: {
    enabled: false,
    mode: 'confirm-dry-run',
    activeAttackCount: 0,
    villagesWithTarget: [],
    scheduledCount: 0,
    status: 'disabled',
    latestTerminalStatus: null,
    nearestJob: null,
  },
};

/** Two attacks on every twelfth village, and a dodge for the first of them. */
export function defenceSections(villages: readonly PreviewVillage[], now: number): DefenceSections {
  // Dispatch comes first and arrival follows from it: now + 46 minutes, then 120 seconds more,
  // gives an arrival at now + 48 minutes. secondsUntilDispatch below is then 2,760.
  const dispatchAt = now + 46 * MINUTE;
  const arrivalAt = dispatchAt + LEAD_SECONDS * 1_000;
  // Picks indexes 1, 13, 25 and so on. A list with fewer than two villages yields no group. Each
  // picked village gets the same arrival time.
  const groups = villages.filter((_, index) => index % 12 === 1).map((village) => groupOf(village, arrivalAt));
  const [first] = groups;
  // Writes into an attack that groupOf has just created, so the villages passed in stay untouched.
  // The same group object goes into attackGroups below, which is how the job shows up there. It
  // must describe the same attack as nearestJob, whose key ends in ":1".
  if (first?.attacks[0]) first.attacks[0].dodgeJob = { status: 'scheduled', dispatchAt };
  const activeAttackCount = 2 * groups.length;
  return {
    attackDetection: {
      ...IDLE_DEFENCE.attackDetection,
      lastScanAt: now - 48_000,
      lastScanSuccess: true,
      lastScanComplete: true,
      attackedVillageCount: groups.length,
      activeAttackCount,
      newAttackCount: activeAttackCount,
      nextCheckAt: now + 72_000,
      monitoringMode: 'cancel-window-recheck',
      nextCheckDeferredForDodge: false,
      earliestActiveAttackAt: first?.earliestArrivalAt ?? null,
    },
    attackGroups: { villages: groups, scanMeta: { lastScanAt: now - 48_000, complete: true } },
    autoDodge: {
      enabled: true,
      mode: 'live',
      activeAttackCount,
      villagesWithTarget: first ? [first.villageId] : [],
      scheduledCount: first ? 1 : 0,
      status: first ? 'countdown' : 'waiting-for-attacks',
      latestTerminalStatus: null,
      nearestJob: first
        ? {
            attackKey: `${first.villageId}:1`,
            villageDid: first.villageId,
            villageName: first.villageName,
            attackArrivalAt: arrivalAt,
            selectedSendBeforeAttackSeconds: LEAD_SECONDS,
            dispatchAt,
            secondsUntilDispatch: (dispatchAt - now) / 1_000,
            targetX: -44,
            targetY: 71,
            status: 'waiting',
          }
        : null,
    },
  };
}

function groupOf({ id, name, coordinates }: PreviewVillage, earliestArrivalAt: number): VillageAttackGroup {
  // The second attack lands nine minutes after the first, at now + 57 minutes for the arrival
  // passed in above.
  const latestArrivalAt = earliestArrivalAt + 9 * MINUTE;
  // The index comes from map and starts at 0, so the keys end in 1 and 2. nearestJob rebuilds the
  // first key by hand, so a change of this format has to be made there too. exactArrivalTime is
  // the HH:MM:SS part in the local time zone.
  const attackOf = (arrivalAt: number, index: number): GroupedAttack => ({
    attackKey: `${id}:${index + 1}`,
    movementId: String(index + 1),
    sourceVillageCoords: { x: -18, y: 40 + index },
    secondsUntilArrival: null,
    exactArrivalTime: new Date(arrivalAt).toTimeString().slice(0, 8),
    arrivalAt,
    isNew: true,
    dodgeJob: null,
  });
  return {
    villageId: id,
    villageName: name,
    villageCoords: coordinates,
    attacks: [earliestArrivalAt, latestArrivalAt].map(attackOf),
    earliestArrivalAt,
    latestArrivalAt,
    attackCount: 2,
    reportedIncomingCount: null,
    detailPending: false,
    newAttackCount: 2,
  };
}
