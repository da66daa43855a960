import type { AutoDodgeMode } from '../../../config/protection.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import type { GameSession } from '../../session/gameSession.ts';
import type { Coordinates, DetectedAttack, DodgedAttack } from '../jobs/dodgeJob.ts';
import { type DodgeJobTiming, type Lateness, resolveDispatchLateness } from '../jobs/timing.ts';
import type { Interruption } from './dodgeResult.ts';

/** The ways through the game that a dodge takes. */
export type DodgeWays = {
  session: Pick<
    GameSession,
    'leaveOtherWorld' | 'detectAuthRequired' | 'classifyPage' | 'ensureAuthenticatedGameWorld' | 'runLoginFlow'
  >;
  navigation: Pick<Navigation, 'ensureSafePage' | 'switchVillage' | 'openRallyPoint'>;
};

export type ListedArrival = Pick<DetectedAttack, 'detectedAt' | 'secondsUntilArrival'>;

/** What ties a dodge to its job. */
export type DodgeHooks = {
  /** `allowYield` while it only waits: then a dodge that goes first may have the page. */
  checkInterruption(options: { allowYield: boolean }): Interruption | null;
  /** Asked while it waits: the troops leave before their second when others need the page after them. */
  hurryIfNeeded(): void;
  /** A fresh read of the rally point lists the attack, and tells when it lands. */
  onAttackListed(arrival: ListedArrival): void;
  /** The troops would be home before the attack has landed: they may leave so many seconds before it. */
  onTooEarly(longestLeadSeconds: number): void;
  /** Right before Confirm is pressed. */
  onConfirmPress(): void;
  /** The page gave way under the pointer: Confirm was not pressed after all. */
  onConfirmSpared(): void;
};

/** How far a dodge goes, and where to. */
export type DodgeOrders = { mode: AutoDodgeMode; target: Coordinates };

/** One dodge under way. */
export type DodgeRun = DodgeWays &
  DodgeHooks & {
    page: GamePage;
    attack: DodgedAttack;
    timing: DodgeJobTiming;
    /** Asked again before the form and before Confirm: the owner may change his mind. */
    readOrders(): DodgeOrders | null;
    startedAt: number;
    spent: { loginAttempts: number; loginMs: number; waitMs: number };
  };

/** The time that the village itself took: without the wait for its second and the way into the game. */
export function activeDurationOf({ startedAt, spent }: DodgeRun): number {
  return Math.max(0, Date.now() - startedAt - spent.waitMs - spent.loginMs);
}

export const latenessOf = ({ timing }: DodgeRun, inMs = 0): Lateness =>
  resolveDispatchLateness(timing, Date.now() + inMs);

export const isSendable = (lateness: Lateness): boolean => lateness === 'due' || lateness === 'late-sendable';

export const openOverview = ({ page, navigation, attack }: DodgeRun) =>
  navigation.openRallyPoint(page, { tab: 'overview', expectedVillageId: attack.targetVillageDid });
