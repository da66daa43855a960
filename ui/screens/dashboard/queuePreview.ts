/*
 * Turns the bot's build queue into what the dashboard shows: counts for the account and for one
 * village, and a short list of active tasks. Counts and list are worked out separately, so tasks
 * can be listed while the account's count is null. A queue that is not initialized ends early with
 * no counts and a text that says so.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { resolveBuildPageVillageId } from '../../parts/build/pageVillage.ts';
import { getCanonicalBotTaskCounts, isActiveTask, summarizeTaskAction } from '../../parts/buildTasks.ts';
import { findCodeText } from '../../parts/codeText.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { dashboardVillageName } from '../../parts/villageName.ts';

/** The first tasks of the bot's own build queue, and how many there are. */
export type QueuePreview = {
  /** Of the account; null when it can't be told. */
  count: number | null;
  /**
   * Null when no village can be settled on, or when its tasks can't be told.
   */
  villageCount: number | null;
  heldCount: number | null;
  items: QueuedTask[];
  /** In place of the tasks. */
  emptyText: string;
};

export type QueuedTask = { id: string; group: string; task: string; status: string };

/**
 * For all villages together, not for each.
 */
const SHOWN_TASKS = 3;

export function getDashboardQueue({ build, villages }: StatusSnapshot, selectedVillageId: string | null): QueuePreview {
  const queue = build.botTaskQueue;
  if (!queue.initialized) return withoutTasks('queue.bot.state.notInitialized');
  const counts = getCanonicalBotTaskCounts(queue);
  const shownVillageId = resolveBuildPageVillageId(build, selectedVillageId);
  const ofVillage = shownVillageId === null ? null : getCanonicalBotTaskCounts(queue, shownVillageId);
  const items: QueuedTask[] = [];
  // Numeric ids come in ascending order, so the lowest village id fills the list first.
  for (const [villageId, tasks] of Object.entries(queue.tasksByVillageId)) {
    if (items.length === SHOWN_TASKS) break;
    // Takes only what still fits: after two tasks of one village, the next gives at most one.
    for (const { id, action, lifecycle } of tasks.filter(isActiveTask).slice(0, SHOWN_TASKS - items.length)) {
      items.push({
        id,
        group: dashboardVillageName(villages, villageId),
        task: summarizeTaskAction(action),
        status: findCodeText('queue.bot.status.', lifecycle.status) ?? NOT_AVAILABLE,
      });
    }
  }
  // `emptyText` is filled in even beside tasks; the view decides whether to show it. Only known
  // counts allow it to call the queue empty.
  return {
    count: counts?.activeCount ?? null,
    villageCount: ofVillage?.activeCount ?? null,
    heldCount: counts?.heldCount ?? null,
    items,
    emptyText: counts ? translate('queue.bot.state.confirmedEmpty') : NOT_AVAILABLE,
  };
}

function withoutTasks(key: TextKey): QueuePreview {
  return { count: null, villageCount: null, heldCount: null, items: [], emptyText: translate(key) };
}
