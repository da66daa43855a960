/** What the bot does on the game page, one type a kind of work. */
export const TASK_TYPES = {
  FARM: 'FARM',
  BUILD: 'BUILD',
  MILITARY: 'MILITARY',
  ATTACK_DETECTION: 'ATTACK_DETECTION',
  AUTO_DODGE: 'AUTO_DODGE',
  NPC_EXCHANGE: 'NPC_EXCHANGE',
  VILLAGE_STATISTICS: 'VILLAGE_STATISTICS',
  VILLAGE_CAPITAL: 'VILLAGE_CAPITAL',
  LIVE_STATUS: 'LIVE_STATUS',
  HERO: 'HERO',
  FARM_SCOUT: 'FARM_SCOUT',
  MARKET: 'MARKET',
  PAGE_COVER_PROBE: 'PAGE_COVER_PROBE',
} as const;

/** Holds of the game page that a task's type does not name well enough. */
export const BUILD_SNAPSHOT_REFRESH_LABEL = 'BUILD snapshot-refresh';
export const NPC_RUN_NOW_LABEL = 'NPC run-now';

/** Highest first. */
export const TASK_PRIORITIES = {
  CRITICAL: 'CRITICAL',
  HIGH: 'HIGH',
  NORMAL: 'NORMAL',
  BACKGROUND: 'BACKGROUND',
} as const;

export type TaskType = keyof typeof TASK_TYPES;
export type TaskPriority = keyof typeof TASK_PRIORITIES;

export type Task = {
  type: TaskType;
  priority: TaskPriority;
  payload: { villageId?: string; [name: string]: unknown };
  /** `lockLabel` names the hold of the page where the type does not say enough. */
  metadata: { lockLabel?: string; [name: string]: unknown };
};

const RANKS: Record<TaskPriority, number> = { CRITICAL: 0, HIGH: 1, NORMAL: 2, BACKGROUND: 3 };

export function createTask(task: Pick<Task, 'type'> & Partial<Task>): Task {
  if (!Object.hasOwn(TASK_TYPES, task.type)) throw new Error(`createTask: unknown task type "${task.type}"`);
  const priority = task.priority ?? TASK_PRIORITIES.NORMAL;
  if (!Object.hasOwn(TASK_PRIORITIES, priority)) throw new Error(`createTask: unknown task priority "${priority}"`);
  return { type: task.type, priority, payload: task.payload ?? {}, metadata: task.metadata ?? {} };
}

/** 0 is served first; a priority nobody knows counts as normal. */
export function priorityRank(priority: string): number {
  return RANKS[priority as TaskPriority] ?? RANKS.NORMAL;
}
