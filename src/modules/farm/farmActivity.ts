/*
 * Turns farm events into entries of the activity feed. Sent rounds and scouts are recorded on each
 * call, while a list that cannot start is held back by a change key until the reason is news
 * again. For that, a started list must clear the same key under which its skip was noted.
 */
import { clearActivityChange, isActivityChange } from '../../core/activityChange.ts';
import { recordActivity } from '../../core/activityFeed.ts';
import { asFilledText } from '../../utils/readers.ts';
import type { FarmCycleResult } from './farmCycleResult.ts';
import type { ScoutOrder } from './scout/scoutQueue.ts';

type NamedFarmList = { listId?: string | null; name?: string | null };

/** The reasons that the owner hears of, as the journal names them. */
const FARM_LIST_SKIP_REASON: Readonly<Record<string, string>> = { 'start-button-disabled': 'noTroops' };

export function publishFarmCycleSent({ count, mode, sentLists }: FarmCycleResult): void {
  recordActivity({
    module: 'farm',
    kind: 'listsSent',
    params: { count, mode },
    details: sentLists?.map(({ name, targets }) => ({ list: name, targets })),
  });
}

export function publishScoutsSent({ sourceVillageId, sourceVillageName, targetX, targetY, count }: ScoutOrder): void {
  recordActivity({
    module: 'farm',
    kind: 'scoutsSent',
    severity: 'success',
    villageId: sourceVillageId,
    villageName: sourceVillageName,
    params: { count, x: targetX, y: targetY },
  });
}

/** The list's next skip is news again. */
export function noteFarmListStarted(list: NamedFarmList): void {
  const key = changeKeyOf(list);
  if (key) clearActivityChange(key);
}

/** Told once until the list has started again. */
export function noteFarmListNotStartable({ reason, ...list }: NamedFarmList & { reason: string | null }): void {
  // A null reason is looked up as '' and finds no entry, so it ends silently like any reason
  // absent from the table.
  const shown = FARM_LIST_SKIP_REASON[reason ?? ''];
  const key = changeKeyOf(list);
  // isActivityChange comes last on purpose: a reason that is not shown, or a list without a key,
  // never reaches the change memory.
  if (!shown || !key || !isActivityChange(key, shown)) return;
  const name = asFilledText(list.name);
  recordActivity({
    module: 'farm',
    kind: name ? 'listSkipped' : 'listSkippedUnnamed',
    params: { reason: shown, list: name },
  });
}

/**
 * The id wins over the name, so renaming a list keeps its key: id '12' gives 'farm:list:12'.
 * Without an id, the name '12' gives 'farm:list-name:12', and the differing prefixes keep the two
 * apart.
 */
function changeKeyOf({ listId, name }: NamedFarmList): string | null {
  if (listId) return `farm:list:${listId}`;
  const filled = asFilledText(name);
  return filled && `farm:list-name:${filled}`;
}
