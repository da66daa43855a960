import type { GameBuildQueueEntry } from './gameBuildQueue.ts';
import type {
  MarkerSetBinding,
  MatchedQueueEntry,
  UnclearQueueEntry,
  UnclearQueueReason,
  UnmatchedQueueEntry,
} from './reconciledBuildState.ts';
import {
  accepts,
  type BoundEntry,
  bindToChain,
  type CanonicalSlot,
  MARKER_SET_MATCHED_BY,
  type SlotChain,
} from './slotChain.ts';

/** What one of the bot's presses proved of an entry of the game's queue. */
export type ProvenQueueEntry = {
  readonly queueEntryId: string | null;
  readonly slotId: number;
  readonly buildingKey: string;
  readonly attemptedTargetLevel: number;
};

export type QueueBinding = {
  chains: SlotChain[];
  unmatchedQueueEntries: UnmatchedQueueEntry[];
  unclearQueueEntries: UnclearQueueEntry[];
  markerSetBindings: MarkerSetBinding[];
};

/** An entry whose building and level are known. `kind` is shared by entries that look the same. */
type Order = BoundEntry & { kind: string; correlation: ProvenQueueEntry | undefined };

/** Gives each entry of the game's queue, which names no slot, the one slot it must be for, or lists it as unclear. */
export function bindQueueToSlots({
  slots,
  entries,
  correlations,
  findBuildingKey,
}: {
  /** Ascending. */
  slots: readonly CanonicalSlot[];
  entries: readonly GameBuildQueueEntry[];
  correlations: readonly ProvenQueueEntry[];
  findBuildingKey: (buildingName: string) => string | null;
}): QueueBinding {
  const chains = slots.map((slot): SlotChain => ({ slot, bound: [], isVoided: false }));
  const correlationById = new Map(correlations.map((correlation) => [correlation.queueEntryId, correlation]));
  const unmatchedQueueEntries: UnmatchedQueueEntry[] = [];
  const unclearQueueEntries: UnclearQueueEntry[] = [];
  const setMembers: { chain: SlotChain; order: Order }[] = [];
  const markerSetKinds = new Set<string>();

  // Proven entries first, so that an earlier one of the same looks never takes their slot.
  const open: { entry: GameBuildQueueEntry; order: Order | UnclearQueueReason }[] = [];
  for (const entry of entries) {
    const order = readOrder(entry);
    if (typeof order === 'string' || !bindIfProven(order)) open.push({ entry, order });
  }
  const unproven = new Set(open.flatMap(({ order }) => (typeof order === 'string' || order.correlation ? [] : order)));
  for (const { entry, order } of open) {
    if (typeof order === 'string') leaveUnmatched(entry, order, null);
    // A proof may fit only now, on top of an entry that has just been bound.
    else if (!bindIfProven(order)) bindByObservation(order);
  }
  return { chains, unmatchedQueueEntries, unclearQueueEntries, markerSetBindings: groupMarkerSets(setMembers) };

  function readOrder(entry: GameBuildQueueEntry): Order | UnclearQueueReason {
    const { buildingName, targetLevel } = entry;
    if (buildingName === null || targetLevel === null) return 'build-queue-entry-incomplete';
    const buildingKey = findBuildingKey(buildingName);
    if (!buildingKey) return 'build-queue-name-not-in-catalog';
    const identity = identityOf(entry);
    const correlation = identity === null ? undefined : correlationById.get(identity);
    return { entry, buildingKey, targetLevel, kind: `${buildingKey}:${targetLevel}`, correlation };
  }

  /** A stored proof is checked against the fresh slot; a stale one is dropped, never trusted. */
  function bindIfProven(order: Order): boolean {
    const { correlation, buildingKey, targetLevel } = order;
    const chain = chains.find(({ slot }) => slot.slotId === correlation?.slotId);
    if (!chain || correlation?.attemptedTargetLevel !== targetLevel) return false;
    const standing = chain.slot.empty ? correlation.buildingKey : chain.slot.buildingKey;
    return (
      standing === buildingKey &&
      accepts(chain, targetLevel, { chaining: true }) &&
      bind(chain, order, 'proven-correlation')
    );
  }

  /** An entry whose proof failed gets only the plain match of the next level: no chain, no marker. */
  function bindByObservation(order: Order): void {
    const isTrusted = order.correlation === undefined;
    const candidates = findCandidates(order, isTrusted);
    const marked = isTrusted && candidates.length > 1 ? breakTieByMarkers(order, candidates) : undefined;
    const chain = candidates.length === 1 ? candidates[0] : marked;
    if (!chain) {
      const reason = candidates.length === 0 ? 'build-queue-entry-unmatched' : 'build-queue-entry-ambiguous';
      leaveUnmatched(order.entry, reason, order.buildingKey);
      return;
    }
    const isSetMember = isTrusted && markerSetKinds.has(order.kind);
    const alone = marked ? 'under-construction-marker' : 'reconciled-observation';
    if (!bind(chain, order, isSetMember ? MARKER_SET_MATCHED_BY : alone)) return;
    if (isSetMember) setMembers.push({ chain, order });
    unproven.delete(order);
  }

  function findCandidates({ buildingKey, targetLevel }: Order, chaining: boolean): SlotChain[] {
    const ofBuilding = chains.filter(({ slot }) => slot.buildingKey === buildingKey);
    const free = ofBuilding.filter((chain) => accepts(chain, targetLevel, { chaining }));
    return free.length > 0
      ? free
      : ofBuilding.filter((chain) => accepts(chain, targetLevel, { chaining, repeat: true }));
  }

  /** The page's markers decide only where there are exactly as many of them as entries that look the same. */
  function breakTieByMarkers({ kind }: Order, candidates: readonly SlotChain[]): SlotChain | undefined {
    if (candidates.some(({ slot }) => slot.underConstruction === null)) return undefined;
    const marked = candidates.filter(({ slot }) => slot.underConstruction);
    if (marked.length !== [...unproven].filter((order) => order.kind === kind).length) return undefined;
    if (marked.length > 1) markerSetKinds.add(kind);
    return marked[0];
  }

  function bind(chain: SlotChain, order: Order, matchedBy: MatchedQueueEntry['matchedBy']): boolean {
    if (bindToChain(chain, order, matchedBy)) return true;
    noteUnclear(order.entry, 'build-queue-entry-ambiguous', order.buildingKey, chain.slot.slotId);
    return false;
  }

  function leaveUnmatched(entry: GameBuildQueueEntry, reason: UnclearQueueReason, buildingKey: string | null): void {
    unmatchedQueueEntries.push({ entry, reason });
    noteUnclear(entry, reason, buildingKey, null);
  }

  function noteUnclear(
    entry: GameBuildQueueEntry,
    reason: UnclearQueueReason,
    buildingKey: string | null,
    slotId: number | null,
  ): void {
    const { buildingName, targetLevel, remainingSeconds } = entry;
    const queueEntryId = identityOf(entry);
    unclearQueueEntries.push({
      queueEntryId,
      buildingName,
      buildingKey,
      targetLevel,
      remainingSeconds,
      slotId,
      reason,
    });
  }
}

function groupMarkerSets(members: readonly { chain: SlotChain; order: Order }[]): MarkerSetBinding[] {
  const sets = new Map<string, MarkerSetBinding>();
  for (const { chain, order } of members.filter((member) => !member.chain.isVoided)) {
    const { kind, buildingKey, targetLevel, entry } = order;
    const { slotIds = [], eventIds = [], queueEntryIds = [] } = sets.get(kind) ?? {};
    sets.set(kind, {
      buildingKey,
      targetLevel,
      slotIds: [...slotIds, chain.slot.slotId],
      eventIds: [...eventIds, entry.eventId],
      queueEntryIds: [...queueEntryIds, identityOf(entry)],
    });
  }
  return [...sets.values()];
}

function identityOf({ eventId, queueEntryId }: GameBuildQueueEntry): string | null {
  return eventId === null ? queueEntryId || null : String(eventId);
}
