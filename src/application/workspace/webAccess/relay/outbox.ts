/*
 * Holds results and events until a delivery takes them, within limits of number and bytes. Entries
 * are measured once, when added, and takeBatch cuts from the front of both queues against one
 * shared byte budget. A result is never dropped, though one too large is replaced by a failure,
 * while events may be merged, dropped or refused.
 */
import { isRecord } from '../../../../utils/readers.ts';
import {
  RELAY_EVENT_KIND as KIND,
  WEB_RELAY_CLIENT_LIMITS as LIMITS,
  type RelayAnswer,
  type RelayEvent,
  type RelayResult,
} from './terms.ts';

export type RelayBatch = { results: RelayResult[]; events: RelayEvent[] };

type Measured<Entry> = { entry: Entry; bytes: number };

const DELIVER_ENVELOPE_BYTES = 64;
const BUDGET_BYTES = LIMITS.maxDeliverBodyBytes - DELIVER_ENVELOPE_BYTES;
/**
 * For the comma between JSON entries. It is charged to the last entry too, so the sum errs on the
 * high side.
 */
const SEPARATOR_BYTES = 1;

/** Each of these tells the whole state, so only the newest matters. */
const COALESCED_EVENT_KINDS: readonly string[] = [KIND.ACTIVITY, KIND.WORKSPACE];

/** What waits to go to the browsers: every result, and as many events as fit. */
export function createOutbox() {
  let results: Measured<RelayResult>[] = [];
  let events: Measured<RelayEvent>[] = [];
  let droppedEvents = 0;

  return {
    count: () => ({ pendingResults: results.length, pendingEvents: events.length, droppedEvents }),
    isEmpty: () => results.length + events.length === 0,
    isUrgent: () => results.length > 0 || events.length >= LIMITS.eventBatchEntries,

    addResult(result: RelayResult): void {
      const whole = measure(result);
      const fits = whole.bytes + SEPARATOR_BYTES <= BUDGET_BYTES;
      // Keeps the id, so whoever asked still gets an answer. An entry above the whole budget would
      // also block the queue for good, since take stops at the first that does not fit.
      results.push(fits ? whole : measure({ id: result.id, ok: false, code: 'web-relay-response-too-large' }));
    },
    addEvent(kind: string, converted: RelayAnswer): void {
      const project = kind === KIND.WORKSPACE ? projectWorkspaceStateEvent : (payload: unknown) => payload;
      const event = converted.ok ? measure({ kind, payload: project(converted.value) }) : null;
      // The measure covers the kind and the JSON around the payload. Leaving here, before the
      // merge below, keeps the older state event in place.
      if (!event || event.bytes > LIMITS.maxEventPayloadBytes) {
        droppedEvents += 1;
        return;
      }
      // Done before the capacity check, so replacing a state event in a full outbox costs no other
      // event.
      if (COALESCED_EVENT_KINDS.includes(kind)) events = events.filter(({ entry }) => entry.kind !== kind);
      if (events.length >= LIMITS.maxOutboxEvents) dropOneEvent();
      events.push(event);
    },
    takeBatch(): RelayBatch {
      // An object, because both calls to take draw it down. Results go first, and events get what
      // is left.
      const budget = { bytes: BUDGET_BYTES };
      return {
        results: take(results, LIMITS.maxResultsPerDeliver, budget),
        events: take(events, LIMITS.maxEventsPerDeliver, budget),
      };
    },
    clear(): void {
      results = [];
      events = [];
    },
  };

  function dropOneEvent(): void {
    const oldestLogLine = events.findIndex(({ entry }) => entry.kind === KIND.LOG);
    // Without a log line findIndex gives -1, which becomes 0, so the oldest event goes instead.
    events.splice(Math.max(0, oldestLogLine), 1);
    droppedEvents += 1;
  }
}

function measure<const Entry>(entry: Entry): Measured<Entry> {
  return { entry, bytes: Buffer.byteLength(JSON.stringify(entry)) };
}

function take<Entry>(queue: Measured<Entry>[], most: number, budget: { bytes: number }): Entry[] {
  const taken: Entry[] = [];
  for (const { entry, bytes } of queue.slice(0, most)) {
    // Stops rather than skips, so a smaller entry never overtakes a larger one ahead of it.
    if (bytes + SEPARATOR_BYTES > budget.bytes) break;
    budget.bytes -= bytes + SEPARATOR_BYTES;
    taken.push(entry);
  }
  // Removes exactly what was taken from the live array; the rest stays for the next batch.
  queue.splice(0, taken.length);
  return taken;
}

/** `mayEdit` is this device's own right, while one event goes to every viewer. */
function projectWorkspaceStateEvent(change: unknown): unknown {
  if (!isRecord(change)) return change;
  // The rest pattern makes a copy, so the caller's object keeps its own field.
  const { mayEdit: _, ...projected } = change;
  for (const part of ['operational', 'settings']) {
    // The nested parts are treated alike: settings with mayEdit true and revision 3 go out with
    // revision 3 alone.
    if (part in projected) projected[part] = projectWorkspaceStateEvent(projected[part]);
  }
  return projected;
}
