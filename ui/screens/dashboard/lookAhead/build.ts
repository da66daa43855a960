/*
 * Lists the coming building work, one item per village that has an active task. A task's own state
 * gives a first verdict, the village's next visit or the next wake gives the time, and a pause of
 * the whole module can then override both. Only when no village has such a task does the next wake
 * itself become an item.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { BotBuildTask } from '../../../../src/modules/economy/tasks/botBuildTask.ts';
import { translate } from '../../../i18n/translate.ts';
import { buildOpsFindNextVisitRow, findNextVisitReasonText } from '../../../parts/build/nextVisit.ts';
import { describeTaskReason, isActiveTask, summarizeTaskAction } from '../../../parts/buildTasks.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { dashboardVillageName } from '../../../parts/villageName.ts';
import type { Moment } from '../modules.ts';
import { ahead, dashboardIsoMs } from '../value.ts';
import type { AheadItem } from './item.ts';

/** The game builds it already. */
const UNDER_WAY: readonly unknown[] = ['attempt-observed-pending', 'pending-construction-at-slot'];
/**
 * With one of these states a lack of resources won't pass by waiting, so the task is blocked
 * instead of given a time.
 */
const NEVER_READY: readonly unknown[] = ['never-rate', 'storage-too-small'];

/** The first task of every village, or the next round while there is none. */
export function lookAheadBuild({ status: { build, villages }, nowMs }: Moment): AheadItem[] {
  const { botTaskQueue, nextWake } = build;
  const wakeReason = describeWake(nextWake);
  // Only these two wake reasons mean that building as a whole is paused; any other wake is just
  // the next round.
  const pausedUntil = nextWake?.reason === 'long-break' || nextWake?.reason === 'page-covered' ? nextWake.at : null;

  // A queue that isn't initialized counts as empty, so the next round can still be shown.
  const items = Object.entries(botTaskQueue.initialized ? botTaskQueue.tasksByVillageId : {}).flatMap(
    ([villageId, tasks]) => {
      const task = tasks.find(isActiveTask);
      return task ? [describeTask(villageId, task)] : [];
    },
  );
  if (items.length > 0 || !nextWake) return items;
  return [
    {
      module: 'build',
      at: nextWake.at,
      task: translate('execution.action.build.cycle'),
      village: nextWake.villageId === null ? null : dashboardVillageName(villages, nextWake.villageId),
      verdict: pausedUntil === null ? 'scheduled' : 'wait',
      reason: wakeReason,
      readyAt: pausedUntil,
    },
  ];

  function describeTask(villageId: string, task: BotBuildTask): AheadItem {
    const visit = nextVisit(build, villageId, nowMs);
    const { reason } = task.lifecycle;
    const isRunning = task.lifecycle.status === 'running';
    const isUnderWay = isRunning || UNDER_WAY.includes(reason?.code);
    // A visit during a pause moves to its end: planned for 12:05 with a pause until 12:30, it is
    // shown at 12:30. A village without a coming visit takes the time of the next wake.
    const plannedAt = visit?.at ? Math.max(visit.at, pausedUntil ?? 0) : (nextWake?.at ?? null);
    // Running work is dated now. A reason of the task itself goes before the reason for the visit.
    const item: AheadItem = {
      module: 'build',
      at: isRunning ? nowMs : plannedAt,
      task: summarizeTaskAction(task.action),
      village: dashboardVillageName(villages, villageId),
      reason: reason ? describeTaskReason(reason.code, reason.details).text : visit?.reason,
      ...(isUnderWay ? { verdict: 'ok' } : judge(task, nowMs)),
    };
    // A pause replaces only verdicts that promise progress. A task that waits or is blocked keeps
    // its own reason, which would still hold after the pause, and work under way isn't held up.
    const isHeld = pausedUntil !== null && !isUnderWay && (item.verdict === 'ok' || item.verdict === 'scheduled');
    return isHeld ? { ...item, verdict: 'wait', reason: wakeReason, readyAt: pausedUntil } : item;
  }
}

function describeWake(wake: BuildStatus['nextWake']): string | null {
  if (wake?.reason === 'page-covered') return translate('pageCover.banner.covered');
  // A deadline alone says little, so the reason for the visit behind it is preferred; without one
  // the wake's code is looked up.
  const visit = wake?.reason === 'deadline' ? findNextVisitReasonText(wake.visitReason) : null;
  return visit ?? findCodeText('dashboard.build.reason.', wake?.reason);
}

function judge({ lifecycle: { status, reason } }: BotBuildTask, nowMs: number): Pick<AheadItem, 'verdict' | 'readyAt'> {
  if (status === 'ready') return { verdict: 'ok' };
  if (status === 'planned') return { verdict: 'scheduled' };
  const etaState = reason?.details.etaState;
  // This has to come before the status check below, or a waiting task that can never be paid for
  // would read as a plain wait.
  if (reason?.code === 'resource-insufficient' && NEVER_READY.includes(etaState)) return { verdict: 'blocked' };
  const readyAt = readyTime(reason, nowMs);
  // A waiting task stays a wait even with no known time. Any other status left here needs a ready
  // time still to come, or it is blocked.
  return status === 'waiting' || readyAt !== null ? { verdict: 'wait', readyAt } : { verdict: 'blocked' };
}

function readyTime(reason: BotBuildTask['lifecycle']['reason'], nowMs: number): number | null {
  const { arrivalAtMs, etaState, readyAt } = reason?.details ?? {};
  // A delivery on its way carries its own arrival time, so the estimate isn't consulted.
  if (reason?.code === 'market-delivery-in-transit') return ahead(Number(arrivalAtMs), nowMs);
  return etaState === 'eta' ? ahead(dashboardIsoMs(String(readyAt)), nowMs) : null;
}

function nextVisit(build: BuildStatus, villageId: string, nowMs: number) {
  const { row } = buildOpsFindNextVisitRow(build, villageId);
  if (!row) return null;
  // A visit time that is already over doesn't count and leaves null, while its reason is kept for
  // the item.
  return {
    at: ahead(dashboardIsoMs(row.nextVisitAt), nowMs),
    reason: findNextVisitReasonText(row.nextVisitReason),
  };
}
