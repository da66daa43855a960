/*
 * Takes the lists one after another and starts those that have chosen targets. Each list rests, is
 * trimmed to the troops left, has its Start button found and matched to it, and is pressed; only
 * then is it booked. Booking lowers a running troop budget that the trim of the next list reads,
 * so lists cannot be handled side by side. An interruption ends the whole run, while other trouble
 * with a list just passes on to the next.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import { formatClockTime } from '../../../utils/isoTime.ts';
import { restHand } from '../../../utils/pace.ts';
import { noteFarmListStarted } from '../farmActivity.ts';
import type { FarmCyclePlan } from '../farmCyclePlan.ts';
import type { SentFarmList } from '../farmCycleResult.ts';
import type { FarmInterruption, FarmStartGate } from '../farmListPage.ts';
import { troopsOf } from '../farmListRow.ts';
import type { FarmListSender } from '../farmListSender.ts';
import type { FarmPage } from '../farmPage.ts';
import { readSmartFarmListId, type ScannedList } from './candidateScan.ts';
import { budgetKeyOf, formatCoordinates, groupTargetsBy, type RankedTarget, unitOf } from './rankedTarget.ts';
import type { RecentlySentTargets } from './recentlySentTargets.ts';
import { type SelectionTrim, verifyAndTrimListSelection } from './selectionTrim.ts';
import type { TroopAllocation } from './troopAllocation.ts';

export type SendingResult = {
  sentLists: SentFarmList[];
  preparedCount: number;
  /**
   * On an interruption, the lists finished before the one it hit: stopped at the third list, this
   * is 2.
   */
  processedLists: number;
  interrupted: FarmInterruption | null;
};

type SendingDeps = {
  farmPage: FarmPage;
  recentlySent: Pick<RecentlySentTargets, 'recordSentTargets'>;
  sender: FarmListSender;
  startGate: FarmStartGate;
};

