import { findText, translate } from '../i18n/translate.ts';
import { findCodeText } from './codeText.ts';
import type { BotBuildTask, BotTaskQueue } from './moduleSections.ts';

/** In these states a task still has something to do. */
const ACTIVE_TASK_STATUSES: readonly string[] = ['planned', 'waiting', 'ready', 'running', 'blocked', 'failed'];

export function isActiveTask({ lifecycle }: BotBuildTask): boolean {
  return ACTIVE_TASK_STATUSES.includes(lifecycle.status);
}

/** What a village has to build, or the whole account; null when not all of it is known. */
export function getCanonicalBotTaskCounts(
  { initialized, tasksByVillageId, countsByVillageId, errorsByVillageId }: BotTaskQueue,
  villageId: string | null = null,
): { activeCount: number; heldCount: number } | null {
  if (!initialized) return null;
  const everywhere = { ...tasksByVillageId, ...countsByVillageId, ...errorsByVillageId };
  const total = { activeCount: 0, heldCount: 0 };
  for (const id of villageId === null ? Object.keys(everywhere) : [villageId]) {
    const counts = countsByVillageId[id];
    if (!counts || errorsByVillageId[id]) return null;
    total.activeCount += counts.activeCount;
    total.heldCount += counts.heldCount;
  }
  return total;
}

/** "Warehouse → level 12" */
export function summarizeTaskAction({ type, buildingKey, group, targetLevel: level }: BotBuildTask['action']): string {
  if (type !== 'upgrade-resource-group-to-level') {
    return translate('queue.bot.action.buildingToLevel', { building: buildingName(buildingKey), level });
  }
  if (group === 'all') return translate('queue.bot.action.allFieldsToLevel', { level });
  const name = findText(`shell.resources.${group}`) ?? translate('common.unknownValue');
  return translate('queue.bot.action.groupToLevel', { group: name, level });
}

/** Why a task stands where it stands; a code without words is shown as it is. */
export function describeTaskReason(code: string): string {
  return findCodeText('buildReason.', code) ?? translate('queue.bot.reasonCodeLine', { code });
}

export function buildingName(buildingKey: string | null | undefined): string {
  if (!buildingKey) return translate('common.unknownValue');
  return findText(`build.planner.building.${buildingKey}`) ?? buildingKey;
}
