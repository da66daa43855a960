/*
 * Turns one raw audit event into an entry ready to be shown: a sentence, the names of actor,
 * device and target, and the fields that changed. Names are looked up in a context built once from
 * the member list, so an old event shows the name of today. Where today's list has none, the name
 * recorded with the event is used, and a shortened id comes last. The entry also carries the key
 * by which neighbouring entries are grouped.
 */
import type { AuditDetail, AuditEvent } from '../../../../src/modules/controlPlane/answers/audit.ts';
import type { Member } from '../../../../src/modules/controlPlane/answers/collaboration.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { Line } from '../../../i18n/translate.ts';
import { dualShortId, labelOfHolder } from './names.ts';
import { DUAL_VIEW_OPERATIONAL_MODULES } from './operational.ts';

export type AuditEntry = {
  sequence: number;
  createdAt: string | null;
  actionKey: TextKey;
  sentence: Line;
  /** Null for an administrator of the service. */
  actorName: string | null;
  deviceName: string | null;
  targetName: string | null;
  /**
   * Actor kind, member, device and action joined; the target is left out, so the same action on
   * different targets shares a key.
   */
  groupKey: string;
  changes: { field: string; from: string; to: string }[];
};

/** Today's names, by id. */
export type AuditContext = { members: Names; devices: Names };

/**
 * Keys are unknown so that a detail value of any type can be looked up without a check; one that
 * isn't an id simply finds nothing.
 */
type Names = ReadonlyMap<unknown, string | null>;
type Value = AuditDetail[keyof AuditDetail];

/**
 * Fields whose values are ids, shortened when listed as a change.
 */
const ID_FIELDS = ['holderMemberId', 'holderDeviceId', 'designatedControllerMemberId'];

export function buildDualAuditContext(members: readonly Member[]): AuditContext {
  return {
    members: new Map(members.map(({ memberId, displayName }) => [memberId, displayName])),
    devices: new Map(members.flatMap(({ devices }) => devices.map((one) => [one.deviceId, one.displayName]))),
  };
}

export function describeDualAuditEvent(event: AuditEvent, context: AuditContext): AuditEntry {
  const { sequence, createdAt, action, actor } = event;
  const actionKey = `dual.audit.action.${action}` as const;
  const actorName =
    actor.kind === 'administrator' ? null : (nameIn(context.members, actor.memberId, actor.displayName) ?? '-');
  // Compared with actorName below: someone who acts on himself isn't named a second time as the
  // target.
  const targetName = nameOfTarget(event, context);
  return {
    sequence,
    createdAt,
    actionKey,
    sentence: sentenceOf(event, context) ?? { key: actionKey },
    actorName,
    deviceName: nameIn(context.devices, actor.deviceId, actor.deviceDisplayName),
    targetName: targetName === actorName ? null : targetName,
    groupKey: [actor.kind, actor.memberId, actor.deviceId, action].join('|'),
    changes: changesOf(event),
  };
}

/**
 * A member known without a display name is stored as null and falls through like an unknown one.
 * With neither name nor id the result is null.
 */
function nameIn(names: Names, id: string | null, nameAtTheTime: string | null = null): string | null {
  return names.get(id) ?? nameAtTheTime ?? (id && dualShortId(id));
}

function nameOfTarget({ action, target, after }: AuditEvent, { members, devices }: AuditContext): string | null {
  if (target.type === 'MEMBER') return nameIn(members, target.id);
  if (target.type === 'DEVICE') return nameIn(devices, target.id);
  return action === 'WORLD_BOUND' && typeof after?.worldHost === 'string' ? after.worldHost : null;
}

/**
 * Gives null when the facts for a fuller sentence are lacking; the caller then uses the plain line
 * of the action.
 */
function sentenceOf({ action, before, after }: AuditEvent, context: AuditContext): Line | null {
  // A release names the holder from before, a transfer the one from after.
  if (action === 'EXECUTOR_FORCE_RELEASED') return naming('dual.audit.sentence.forceReleased', before, context);
  if (action === 'EXECUTOR_FORCE_TRANSFERRED') return naming('dual.audit.sentence.forceTransferred', after, context);

  const module = DUAL_VIEW_OPERATIONAL_MODULES.find(({ key }) => key === after?.module)?.label;
  if (action !== 'MODULE_STATE_CHANGED' || !module || typeof after?.enabled !== 'boolean') return null;
  return { key: after.enabled ? 'dual.audit.sentence.moduleOn' : 'dual.audit.sentence.moduleOff', values: { module } };
}

/**
 * With member 'dana' and device 'dana-1' both known, the holder reads 'Dana · Study'. If only the
 * member is known, the name stands alone; if neither is, the device id is shortened, or the member
 * id where there is no device id.
 */
function naming(key: TextKey, detail: AuditDetail | null, { members, devices }: AuditContext): Line | null {
  const { holderMemberId, holderDeviceId } = detail ?? {};
  const member = members.get(holderMemberId) ?? null;
  const device = devices.get(holderDeviceId);
  const id = holderDeviceId || holderMemberId;
  const holder = device ? labelOfHolder(member, device) : (member ?? (id ? dualShortId(String(id)) : null));
  return holder ? { key, values: { holder } } : null;
}

function changesOf(event: AuditEvent): AuditEntry['changes'] {
  const before: Record<string, Value> = event.before ?? {};
  const after: Record<string, Value> = event.after ?? {};
  // Fields of before come first, then those found only in after. Texts are compared, not values,
  // so null, absent and an empty list count as equal.
  return Object.keys({ ...before, ...after })
    .map((field) => ({
      field,
      from: formatDualAuditValue(field, before[field]),
      to: formatDualAuditValue(field, after[field]),
    }))
    .filter(({ from, to }) => from !== to);
}

function formatDualAuditValue(field: string, value: Value): string {
  if (value === null || value === undefined) return '-';
  // Of the types left here only lists are objects; an empty one joins to '' and becomes '-'.
  if (typeof value === 'object') return value.join(', ') || '-';
  if (typeof value === 'boolean') return value ? 'on' : 'off';
  return ID_FIELDS.includes(field) ? dualShortId(String(value)) : String(value);
}
