import type { Config } from '../../../config/config.ts';
import type { IncomingAttackRecord } from '../../../game/attackRecord.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { ReportedVillage, ScannedAttack } from '../attacks/attackGroups.ts';
import type { AttackRegistry } from '../attacks/attackRegistry.ts';
import type { AttackPages } from '../page/attackPages.ts';
import type { PassiveScanAttempt, ScannedDocument } from '../page/passiveScan.ts';
import type { VillageScanSnapshot } from '../page/villageReaders.ts';

/** By village id. */
export type AttackCounts = Readonly<Record<string, number>>;

/** Which villages the scans so far have come to. */
export type VisitHistory = {
  /** Village ids; the one whose last visit is longest ago is first. */
  order: readonly string[];
  /** How many villages the last scan visited before it was stopped early; null for one that was not. */
  countBeforeStop: number | null;
  /** How many visits in a row have failed, by the id of each village that is marked as attacked. */
  failuresInARow: Readonly<Record<string, number>>;
};

export type AttackScanResult = {
  success: boolean;
  /** Whether every village that had to be read was read to its end. */
  complete: boolean;
  /** Why it failed before it came to the villages. */
  reason: string | null;
  attackedVillageCount: number;
  activeSummaryCount: number;
  newAttackCount: number;
  attacks: ScannedAttack[];
  reportedVillages: ReportedVillage[];
  /** What each movements box stated; the previous count for a village that could not be read. */
  accountAttackCounts: AttackCounts;
  /** How many attacks that have not landed the registry knows. */
  knownAttackCounts: AttackCounts;
  villageSnapshots: VillageScanSnapshot[];
  stoppedEarly: string | null;
  visitHistory: VisitHistory;
  /** Whether a village has more attacks than before, and they could not be read. */
  unparsedCountIncrease: boolean;
};

/** What a scan takes over from those before it. */
export type ScanRequest = {
  previousAccountAttackCounts: AttackCounts;
  previousKnownAttackCounts: AttackCounts;
  visitHistory: VisitHistory;
  passiveScan: PassiveScanRequest;
};

type PassiveScanRequest = PassiveScanAttempt & {
  rememberScannedDocument(document: ScannedDocument, how: { passive: boolean }): void;
};

export type ScanDeps = {
  config: Pick<Config, 'debugCalculations'>;
  pages: AttackPages;
  registry: AttackRegistry;
  /** Every attack that the owner was told of in this process, stored or not. */
  alertedAttackKeys: Set<string>;
  /** Gets every attack that a list shows, before it is stored. */
  onAttackRead(attack: IncomingAttackRecord): void;
  /** Gets each attack once, when the registry has first stored it. */
  onNewAttack(attack: IncomingAttackRecord): void;
  /** Gets the new attacks of one page of the list; the scan waits for no message. */
  queueAlert(attacks: IncomingAttackRecord[]): void;
  onAttackCancelled(attackKey: string): void;
  /** Why the scan has to give up the page now, if it has; for a visit that is owed, waiting work is no reason. */
  shouldStopScan(options?: { isVisitOwed: boolean }): string | null;
  observePassiveVillagePage(page: GamePage, options: { source: string }): Promise<unknown>;
};
