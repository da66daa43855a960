import { safeErrorMessage } from '../../../utils/errors.ts';
import type { FailedCharge, GoldSpendLedger } from '../../gold/goldSpendLedger.ts';
import type { FinishedOrder, GoldSpendResult } from '../../gold/journalEntry.ts';
import { mayHaveReachedGame } from '../executor/buildButtonPress.ts';
import type { GameBuildQueueSnapshot } from '../village/gameBuildQueue.ts';
import { type DialogRefusal, judgeFinishDialog } from './finishDialog.ts';
import type { FinishingPage, VillageSight } from './finishingPage.ts';
import { GOLD_FINISH_PRICE, type GoldSkipReason } from './goldDecision.ts';

export type GoldPress = {
  page: FinishingPage;
  ledger: GoldSpendLedger;
  /** The queue that the decision was made for. */
  queue: GameBuildQueueSnapshot;
  /** Why the rules no longer allow the press; the gold that it has charged itself doesn't count against it. */
  askRules(sight: VillageSight, ownCharge: number): RuleRefusal | null;
  /** The gold is counted and the press comes next: what is to stand in the journal should nothing follow. */
  onCharged(unsettled: GoldSpendResult): void;
};

export type RuleRefusal = GoldSkipReason | 'second-entry-wait' | 'executor-not-held';

export type PressRefusal =
  | RuleRefusal
  | DialogRefusal
  | FailedCharge['reason']
  | 'queue-view-unreachable'
  | 'village-mismatch'
  | 'queue-changed'
  | 'finish-now-button-missing'
  | 'finish-now-click-failed'
  | 'use-click-failed'
  | 'press-failed';

const FAILED_AFTER_CHARGE = counted('outcome-not-proven', 'press-failed-after-charge');

/** Finishes the village's queue with one press at most, and leaves no dialog open. Never throws. */
export async function pressGoldFinish(press: GoldPress): Promise<GoldSpendResult> {
  const result = await prepare(press).then(
    (refusal) => (refusal ? refused(refusal) : chargeAndConfirm(press)),
    (error) => ({ ...refused('press-failed'), detail: safeErrorMessage(error) }),
  );
  if (result.outcome !== 'finished') await press.page.closeDialog().catch(() => null);
  return result;
}

export function listOrders({ entries }: GameBuildQueueSnapshot): FinishedOrder[] {
  return entries.flatMap(({ buildingName, targetLevel }) =>
    buildingName && targetLevel ? { buildingName, targetLevel } : [],
  );
}

export function sharesAnEntry(one: GameBuildQueueSnapshot, other: GameBuildQueueSnapshot): boolean {
  return one.entries.some(({ eventId }) => other.entries.some((entry) => entry.eventId === eventId));
}

async function prepare(press: GoldPress): Promise<PressRefusal | null> {
  const { page } = press;
  if (!(await page.reachQueueView())) return 'queue-view-unreachable';
  return (await judgeVillage(press, 0)) ?? (await page.openDialog()) ?? judgeAll(press, 0);
}

async function chargeAndConfirm(press: GoldPress): Promise<GoldSpendResult> {
  const { page, ledger, queue } = press;
  const charge = ledger.chargeGoldSpend(GOLD_FINISH_PRICE);
  if (!charge.ok) return { ...refused(charge.reason), detail: charge.message };
  try {
    press.onCharged(FAILED_AFTER_CHARGE);
    let lastWord: PressRefusal | null = null;
    const evidence = await page.confirm(async () => {
      lastWord = await judgeAll(press, charge.amount);
      return lastWord === null;
    });
    if (!mayHaveReachedGame(evidence)) {
      const refusal = refused(lastWord ?? 'use-click-failed');
      return ledger.giveBack(charge) ? refusal : counted('use-click-failed', refusal.reason);
    }
    const isFinished = (sight: VillageSight) =>
      sight.isExpectedVillage && sight.queue?.complete === true && !sharesAnEntry(sight.queue, queue);
    if (isFinished(await page.awaitSight(isFinished))) return counted('finished', 'queue-finished');
    return evidence.dispatchConfirmed
      ? counted('outcome-not-proven', 'queue-not-finished-in-time')
      : counted('use-click-failed', 'use-click-failed');
  } catch (error) {
    return { ...FAILED_AFTER_CHARGE, detail: safeErrorMessage(error) };
  }
}

/** The rules come last, so that nothing is awaited between their answer and what follows it. */
async function judgeAll(press: GoldPress, ownCharge: number): Promise<PressRefusal | null> {
  return judgeFinishDialog(await press.page.readDialog(), listOrders(press.queue)) ?? judgeVillage(press, ownCharge);
}

async function judgeVillage({ page, queue, askRules }: GoldPress, ownCharge: number): Promise<PressRefusal | null> {
  const sight = await page.read();
  if (!sight.isExpectedVillage) return 'village-mismatch';
  return sight.queue && isStillRunning(queue, sight.queue) ? askRules(sight, ownCharge) : 'queue-changed';
}

/** An open page keeps the row of a construction that has ended, with its countdown at zero. */
function isStillRunning(decided: GameBuildQueueSnapshot, now: GameBuildQueueSnapshot): boolean {
  const idsOf = ({ entries }: GameBuildQueueSnapshot) => entries.map(({ eventId }) => eventId).join();
  return now.complete && idsOf(now) === idsOf(decided) && now.entries.every((entry) => entry.remainingSeconds !== 0);
}

function refused(reason: PressRefusal): GoldSpendResult {
  return { gold: 0, outcome: 'not-spent', reason };
}

function counted(outcome: GoldSpendResult['outcome'], reason: string): GoldSpendResult {
  return { gold: GOLD_FINISH_PRICE, outcome, reason };
}
