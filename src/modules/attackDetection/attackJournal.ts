/*
 * Turns scan results into journal entries. Each noted scan first closes a window that is an hour
 * old, then adds its own numbers, and a complete one is compared with the list before it to find
 * attacks that are gone. No timer runs, so a summary waits for the next call.
 */
import type { ActivityInput } from '../../core/activityEntry.ts';
import type { ScannedAttack } from './attacks/attackGroups.ts';
import type { AttackScanResult } from './scan/scanTypes.ts';

/** Tells the owner's journal how an hour of scans went, and which attacks have landed or turned back. */
export type AttackDetectionJournal = { noteScan(result: NotedScan | null): void };

type NotedScan = Pick<AttackScanResult, 'success' | 'complete' | 'newAttackCount' | 'attacks'>;

const ATTACK_SUMMARY_WINDOW_MS = 3_600_000;
const MODULE = 'attackDetection';

export function createAttackDetectionJournal(
  recordActivity: (entry: ActivityInput) => unknown,
): AttackDetectionJournal {
  let window: { start: number; latest: number; checks: number; attacks: number } | null = null;
  let listed: readonly ScannedAttack[] = [];

  return {
    noteScan(result) {
      closeFullWindow();
      // A scan that failed after finding new attacks still adds them, but counts as no check.
      if (result?.success || result?.newAttackCount) {
        window ??= { start: Date.now(), latest: 0, checks: 0, attacks: 0 };
        window.latest = Date.now();
        window.checks += Number(result.success);
        window.attacks += result.newAttackCount;
      }
      // An attack missing from an incomplete list may simply not have been read.
      if (result?.complete) reportGone(result.attacks);
    },
  };

  function closeFullWindow(): void {
    // A window from 0:00 with its latest scan at 0:59 is reported by a call at 1:01, but dropped
    // by one at 3:00, when that scan is two hours old.
    if (!window || Date.now() - window.start < ATTACK_SUMMARY_WINDOW_MS) return;
    const { latest, checks, attacks } = window;
    window = null;
    // The owner reads it as news of the last hour.
    if (Date.now() - latest >= ATTACK_SUMMARY_WINDOW_MS) return;
    if (attacks > 0) recordActivity({ module: MODULE, kind: 'scansWithAttacks', params: { checks, attacks } });
    else recordActivity({ module: MODULE, kind: 'scansQuiet', params: { checks } });
  }

  function reportGone(attacks: readonly ScannedAttack[]): void {
    const keys = new Set(attacks.map(({ attackKey }) => attackKey));
    const gone = listed.filter(({ attackKey }) => !keys.has(attackKey));
    // The first complete scan finds nothing gone, as the list starts empty.
    listed = attacks;
    const villageOf = (attack: ScannedAttack) => attack.targetVillageDid ?? attack.targetVillageName;
    // One entry per village, however many of its attacks are gone.
    for (const village of new Set(gone.map(villageOf))) {
      const own = gone.filter((attack) => villageOf(attack) === village);
      recordActivity({
        module: MODULE,
        kind: 'attackGone',
        villageId: own[0]?.targetVillageDid,
        villageName: own[0]?.targetVillageName,
        params: { count: own.length },
        details: own.map((attack) => ({ from: attack.sourceVillageName, arrival: attack.exactArrivalTime })),
      });
    }
  }
}
