/*
 * Turns values of unknown shape into journal events and merges them into a list that is newest
 * first, bounded in length and free of repeated ids. Each incoming value is normalized on its own:
 * one without a usable id, kind, module or time is dropped, while weaker flaws are mended with
 * defaults. The merge leaves the arrays it is given unchanged and reports which events were really
 * taken in.
 */
import type { ActivityFields, ActivityModule, ActivityValue } from '../../../../src/core/activityEntry.ts';
import type { ActivityEvent } from '../../../../src/core/activityFeed.ts';
import type { ActivitySeverity } from '../../../../src/core/activitySeverity.ts';
import { fieldsOf } from '../../../parts/fields.ts';

/** Something that the bot did or saw, checked and with its details as a list. */
export type JournalEvent = Required<ActivityEvent>;

const MAX_EVENTS = 5000;

/** In the order of the module filter. */
export const MODULES = [
  'farm',
  'military',
  'build',
  'npc',
  'market',
  'hero',
  'attackDetection',
  'autoDodge',
  'session',
  'system',
] as const satisfies readonly ActivityModule[];

const SEVERITIES = ['info', 'success', 'warning', 'error'] as const satisfies readonly ActivitySeverity[];
const MAX_DETAILS = 30;

/** Null for what is no event that the journal could show. */
export function normalizeJournalEvent(raw: unknown): JournalEvent | null {
  const fields = fieldsOf(raw);
  const id = textOf(fields.id);
  const kind = textOf(fields.kind);
  const at = textOf(fields.at);
  const module = MODULES.find((known) => known === fields.module);
  // Date.parse only tests the time here; the text itself is kept, since sorting compares texts.
  if (id === null || kind === null || !module || at === null || Number.isNaN(Date.parse(at))) return null;
  return {
    id,
    module,
    kind,
    severity: SEVERITIES.find((known) => known === fields.severity) ?? 'info',
    villageId: textOf(fields.villageId),
    villageName: textOf(fields.villageName),
    params: valuesOf(fields.params),
    details: detailsOf(fields.details),
    at,
  };
}

/** Newest first. An event that is held already is never replaced. */
export function mergeJournalEvents(
  existing: readonly JournalEvent[],
  incoming: readonly unknown[],
  max: number = MAX_EVENTS,
): { events: readonly JournalEvent[]; added: JournalEvent[] } {
  const known = new Set(existing.map(({ id }) => id));
  const fresh: JournalEvent[] = [];
  for (const raw of incoming) {
    const event = normalizeJournalEvent(raw);
    if (!event || known.has(event.id)) continue;
    // Adding the id at once also catches repeats inside one batch, where the first wins.
    known.add(event.id);
    fresh.push(event);
  }
  // With nothing new, the caller gets the very same array back, neither sorted nor cut.
  if (fresh.length === 0) return { events: existing, added: fresh };
  const events = [...existing, ...fresh].sort(newestFirst).slice(0, max);
  const kept = new Set(events);
  // The cut may drop an event that was new. With max 2, held times 5 and 4 and an incoming 3, the
  // 3 falls off and added is empty.
  return { events, added: fresh.filter((event) => kept.has(event)) };
}

/** All times are written alike, so their texts sort as they do. */
function newestFirst(one: JournalEvent, other: JournalEvent): number {
  if (one.at !== other.at) return one.at < other.at ? 1 : -1;
  // Equal times fall back to the id, so the order doesn't depend on which event arrived first.
  return one.id < other.id ? 1 : -1;
}

function detailsOf(raw: unknown): ActivityFields[] {
  if (!Array.isArray(raw)) return [];
  // The cut comes before the empty details are removed, so those count towards the limit too.
  return raw
    .slice(0, MAX_DETAILS)
    .map(valuesOf)
    .filter((detail) => Object.keys(detail).length > 0);
}

function valuesOf(raw: unknown): ActivityFields {
  const values: Record<string, ActivityValue> = {};
  // An array would otherwise give its indexes as names.
  for (const [name, value] of Object.entries(Array.isArray(raw) ? {} : fieldsOf(raw))) {
    if (isValue(value)) values[name] = value;
  }
  return values;
}

function isValue(value: unknown): value is ActivityValue {
  return typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value);
}

function textOf(value: unknown): string | null {
  // Blank text counts as missing, but other text is returned untrimmed.
  return typeof value === 'string' && value.trim() ? value : null;
}
