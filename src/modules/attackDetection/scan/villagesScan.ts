/*
 * Visits chosen villages one by one and builds a single scan result from the visits, the attack
 * registry and the counts of the scan before. The registry is loaded once at the start, and that
 * copy, with the start time, serves the helpers for undated attacks, re-checks and registration.
 * The village choice fixes the list, the loop fills a map of visits, and the closing functions
 * only read that map. A village that is flagged but not read to its end carries its earlier counts
 * forward. The visit history in the result decides where the next scan begins.
 */
import type { IncomingAttackRecord } from '../../../game/attackRecord.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { ReportedVillage, ScannedAttack } from '../attacks/attackGroups.ts';
import { type ActiveAttack, countPendingAttacks, storedAttackOf } from '../attacks/registryEntry.ts';
import { log, snapshotLog } from '../log.ts';
import type { SidebarVillageCandidate } from '../page/villageReaders.ts';
import { createRechecks } from './rechecks.ts';
import { createRegistration } from './registration.ts';
import type { AttackScanResult, ScanDeps, ScanRequest } from './scanTypes.ts';
import { createUndatedAttacks } from './undatedAttacks.ts';
import { nameOf, type VillageVisit, visitVillage } from './villageVisit.ts';

/** Visits the villages that a current sidebar flags, and those with an attack that is due to be looked for again. */
export async function scanVillages(
  deps: ScanDeps,
  page: GamePage,
  villages: SidebarVillageCandidate[],
  { previousAccountAttackCounts, previousKnownAttackCounts, visitHistory }: ScanRequest,
): Promise<AttackScanResult> {
  const { registry } = deps;
  const startedAt = Date.now();
  const known = registry.loadAndCleanRegistry({ now: startedAt });
  // Judged by the start time even late in a long scan, so that the counts before and after the
  // visits share one moment.
  const pendingOn = (villageId: string) => countPendingAttacks(known, villageId, startedAt);
  const flaggedIds = villages.filter(({ attackPresent }) => attackPresent).map(({ villageId }) => villageId);
  const undated = createUndatedAttacks(registry, known);
  undated.forget(({ targetVillageDid }) => !flaggedIds.some((id) => id === targetVillageDid));
  const rechecks = createRechecks(deps, known, startedAt);
  const registration = createRegistration(deps, known);
  const visits = new Map<string, VillageVisit>();

  // The functions below are hoisted, but the constants they close over are not: `rechecks` and
  // `visits` must exist before this call, and `toVisit` before `visitAll` and `isSettled` run.
  const toVisit = chooseVillages();
  const stoppedEarly = await visitAll();
  if (toVisit.length === 0) await deps.observePassiveVillagePage(page, { source: 'attack-detection' });
  // Read after the visits, so that it can hold what they stored. Null means that the read failed,
  // while an empty list means that nothing is stored.
  const stored = readStoredAttacks();
  const attacks = listAttacks(stored ?? [], registration.newAttacks);
  // With no village to visit, `every` holds for the empty list and nothing can stop early, so
  // completeness then rests on the registry read alone.
  const complete = stored !== null && stoppedEarly === null && toVisit.every(isSettled);
  const accountAttackCounts = countEach(accountCountOf);
  const attackedVillageCount = Object.values(accountAttackCounts).filter((count) => count > 0).length;
  const newAttackCount = registration.newAttacks.length;
  log.info(
    toVisit.length === 0
      ? `Scan completed | No count changes | Active (from registry): ${attacks.length}`
      : `Scan completed | Attacked villages: ${attackedVillageCount} | Refreshed: ${toVisit.length} | New: ${newAttackCount}`,
  );
  // In `visitHistory.order` the villages just visited move to the end: order 1, 2, 3 with a visit
  // to 1 becomes 2, 3, 1. Failures are listed for flagged villages only, so a village that loses
  // its flag drops out instead of standing at 0.
  return {
    success: complete,
    complete,
    reason: null,
    attackedVillageCount,
    activeSummaryCount: attacks.length,
    newAttackCount,
    attacks,
    reportedVillages: villages.map(reportedVillageOf),
    accountAttackCounts,
    knownAttackCounts: countEach(knownCountOf),
    villageSnapshots: [...visits.values()].flatMap(({ snapshot }) => snapshot ?? []),
    stoppedEarly,
    visitHistory: {
      order: [...visitHistory.order.filter((id) => !visits.has(id)), ...visits.keys()],
      countBeforeStop: stoppedEarly === null ? null : visits.size,
      failuresInARow: Object.fromEntries(flaggedIds.map((id) => [id, countFailures(id)])),
    },
    unparsedCountIncrease: [...visits.values()].some((visit) => visit.unparsedCountIncrease),
  };

  /** In the sidebar's order; after a stopped scan, those that no scan has come to for the longest time are first. */
  function chooseVillages(): SidebarVillageCandidate[] {
    // A set, since one village can have several re-checks due and is still visited once.
    const recheckedIds = new Set<string>();
    for (const recheck of rechecks.due) {
      const village = villages.find(({ villageId }) => villageId === recheck.targetVillageDid);
      if (village) recheckedIds.add(village.villageId);
      else rechecks.markFixed(recheck, String(recheck.targetVillageDid), 'target village not in the sidebar; kept');
    }
    const rechecked = recheckedIds.size > 0 ? ` | Cancel-window re-checks: ${[...recheckedIds].join(', ')}` : '';
    snapshotLog.info(
      `Villages: ${villages.length} | Attack-flagged DIDs: ${flaggedIds.join(', ') || 'none'}${rechecked}`,
    );
    // `filter` makes a new array, so the sort below leaves the caller's sidebar order alone.
    const chosen = villages.filter(({ villageId, attackPresent }) => attackPresent || recheckedIds.has(villageId));
    if (visitHistory.countBeforeStop === null) return chosen;
    // A village missing from the order gets -1 and so goes before all others. With order 2, 1 and
    // villages 1, 2, 3 the visits run 3, 2, 1. Ties keep the sidebar's order, as the sort is
    // stable.
    const placeOf = ({ villageId }: SidebarVillageCandidate) => visitHistory.order.indexOf(villageId);
    return chosen.sort((a, b) => placeOf(a) - placeOf(b));
  }

  /** Answers why it stopped early, or null. */
  async function visitAll(): Promise<string | null> {
    const stop = (where: string, reason: string) => {
      log.info(`Scan stopped ${where} (${reason}); previous counts kept for the villages not visited.`);
      return reason;
    };
    for (const village of toVisit) {
      const { villageId } = village;
      // In a train of fakes a dodge waits at every scan; each second one reads a village all the same.
      const isVisitOwed = visitHistory.countBeforeStop === 0 && visits.size === 0;
      // Asked anew before each village. A visit is owed only to the first village of a scan that
      // follows one stopped with no visit at all.
      const stopReason = deps.shouldStopScan({ isVisitOwed });
      if (stopReason) return stop(`before ${nameOf(village)}`, stopReason);
      // `goneSince` is how many attacks known at the last scan are no longer pending: 3 known then
      // and 1 pending now give 2. More pending than before would give a negative number, hence the
      // floor of 0.
      const visit = await visitVillage({ ...deps, page, registration, rechecks, undated }, village, {
        count: previousAccountAttackCounts[villageId] ?? 0,
        goneSince: Math.max(0, (previousKnownAttackCounts[villageId] ?? 0) - pendingOn(villageId)),
      });
      // Stored before the early stop is looked at, so a village left halfway through its pages
      // still counts as visited and moves to the end of the order.
      visits.set(villageId, visit);
      if (visit.stoppedEarly) return stop(`while paging ${nameOf(village)}`, visit.stoppedEarly);
    }
    return null;
  }

  // A village the scan did not reach keeps its number: 2 stays 2 without a visit, becomes 3 after
  // a failed one and 0 after one that did not fail.
  function countFailures(villageId: string): number {
    const before = visitHistory.failuresInARow[villageId] ?? 0;
    const visit = visits.get(villageId);
    if (!visit) return before;
    return visit.hasFailed ? before + 1 : 0;
  }

  // A failed read is turned into null rather than thrown, so that the findings of the visits still
  // reach the result, which is then incomplete.
  function readStoredAttacks(): ActiveAttack[] | null {
    try {
      return registry.getActiveAttacksFromRegistry();
    } catch (error) {
      log.warn(`Incoming-attack registry unreadable after the scan (${safeErrorMessage(error)}).`);
      return null;
    }
  }

  // Tests the type and not the truth of the count, because 0 is a settled count too.
  function isSettled({ villageId }: SidebarVillageCandidate): boolean {
    return typeof visits.get(villageId)?.settledCount === 'number';
  }

  /** A flagged village that was not read to its end keeps its counts, so that the next scan sees the same increase. */
  function isKept(village: SidebarVillageCandidate): boolean {
    return village.attackPresent && !isSettled(village);
  }

  // The fallback to 0 covers both branches: a kept village without an earlier count, and a village
  // without a settled visit.
  function accountCountOf(village: SidebarVillageCandidate): number {
    const { villageId } = village;
    return (isKept(village) ? previousAccountAttackCounts[villageId] : visits.get(villageId)?.settledCount) ?? 0;
  }

  // A kept village without an earlier count falls back to what is pending in the registry, not to
  // 0.
  function knownCountOf(village: SidebarVillageCandidate): number {
    const kept = isKept(village) ? previousKnownAttackCounts[village.villageId] : undefined;
    return kept ?? pendingOn(village.villageId);
  }

  function countEach(count: (village: SidebarVillageCandidate) => number): Record<string, number> {
    return Object.fromEntries(villages.map((village) => [village.villageId, count(village)]));
  }
}

/** The stored attacks, and behind them the new ones that could not be stored. */
function listAttacks(stored: ActiveAttack[], newAttacks: readonly IncomingAttackRecord[]): ScannedAttack[] {
  // `delete` answers whether the key was there, so one call both marks a stored attack as new and
  // takes it off the map. New a and b with stored a and c give a as new, c as not new, and b
  // appended from what is left.
  const unlisted = new Map(newAttacks.map((attack) => [attack.attackKey, attack]));
  const listed = stored.map((attack) => ({ ...attack, isNew: unlisted.delete(attack.attackKey) }));
  return [...listed, ...[...unlisted.values()].map((attack) => ({ ...attack, ...storedAttackOf(attack) }))];
}

/**
 * The sidebar flag tells that there are attacks but not how many, so a flagged village gets null
 * for unknown and an unflagged one a firm 0.
 */
function reportedVillageOf({ attackPresent, ...village }: SidebarVillageCandidate): ReportedVillage {
  return { ...village, incomingAttacksAmount: attackPresent ? null : 0, incomingAttacksSymbols: null };
}
