/*
 * Turns the bot's build tasks and their queue status into counts and display text. The counting
 * half reads per-village maps and gives up with null as soon as one village in scope is uncertain.
 * The wording half goes through the translation lookup and the label and reason helpers, and falls
 * back to a general text where a name or reason has no words. Nothing here keeps state, so the
 * functions can be called in any order.
 */
import type { BotTaskQueueStatus } from '../../src/control/build/buildStatusTypes.ts';
import type { BotBuildTask } from '../../src/modules/economy/tasks/botBuildTask.ts';
import { findText, translate } from '../i18n/translate.ts';
import { resolveBuildingLabel } from './build/labels.ts';
import { getBuildReasonDescriptor } from './build/reasons.ts';

export type ReasonLine = { text: string; tooltip: string };

/** In these states a task still has something to do. */
const ACTIVE_TASK_STATUSES: readonly string[] = ['planned', 'waiting', 'ready', 'running', 'blocked', 'failed'];

export function isActiveTask({ lifecycle }: BotBuildTask): boolean {
  return ACTIVE_TASK_STATUSES.includes(lifecycle.status);
}

/** What a village has to build, or the whole account; null when not all of it is known. */
export function getCanonicalBotTaskCounts(
  { initialized, tasksByVillageId, countsByVillageId, errorsByVillageId }: BotTaskQueueStatus,
  villageId: string | null = null,
): Record<'activeCount' | 'historyCount' | 'heldCount' | 'invalidCount', number> | null {
  if (!initialized) return null;
  // Only the keys of this merge matter. A village that has tasks or an error but no counts must
  // still be visited, or the account total would silently skip it.
  const everywhere = { ...tasksByVillageId, ...countsByVillageId, ...errorsByVillageId };
  const total = { activeCount: 0, historyCount: 0, heldCount: 0, invalidCount: 0 };
  for (const id of villageId === null ? Object.keys(everywhere) : [villageId]) {
    const counts = countsByVillageId[id];
    // One uncertain village voids the whole sum: 3 active tasks in one village and an error in the
    // next give null, not 3. An id that is in none of the maps gives null too.
    if (!counts || errorsByVillageId[id]) return null;
    total.activeCount += counts.activeCount;
    total.historyCount += counts.historyCount;
    total.heldCount += counts.heldCount;
    total.invalidCount += counts.invalidCount;
  }
  return total;
}

/** "Warehouse → level 12" */
export function summarizeTaskAction(action: BotBuildTask['action']): string {
  const level = action.targetLevel;
  if (action.type !== 'upgrade-resource-group-to-level') {
    return translate('queue.bot.action.buildingToLevel', { building: buildingName(action.buildingKey), level });
  }
  const { group } = action;
  if (group === 'all') return translate('queue.bot.action.allFieldsToLevel', { level });
  const name = findText(`shell.resources.${group}`) ?? translate('common.unknownValue');
  return translate('queue.bot.action.groupToLevel', { group: name, level });
}

/** Why a task stands where it stands; a code without words is shown as it is. */
export function describeTaskReason(code: string, details: unknown): ReasonLine {
  const { text, tooltip } = getBuildReasonDescriptor(code, details);
  // The code itself goes into the fallback line, so an unknown reason can still be told apart.
  return { text: text ?? translate('queue.bot.reasonCodeLine', { code }), tooltip };
}

export function buildingName(buildingKey: string | null | undefined): string {
  return buildingKey ? resolveBuildingLabel(buildingKey) : translate('common.unknownValue');
}
