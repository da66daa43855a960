import { isDeepStrictEqual } from 'node:util';
import { toIso } from '../utils/isoTime.ts';
import { createListeners } from '../utils/listeners.ts';
import { asText, isRecord, oneOf } from '../utils/readers.ts';
import { type ActivityEntry, type ActivityInput, readActivityEntry } from './activityEntry.ts';
import { ACTIVITY_SEVERITIES, type ActivitySeverity, defaultActivitySeverity } from './activitySeverity.ts';

/** Something the bot did or saw. */
export type ActivityEvent = ActivityEntry & {
  readonly id: string;
  readonly severity: ActivitySeverity;
  /** ISO-8601 UTC, always in the same form: the order of the texts is the order in time. */
  readonly at: string;
};

/** Something the owner should know for as long as it lasts. */
export type ActivityAlert = ActivityEntry & {
  readonly key: string;
  readonly level: ActivityAlertLevel;
  /** When it last changed. */
  readonly at: string;
};

export type ActivityAlertLevel = 'warning' | 'error';

/** The latest, newest first. */
export type ActivitySnapshot = {
  readonly latestEvent: ActivityEvent | null;
  readonly events: readonly ActivityEvent[];
  readonly alerts: readonly ActivityAlert[];
  readonly journalGeneration: number;
};

/** Everything that is kept, newest first. */
export type ActivityJournal = {
  readonly events: readonly ActivityEvent[];
  /** Grows whenever stored events came in: whoever holds a copy of the journal then reads it anew. */
  readonly journalGeneration: number;
};

type ActivityChange = { type: 'event' | 'alert-set' | 'alert-cleared' | 'journal-hydrated' };

/** What the bot tells its owner. Nothing here throws: no module fails because it could not report. */
export type ActivityFeed = {
  /** Answers whether the event was well formed and is recorded. */
  recordActivity(input: ActivityInput & { severity?: ActivitySeverity | undefined }): boolean;
  /** Answers whether this changed anything. */
  setActivityAlert(key: string, input: ActivityInput & { level: ActivityAlertLevel }): boolean;
  clearActivityAlert(key: string): boolean;
  getActivitySnapshot(): ActivitySnapshot;
  getActivityJournal(): ActivityJournal;
  onActivityChange(listener: (snapshot: ActivitySnapshot, change: ActivityChange) => void): () => void;
  /** Takes in stored events, beside those held or in their place; answers whether this changed the journal. */
  hydrateActivityJournal(stored: readonly unknown[], options?: { replace?: boolean }): boolean;
};

const KEPT_EVENTS = 5_000;
const KEPT_MS = 7 * 24 * 60 * 60_000;
const SNAPSHOT_EVENTS = 50;
const ALERT_KEY = /^[\w.:|-]{1,160}$/;
const EVENT_ID = /^[a-z0-9-]{1,48}$/;

const asSeverity = oneOf(ACTIVITY_SEVERITIES);
const asAlertLevel = oneOf(['warning', 'error']);

export function createActivityFeed(now: () => number = () => Date.now()): ActivityFeed {
  const listeners = createListeners<[ActivitySnapshot, ActivityChange]>();
  /** In the order of their last change. */
  const alerts = new Map<string, ActivityAlert>();
  /** Oldest first. */
  let events: ActivityEvent[] = [];
  let recorded = 0;
  let journalGeneration = 0;
  /** Made when somebody asks, and good until the next change. */
  let snapshot: ActivitySnapshot | null = null;

  function getActivitySnapshot(): ActivitySnapshot {
    snapshot ??= {
      latestEvent: events.at(-1) ?? null,
      events: events.slice(-SNAPSHOT_EVENTS).reverse(),
      alerts: [...alerts.values()].reverse(),
      journalGeneration,
    };
    return snapshot;
  }

  function announce(type: ActivityChange['type']): true {
    snapshot = null;
    if (!listeners.isEmpty()) listeners.notify(getActivitySnapshot(), { type });
    return true;
  }

  /** Later ids of the same millisecond sort after earlier ones. */
  function nextId(atMs: number): string {
    recorded += 1;
    return `${atMs.toString(36)}-${recorded.toString(36).padStart(6, '0')}`;
  }

  function oldestKept(): string {
    return toIso(now() - KEPT_MS);
  }

  function dropOutdated(): void {
    const oldest = oldestKept();
    const inTime = events.findIndex((event) => event.at >= oldest);
    const surplus = Math.max(events.length - KEPT_EVENTS, inTime === -1 ? events.length : inTime);
    if (surplus === 0) return;
    events.splice(0, surplus);
    snapshot = null;
  }

  return {
    getActivitySnapshot,
    onActivityChange: listeners.add,

    recordActivity(input) {
      const entry = readActivityEntry(input);
      if (!entry) return false;
      const severity = asSeverity(input.severity) ?? defaultActivitySeverity(entry.module, entry.kind);
      const atMs = now();
      events.push({ id: nextId(atMs), ...entry, severity, at: toIso(atMs) });
      if (events.length > KEPT_EVENTS) events.shift();
      return announce('event');
    },

    setActivityAlert(key, input) {
      const entry = readActivityEntry(input);
      const level = asAlertLevel(input.level);
      if (!entry || !level || !ALERT_KEY.test(key)) return false;
      const held = alerts.get(key);
      const alert = { key, level, ...entry, at: toIso(now()) };
      if (held && isDeepStrictEqual(alert, { ...held, at: alert.at })) return false;
      alerts.delete(key);
      alerts.set(key, alert);
      return announce('alert-set');
    },

    clearActivityAlert: (key) => alerts.delete(key) && announce('alert-cleared'),

    getActivityJournal() {
      dropOutdated();
      return { events: events.toReversed(), journalGeneration };
    },

    hydrateActivityJournal(stored, { replace = false } = {}) {
      const oldest = oldestKept();
      const held = replace ? [] : events;
      const byId = new Map(held.map((event) => [event.id, event]));
      for (const raw of stored) {
        const event = readStoredEvent(raw);
        if (event && event.at >= oldest && !byId.has(event.id)) byId.set(event.id, event);
      }
      if (byId.size === held.length && held.length === events.length) return false;
      events = [...byId.values()].sort(byTime);
      dropOutdated();
      journalGeneration += 1;
      return announce('journal-hydrated');
    },
  };
}

/** The one feed of this process. */
export const activityFeed = createActivityFeed();

export const { recordActivity, setActivityAlert, clearActivityAlert } = activityFeed;

function readStoredEvent(raw: unknown): ActivityEvent | null {
  const entry = readActivityEntry(raw);
  if (!entry || !isRecord(raw)) return null;
  const id = asText(raw.id);
  const at = asText(raw.at);
  if (id === null || !EVENT_ID.test(id) || at === null || !isIsoTime(at)) return null;
  return { id, ...entry, severity: asSeverity(raw.severity) ?? defaultActivitySeverity(entry.module, entry.kind), at };
}

function isIsoTime(text: string): boolean {
  const time = Date.parse(text);
  return Number.isFinite(time) && toIso(time) === text;
}

function byTime(a: ActivityEvent, b: ActivityEvent): number {
  if (a.at !== b.at) return a.at < b.at ? -1 : 1;
  return a.id < b.id ? -1 : 1;
}
