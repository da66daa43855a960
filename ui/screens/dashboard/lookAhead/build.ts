import { translate } from '../../../i18n/translate.ts';
import { describeTaskReason, isActiveTask, summarizeTaskAction } from '../../../parts/buildTasks.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import type { BotBuildTask, BuildSection } from '../../../parts/moduleSections.ts';
import { dashboardVillageName } from '../../../parts/villageName.ts';
import type { Moment } from '../modules.ts';
import { ahead, dashboardIsoMs } from '../value.ts';
import type { AheadItem } from './item.ts';

const NEVER_READY = ['never-rate', 'storage-too-small'];

/** The first task of every village, or the next round while there is none. */
export function lookAheadBuild({ status: { build, villages }, nowMs }: Moment): AheadItem[] {
  if (!build) return [];
  const { botTaskQueue, nextWake } = build;
  const wakeReason = describeWake(nextWake);
  const pausedUntil = nextWake?.reason === 'long-break' || nextWake?.reason === 'page-covered' ? nextWake.at : null;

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
    const visit = build && nextVisit(build, villageId, nowMs);
    const { reason } = task.lifecycle;
    const isRunning = task.lifecycle.status === 'running';
    const item: AheadItem = {
      module: 'build',
      at: isRunning ? nowMs : (visit?.at && Math.max(visit.at, pausedUntil ?? 0)) || (nextWake?.at ?? null),
      task: summarizeTaskAction(task.action),
      village: dashboardVillageName(villages, villageId),
      reason: reason ? describeTaskReason(reason.code) : visit?.reason,
      ...judge(task, nowMs),
    };
    const isHeld = pausedUntil !== null && !isRunning && (item.verdict === 'ok' || item.verdict === 'scheduled');
    return isHeld ? { ...item, verdict: 'wait', reason: wakeReason, readyAt: pausedUntil } : item;
  }
}

function describeWake(wake: BuildSection['nextWake']): string | null {
  if (wake?.reason === 'page-covered') return translate('pageCover.banner.covered');
  const visit = wake?.reason === 'deadline' ? findCodeText('build.page.nextVisit.reason.', wake.visitReason) : null;
  return visit ?? findCodeText('dashboard.build.reason.', wake?.reason);
}

function judge({ lifecycle: { status, reason } }: BotBuildTask, nowMs: number): Pick<AheadItem, 'verdict' | 'readyAt'> {
  if (status === 'running' || status === 'ready') return { verdict: 'ok' };
  if (status === 'planned') return { verdict: 'scheduled' };
  const etaState = reason?.details?.etaState ?? '';
  if (reason?.code === 'resource-insufficient' && NEVER_READY.includes(etaState)) return { verdict: 'blocked' };
  const readyAt = readyTime(reason, nowMs);
  return status === 'waiting' || readyAt !== null ? { verdict: 'wait', readyAt } : { verdict: 'blocked' };
}

function readyTime(reason: BotBuildTask['lifecycle']['reason'], nowMs: number): number | null {
  if (reason?.code === 'market-delivery-in-transit') return ahead(reason.details?.arrivalAtMs, nowMs);
  return reason?.details?.etaState === 'eta' ? ahead(dashboardIsoMs(reason.details.readyAt), nowMs) : null;
}

/** Two rows for one village can't both be right: then neither is shown. */
function nextVisit({ capacityDiagnostics = [] }: BuildSection, villageId: string, nowMs: number) {
  const [row, another] = capacityDiagnostics.filter((one) => one.villageId === villageId);
  if (!row || another) return null;
  return {
    at: ahead(dashboardIsoMs(row.nextVisitAt), nowMs),
    reason: findCodeText('build.page.nextVisit.reason.', row.nextVisitReason),
  };
}
