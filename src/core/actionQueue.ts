import { isRecord } from '../utils/readers.ts';
import { joinPriorityLine } from './priorityLine.ts';
import { TASK_PRIORITIES, TASK_TYPES, type Task } from './tasks.ts';

/** The tasks a module still has to do on the game page: by priority, among equals the oldest first. */
export class ActionQueue {
  readonly #tasks: Task[] = [];

  enqueue(task: Task): void {
    if (!isTask(task)) {
      throw new Error('ActionQueue.enqueue: invalid task (expects a createTask() shape with a known type/priority)');
    }
    joinPriorityLine(this.#tasks, task);
  }

  dequeue(): Task | null {
    return this.#tasks.shift() ?? null;
  }

  peek(): Task | null {
    return this.#tasks[0] ?? null;
  }

  size(): number {
    return this.#tasks.length;
  }

  isEmpty(): boolean {
    return this.#tasks.length === 0;
  }

  clear(): void {
    this.#tasks.length = 0;
  }
}

function isTask(raw: unknown): boolean {
  return (
    isRecord(raw) && Object.hasOwn(TASK_TYPES, String(raw.type)) && Object.hasOwn(TASK_PRIORITIES, String(raw.priority))
  );
}
