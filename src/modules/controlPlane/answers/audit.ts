/*
 * Turns the control plane's audit answer into a frozen page of events that a screen can show. Each
 * event passes through normalizeAuditEvent, which drops it when its sequence or action does not
 * read, and its before and after states are reduced to a fixed list of display fields. Texts and
 * lists have upper limits, so one oversized value cannot swell the page.
 */
import { asBoolean, asFiniteNumber, fieldsOf, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { asCount, asIdentifier, asName, asSuccess, asTimestamp, readRecords } from './values.ts';
import { asRole } from './workspaceModel.ts';

export type AuditPage = NonNullable<ReturnType<typeof normalizeAuditPageResponse>>;
export type AuditEvent = AuditPage['events'][number];
export type AuditDetail = Readonly<Partial<Record<(typeof AUDIT_DISPLAY_FIELDS)[number], AuditValue>>>;

type AuditValue = string | number | boolean | null | readonly string[];

/**
 * An event whose action is not listed here is dropped from the page, so a new action has to be
 * added before it can appear.
 */
const AUDIT_ACTION_VALUES = [
  'MEMBER_JOINED',
  'MEMBER_REVOKED',
  'SETTINGS_PERMISSION_CHANGED',
  'SETTINGS_GLOBAL_PERMISSION_CHANGED',
  'EXECUTOR_ELIGIBILITY_CHANGED',
  'CONTROL_MODE_CHANGED',
  'EXECUTOR_ACQUIRED',
  'EXECUTOR_RELEASED',
  'EXECUTOR_FORCE_RELEASED',
  'EXECUTOR_FORCE_TRANSFERRED',
  'SETTINGS_CHANGED',
  'WORLD_BOUND',
  'MEMBER_LEFT',
  'SHARED_ACCESS_DISABLED',
  'MODULE_STATE_CHANGED',
  'AUTODODGE_MODE_CHANGED',
  'STOP_ALL_REQUESTED',
] as const;

/** What a screen may show of a change; the id of a lease is not among it. */
const AUDIT_DISPLAY_FIELDS = [
  'role',
  'status',
  'canEditSettings',
  'canBecomeExecutor',
  'allowAllDualsToEditSettings',
  'controlMode',
  'designatedControllerMemberId',
  'holderMemberId',
  'holderDeviceId',
  'revision',
  'expiresAt',
  'handoverNotBefore',
  'revokedDeviceCount',
  'revokedMemberCount',
  'changedKeys',
  'worldHost',
  'worldCode',
  'worldRegion',
  'module',
  'enabled',
  'from',
  'to',
  'stoppedModules',
] as const;

const TARGET_TYPES = ['WORKSPACE', 'MEMBER', 'DEVICE', 'CONTROLLER_LEASE', 'SETTINGS', 'OPERATIONAL_STATE'] as const;
const MOST_EVENTS = 200;
const MOST_LIST_ENTRIES = 50;
const LONGEST_TEXT = 253;
const LONGEST_LIST_ENTRY = 64;

export function normalizeAuditPageResponse(raw: unknown) {
  const body = asSuccess(raw);
  // A missing list makes the whole answer unreadable, whereas an empty one gives a page without
  // events.
  if (!body || !Array.isArray(body.events)) return null;
  return Object.freeze({
    events: readRecords(body.events, MOST_EVENTS, normalizeAuditEvent),
    nextCursor: asCount(body.nextCursor),
  });
}

function normalizeAuditEvent(source: JsonRecord) {
  const sequence = asCount(source.sequence);
  const action = oneOf(AUDIT_ACTION_VALUES)(source.action);
  // Compared with null because 0 is a valid sequence.
  if (sequence === null || !action) return null;
  // A missing actor or target does not cost the event: its ids and names read as null, and any
  // kind but 'administrator' counts as 'member'.
  const actor = fieldsOf(source.actor);
  const target = fieldsOf(source.target);
  return Object.freeze({
    id: asIdentifier(source.id),
    sequence,
    action,
    actor: Object.freeze({
      kind: actor.kind === 'administrator' ? 'administrator' : 'member',
      memberId: asIdentifier(actor.memberId),
      role: asRole(actor.role),
      displayName: asName(actor.displayName),
      deviceId: asIdentifier(actor.deviceId),
      deviceDisplayName: asName(actor.deviceDisplayName),
    }),
    target: Object.freeze({ type: oneOf(TARGET_TYPES)(target.type), id: asIdentifier(target.id) }),
    before: normalizeAuditDetail(fieldsOf(source.before)),
    after: normalizeAuditDetail(fieldsOf(source.after)),
    createdAt: asTimestamp(source.createdAt),
  });
}

function normalizeAuditDetail(source: JsonRecord): AuditDetail | null {
  // Goes through the permitted names, not those in the source, so an unlisted field cannot slip
  // in.
  const fields = AUDIT_DISPLAY_FIELDS.map((name) => [name, readValue(source[name])] as const);
  const shown = fields.filter(([, value]) => value !== undefined);
  // Null when nothing may be shown, for example when a lease id was the only field.
  return shown.length > 0 ? Object.freeze(Object.fromEntries(shown)) : null;
}

/** Undefined for what is not shown: null is a value here. */
function readValue(raw: unknown): AuditValue | undefined {
  if (raw === null) return null;
  if (Array.isArray(raw)) {
    // Cut before filtering, so unfit entries use up places among the 50. An entry over 64
    // characters is left out, not shortened.
    return Object.freeze(raw.slice(0, MOST_LIST_ENTRIES).filter((entry) => isText(entry, LONGEST_LIST_ENTRY)));
  }
  // The `??` keeps false and 0 as values to show; `||` would lose them. Too long a text falls
  // through to undefined and is hidden.
  return isText(raw, LONGEST_TEXT) ? raw : (asBoolean(raw) ?? asFiniteNumber(raw) ?? undefined);
}

function isText(raw: unknown, longest: number): raw is string {
  return typeof raw === 'string' && raw.length <= longest;
}
