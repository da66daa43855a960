/*
 * Holds the scout sends and moves each through its states: queued, then sending, then sent or
 * failed, with a way back to queued and a way from queued to cancelled. Queued and sending items
 * are active and count against the limit, while ended ones stay on as history. The list keeps the
 * order of arrival, and the first queued item is the next one out. Whoever takes an item must
 * later finish it or put it back, or it stays active.
 */
import { SCOUT_QUEUE_CODE as CODE, type ScoutCode } from './scoutCodes.ts';

export type ScoutMission = (typeof SCOUT_MISSIONS)[number];

/** One send: so many scouts, on one mission. */
export type ScoutOrder = {
  targetVid: number;
  targetX: number;
  targetY: number;
  targetName: string;
  playerName: string;
  mission: ScoutMission;
  count: number;
  sourceVillageId: string;
  sourceVillageName: string;
};

export type ScoutItem = ScoutOrder & {
  id: string;
  status: 'queued' | 'sending' | 'sent' | 'failed' | 'cancelled';
  /** Of a failed or cancelled item. */
  reason: ScoutCode | null;
  enqueuedAt: number;
  /**
   * Null until the item is taken, and again once it is put back.
   */
  startedAt: number | null;
  /**
   * Set however the item ends, so one cancelled while waiting has this but no startedAt.
   */
  finishedAt: number | null;
};

export type ScoutQueueSnapshot = { maxQueued: number; activeCount: number; sending: boolean; items: ScoutItem[] };

export type ScoutOutcome = { ok: true; code: null } | { ok: false; code: ScoutCode };

/** Lives in memory only, with the last results as its history; it hands out copies. */
export type ScoutQueue = {
  /** All of them, or none. */
  enqueueAll(orders: readonly ScoutOrder[]): ScoutOutcome;
  cancel(id: string): ScoutOutcome;
  takeNext(): ScoutItem | null;
  finish(id: string, outcome: ScoutOutcome): void;
  /** It keeps its place, and so is taken next. */
  putBack(id: string): void;
  /** Answers how many were waiting; the one being sent goes on. */
  dropQueued(reason: ScoutCode): number;
  hasQueued(): boolean;
  snapshot(): ScoutQueueSnapshot;
};

export const SCOUT_MISSIONS = ['resources', 'defense'] as const;
export const ACCEPTED: ScoutOutcome = { ok: true, code: null };

const HISTORY_LIMIT = 30;

export const refused = (code: ScoutCode): ScoutOutcome => ({ ok: false, code });

const isQueued = ({ status }: ScoutItem) => status === 'queued';
const isSending = ({ status }: ScoutItem) => status === 'sending';
const isActive = (item: ScoutItem) => isQueued(item) || isSending(item);

export function createScoutQueue({ getMaxQueued }: { getMaxQueued: () => number }): ScoutQueue {
  let items: ScoutItem[] = [];
  let lastNumber = 0;
  // Matches an item only while it is being sent, so finish and putBack do nothing for an id that
  // has already ended or is still waiting.
  const sendingOf = (id: string) => items.find((item) => item.id === id && isSending(item));

  return {
    enqueueAll(orders) {
      // The whole batch is judged before anything is added. With a limit of 3 and two active
      // items, a batch of two makes 4 and is refused whole.
      const wanted = [...items.filter(isActive), ...orders];
      if (wanted.length > getMaxQueued()) return refused(CODE.QUEUE_FULL);
      // The same target and mission may be active once, counting repeats within the batch too.
      // Ended items are left out, so a target can be scouted again later.
      const keys = new Set(wanted.map(({ targetVid, mission }) => `${targetVid} ${mission}`));
      if (keys.size < wanted.length) return refused(CODE.DUPLICATE);
      for (const order of orders) {
        lastNumber += 1;
        const times = { enqueuedAt: Date.now(), startedAt: null, finishedAt: null };
        items.push({ ...order, id: `scout-${lastNumber}`, status: 'queued', reason: null, ...times });
      }
      return ACCEPTED;
    },
    cancel(id) {
      const item = items.find((kept) => kept.id === id);
      // An item already being sent cannot be called back here, and neither can one that has ended.
      if (!item || !isQueued(item)) return refused(item ? CODE.NOT_CANCELLABLE : CODE.NOT_FOUND);
      end(item, 'cancelled', CODE.CANCELLED);
      return ACCEPTED;
    },
    takeNext() {
      const item = items.find(isQueued);
      if (!item) return null;
      item.status = 'sending';
      item.startedAt = Date.now();
      return { ...item };
    },
    finish(id, { ok, code }) {
      const item = sendingOf(id);
      if (item) end(item, ok ? 'sent' : 'failed', code);
    },
    putBack(id) {
      const item = sendingOf(id);
      if (!item) return;
      item.status = 'queued';
      item.startedAt = null;
    },
    dropQueued(reason) {
      // This is a list of its own, because end replaces `items` on each round of the loop.
      const queued = items.filter(isQueued);
      for (const item of queued) end(item, 'cancelled', reason);
      return queued.length;
    },
    hasQueued: () => items.some(isQueued),
    snapshot: () => ({
      maxQueued: getMaxQueued(),
      activeCount: items.filter(isActive).length,
      sending: items.some(isSending),
      items: items.map((item) => ({ ...item })),
    }),
  };

  function end(item: ScoutItem, status: ScoutItem['status'], reason: ScoutCode | null): void {
    Object.assign(item, { status, reason, finishedAt: Date.now() });
    // Everything but the last 30 ended items, by place in the list: 31 ended give one to remove,
    // 30 or fewer give none. Active items are never removed.
    const surplus = items.filter((kept) => !isActive(kept)).slice(0, -HISTORY_LIMIT);
    items = items.filter((kept) => !surplus.includes(kept));
  }
}