/** Starts the lists whose targets were chosen and ticked, each after a last look at its troops and its ticks. */
export async function sendChosenTargets(
  { farmPage, recentlySent, sender, startGate }: SendingDeps,
  page: GamePage,
  { config, isDryRun, shouldInterrupt }: FarmCyclePlan,
  lists: readonly ScannedList[],
  { selectedTargets, availableByUnit }: TroopAllocation,
): Promise<SendingResult> {
  const { debugCalculations, recentlySentCooldownMinutes: cooldownMinutes } = config;
  const chosen = groupTargetsBy('listIndex', selectedTargets);
  // A copy, so that bookings leave the caller's allocation as it was.
  const remainingByUnit = new Map(availableByUnit);
  const sentLists: SentFarmList[] = [];
  let preparedCount = 0;
  const split = lists.map(({ listIndex, listLabel }) => `${listLabel}: ${chosen.get(listIndex)?.length ?? 0}`);
  console.log(`📋 Global selection split | ${split.join(' | ')}`);

  for (const [processedLists, list] of lists.entries()) {
    // `sendList` runs only when nothing interrupts beforehand.
    const interrupted = shouldInterrupt() ?? (await sendList(list));
    if (interrupted) return { sentLists, preparedCount, processedLists, interrupted };
    if (sender.isPageBlocked()) break;
  }
  return { sentLists, preparedCount, processedLists: lists.length, interrupted: null };

  /** Answers only when it was interrupted; whatever else goes wrong leaves the list to the end of the cycle. */
  async function sendList(list: ScannedList): Promise<FarmInterruption | null> {
    const { listIndex, listLabel, listKey, listId } = list;
    const targets = chosen.get(listIndex);
    // Groups are never empty, so a list without chosen targets is simply absent; it costs no rest.
    if (!targets) return null;
    await sender.untilRested();
    // Asked again because the rest may have taken a while. The trim comes after it too, so that
    // its troop count is as fresh as possible.
    const cutShort = shouldInterrupt();
    if (cutShort) return cutShort;
    const trim = await verifyAndTrimListSelection(farmPage, page, listLabel, targets, remainingByUnit);
    const { keptTargets, untickFailures } = trim;
    // A box that may still be ticked would go out with the list and take troops that the budget
    // does not have.
    if (untickFailures.length > 0) {
      const failures = untickFailures.map(({ targetId, reason }) => `${targetId} (${reason})`).join(', ');
      return warn(
        `${listLabel} skipped [trim-untick-unverified]: pre-send trim could not verify the untick of ${failures}; ` +
          'Start not pressed this cycle.',
      );
    }
    if (keptTargets.length === 0) {
      return say(`${listLabel} skipped: no selected target still fits the remaining troop budget.`);
    }
    if (debugCalculations) logSendPlan(listLabel, keptTargets);

    const start = await farmPage.resolveSendAllFarmList(page, { listIndex, listId });
    // A dry run has trimmed the ticks by now, but it neither presses nor books: the budget and the
    // cooldowns stay untouched.
    if (isDryRun) {
      preparedCount += 1;
      console.log(
        `🧪 ${listLabel} dry-run ready | Selected targets: ${keptTargets.length} | Start Raid was NOT clicked.`,
      );
      if (start) await farmPage.moveMouseToStartRaidButton(page, start.button, listIndex);
      return null;
    }
    if (!start) return say(`${listLabel} skipped: unique Start Raid button disappeared before click.`);
    // The identity is read from the very button that will be pressed. Key and id must both match,
    // and the gate must allow the key as well; otherwise the press could start another list.
    const found = await readSmartFarmListId(farmPage, start.button);
    const isProven = found.listKey === listKey && found.listId === listId;
    if (!isProven || !startGate.isStartAllowed(found.listKey)) {
      return warn(
        `${listLabel} skipped: the Start button found before the press is not proven to be this list's ` +
          `(${found.listKey ?? 'identity unreadable'} vs ${listKey}); Start not pressed.`,
      );
    }
    // A list that cannot be started has its ticks cleared, as far as its container was found.
    if (!(await farmPage.getFarmListActivityState(start.container)).startable) {
      warn(`${listLabel} became disabled before send | Send skipped`);
      if (start.container) await farmPage.clearFarmTargetSelection(page, start.container, { listLabel });
      return null;
    }
    // The last chance to stop; after the press the list has to be booked.
    const interrupted = shouldInterrupt();
    if (interrupted) return interrupted;

    const tickedIds = keptTargets.map(({ targetId }) => targetId);
    // Without a press nothing is booked, so the troops remain for later lists and the targets get
    // no cooldown.
    if (!(await sender.pressStart({ key: listKey, listIndex, startButton: start.button, tickedIds }))) {
      return say(`${listLabel} skipped: unable to click Start Raid.`);
    }
    // No interruption is asked for between press and booking, as a started list that went
    // unrecorded could have its targets raided again too early.
    bookSent(list, trim);
    await restHand(1_200, 2_500);
    return null;
  }

  function bookSent({ listLabel, listId }: ScannedList, { keptTargets, plannedByUnit }: SelectionTrim): void {
    // Only kept targets start a cooldown; those that were trimmed stay free for a later cycle.
    const slots = keptTargets.map(({ targetId }) => ({ listId, targetId }));
    const { availableAgainAt } = recentlySent.recordSentTargets(slots, { cooldownMinutes });
    sentLists.push({ name: null, targets: keptTargets.length });
    noteFarmListStarted({ listId });
    for (const target of keptTargets) {
      const key = budgetKeyOf(target);
      // Lowers the budget that the next trim reads: 50 left and two kept targets of 20 leave 10.
      // It stops at 0, also for a key that had no budget.
      remainingByUnit.set(key, Math.max(0, (remainingByUnit.get(key) ?? 0) - troopsOf(target)));
    }
    // The committed figures go by kind of troops, the remaining ones by budget key, which may also
    // name an owner.
    const committed = Object.entries(plannedByUnit).map(([unit, troops]) => `${unit}: -${troops}`);
    const remaining = [...remainingByUnit].map(([unit, troops]) => `${unit}: ${troops}`);
    say(`${listLabel} committed | ${committed.join(' | ') || 'none'} | remaining: ${remaining.join(' | ') || 'none'}`);
    say(`${listLabel}: Start Raid click dispatched with ${keptTargets.length} targets.`);
    say('Server-side send confirmation is not independently verifiable; treating the dispatched click as sent.');
    if (debugCalculations) logSent(keptTargets, availableAgainAt);
  }
}

/**
 * Numbers the targets by their place in this list's plan, not by their global rank.
 */
function logSendPlan(listLabel: string, targets: readonly RankedTarget[]): void {
  say(`${listLabel} send plan | Targets: ${targets.length}`);
  for (const [index, target] of targets.entries()) {
    const { targetId, scoreLoot, distance, roundTripDistance, score } = target;
    say(
      `SEND PLAN | #${index + 1} | Target ${targetId} | ${formatCoordinates(target)} | ${unitOf(target)} | ` +
        `Last loot: ${scoreLoot} | Distance: ${distance} | Round trip: ${roundTripDistance ?? 'n/a'} | ` +
        `Score: ${score.toFixed(2)}`,
    );
  }
}

function logSent(targets: readonly RankedTarget[], availableAgainAt: number): void {
  for (const target of targets) {
    say(
      `SENT | Target ${target.targetId} | ${formatCoordinates(target)} | ${unitOf(target)} | ` +
        `Available again: ${formatClockTime(availableAgainAt)}`,
    );
  }
}

/**
 * Answers null so that `sendList` can log and return "not interrupted" in one statement; `warn`
 * does the same.
 */
function say(text: string): null {
  console.log(`🚀 ${text}`);
  return null;
}

function warn(text: string): null {
  console.warn(`⚠️ ${text}`);
  return null;
}
