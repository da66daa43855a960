import { priorityRank } from './tasks.ts';

/** Puts a newcomer into a line that is served from the front: by priority, among equals by arrival. */
export function joinPriorityLine<T extends { priority: string }>(line: T[], newcomer: T): void {
  const rank = priorityRank(newcomer.priority);
  const behind = line.findIndex(({ priority }) => priorityRank(priority) > rank);
  line.splice(behind === -1 ? line.length : behind, 0, newcomer);
}
