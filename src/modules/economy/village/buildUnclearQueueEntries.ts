import { BUILD_ACTION_TYPE, resolveResourceGroupBuildingKeys } from '../../../game/catalog/buildAction.ts';
import { isRecord } from '../../../utils/readers.ts';
import type { ReconciledBuildState, UnclearQueueEntry } from './reconciledBuildState.ts';

/** What a piece of work touches; `buildingKeys` only for a resource group of several types. */
export type QueueScope = {
  buildingKey: string | null;
  buildingKeys?: readonly string[];
  slotIds: readonly number[];
};

export type UnclearQueueScope = { complete: boolean; villageWide: boolean; entries: UnclearQueueEntry[] };

export type UnclearQueueConcern = { blocking: boolean; villageWide: boolean; entries: UnclearQueueEntry[] };

export type UnclearQueueEntrySummary = Pick<
  UnclearQueueEntry,
  'queueEntryId' | 'buildingName' | 'targetLevel' | 'slotId' | 'reason'
>;

type StateRead = Pick<ReconciledBuildState, 'complete' | 'warnings' | 'slots' | 'unclearQueueEntries'>;

export const UNCLEAR_QUEUE_ENTRY_REASON_CODE = 'direct-request-unclear-queue-entry';

/** Entries of a known building that fit no slot, or several: they can only concern work on that building or its slots. */
const TYPE_SCOPED_REASONS: readonly string[] = ['build-queue-entry-unmatched', 'build-queue-entry-ambiguous'];
const CONSTRUCTION_LEVEL = 1;

/** How far the unclear entries of a read reach: confined to their buildings, or the whole village. */
export function resolveUnclearQueueScopeOfState(state: StateRead | null | undefined): UnclearQueueScope {
  if (state?.complete === true) return { complete: true, villageWide: false, entries: [] };
  const entries = [...(state?.unclearQueueEntries ?? [])];
  const confined =
    entries.length > 0 &&
    entries.every(({ reason, buildingKey }) => TYPE_SCOPED_REASONS.includes(reason) && buildingKey) &&
    (state?.warnings ?? []).every((warning) => TYPE_SCOPED_REASONS.includes(warning));
  return { complete: false, villageWide: !confined, entries };
}

/** The unclear entries that could concern any of the scopes; a scope of null is work that nobody can place. */
export function findUnclearQueueEntriesConcerningScopes(
  state: StateRead | null | undefined,
  scopes: readonly (QueueScope | null)[],
): UnclearQueueConcern {
  const { complete, villageWide, entries } = resolveUnclearQueueScopeOfState(state);
  if (complete || !state) return { blocking: !complete, villageWide: !complete, entries };
  if (villageWide || scopes.includes(null)) return { blocking: true, villageWide: true, entries };
  const concerning = entries.filter((entry) => scopes.some((scope) => scope && concernsScope(entry, scope, state)));
  return { blocking: concerning.length > 0, villageWide: false, entries: concerning };
}

/** The same for one build action, with its slot settled or not. */
export function findUnclearQueueEntriesBlockingAction(
  state: StateRead | null | undefined,
  action: unknown,
): UnclearQueueConcern {
  return findUnclearQueueEntriesConcerningScopes(state, [scopeOfAction(action)]);
}

/** The same for one planned press. */
export function findUnclearQueueEntriesBlockingAttempt(
  state: StateRead | null | undefined,
  nextAttempt: unknown,
): UnclearQueueConcern {
  return findUnclearQueueEntriesConcerningScopes(state, [scopeOfSlotWork(nextAttempt)]);
}

/** The read as if its confined unclear entries did not exist; null when they could be anywhere. */
export function toReconciledStateExcludingUnclearQueue<T extends StateRead>(state: T | null | undefined): T | null {
  if (!state || state.complete) return state ?? null;
  return resolveUnclearQueueScopeOfState(state).villageWide ? null : { ...state, complete: true };
}

/** The form in which unclear entries leave the build rules: refusals, results, the control page. */
export function summarizeUnclearQueueEntries(entries: readonly UnclearQueueEntry[]): UnclearQueueEntrySummary[] {
  return entries.map(({ queueEntryId, buildingName, targetLevel, slotId, reason }) => ({
    queueEntryId,
    buildingName,
    targetLevel,
    slotId,
    reason,
  }));
}

export function describeUnclearQueueEntriesOfState(state: StateRead | null | undefined): UnclearQueueEntrySummary[] {
  return summarizeUnclearQueueEntries(resolveUnclearQueueScopeOfState(state).entries);
}

/** One text for a log line, such as 812:Main_Building:L5:build-queue-entry-unmatched. */
export function formatUnclearQueueEntries(entries: readonly UnclearQueueEntrySummary[]): string | null {
  if (entries.length === 0) return null;
  return entries
    .map((entry) =>
      [
        logValue(entry.queueEntryId),
        logValue(entry.buildingName),
        `L${logValue(entry.targetLevel)}`,
        logValue(entry.reason),
      ].join(':'),
    )
    .join(',');
}

function scopeOfAction(action: unknown): QueueScope | null {
  if (!isRecord(action)) return null;
  if (action.type !== BUILD_ACTION_TYPE.UPGRADE_RESOURCE_GROUP_TO_LEVEL) return scopeOfSlotWork(action);
  const buildingKeys = resolveResourceGroupBuildingKeys(action.group);
  if (!buildingKeys) return null;
  const slotIds = Array.isArray(action.affectedSlotIds) ? action.affectedSlotIds.filter(Number.isInteger) : [];
  const [buildingKey = null, ...others] = buildingKeys;
  return others.length === 0 ? { buildingKey, slotIds } : { buildingKey: null, buildingKeys, slotIds };
}

function scopeOfSlotWork(work: unknown): QueueScope | null {
  if (!isRecord(work)) return null;
  const { buildingKey, slotId } = work;
  if (typeof buildingKey !== 'string' || buildingKey === '' || !Number.isInteger(slotId)) return null;
  return { buildingKey, slotIds: [Number(slotId)] };
}

function concernsScope(entry: UnclearQueueEntry, scope: QueueScope, state: StateRead): boolean {
  if (!entry.buildingKey || entry.buildingKey === scope.buildingKey) return true;
  if (scope.buildingKeys?.includes(entry.buildingKey)) return true;
  if (entry.slotId !== null && scope.slotIds.includes(entry.slotId)) return true;
  return mayBeConstruction(entry, state) && scope.slotIds.some((slotId) => mayBeEmpty(slotId, state));
}

/** A construction still waiting in the queue can show its slot empty, its later levels queued behind it too. */
function mayBeConstruction({ buildingKey, targetLevel }: UnclearQueueEntry, state: StateRead): boolean {
  if (targetLevel === null || targetLevel === CONSTRUCTION_LEVEL) return true;
  return !state.slots.some(
    (slot) =>
      !slot.empty &&
      slot.buildingKey === buildingKey &&
      slot.observedLevel !== null &&
      slot.observedLevel < targetLevel,
  );
}

function mayBeEmpty(slotId: number, state: StateRead): boolean {
  return state.slots.find((slot) => slot.slotId === slotId)?.empty ?? true;
}

function logValue(value: string | number | null): string {
  if (value === null || value === '') return 'N.A.';
  return String(value).replace(/[\s,;|]+/g, '_');
}
