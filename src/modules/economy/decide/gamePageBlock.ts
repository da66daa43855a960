import { isRecord } from '../../../utils/readers.ts';
import type { BotBuildTask } from '../tasks/botBuildTask.ts';

/** An obstacle that only the building's own page showed, and that no read of the village sees. */
export type GamePageBlock = { readonly code: string; readonly source: typeof GAME_PAGE_BLOCK_SOURCE };

/** The `source` in the details of a reason that comes from the executor's refusal to press. */
export const GAME_PAGE_BLOCK_SOURCE = 'exact-executor';

export const EARLIER_TASK_ON_SLOT_HELD_REASON_CODE = 'earlier-task-on-slot-held';
export const LATER_TASK_ON_SLOT_HELD_REASON_CODE = 'later-task-on-slot-held';

const GAME_PAGE_WAITING_CODES = [
  'construction-option-prerequisites-pending',
  'market-delivery-in-transit',
  'resource-insufficient',
];
const SLOT_HELD_CODES = [EARLIER_TASK_ON_SLOT_HELD_REASON_CODE, LATER_TASK_ON_SLOT_HELD_REASON_CODE];

export function readGamePageBlock({ lifecycle: { status, reason } }: BotBuildTask): GamePageBlock | null {
  if (!isRecord(reason?.details)) return null;
  const { code, details } = reason;
  const source = GAME_PAGE_BLOCK_SOURCE;
  const isStuck =
    status === 'blocked' || status === 'failed' || (status === 'waiting' && GAME_PAGE_WAITING_CODES.includes(code));
  if (isStuck && details.source === source) return { code, source };

  // A task that goes on to wait for a held slot carries its block along.
  const carried = SLOT_HELD_CODES.includes(code) ? details.gamePageBlock : null;
  return isRecord(carried) && carried.source === source ? { code: String(carried.code), source } : null;
}

export function isBlockedOnGamePage(task: BotBuildTask): boolean {
  return readGamePageBlock(task) !== null;
}
