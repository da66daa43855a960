/*
 * Checks how activity log events become readable sentences, lists of changes, groups and relative
 * times. Made-up events are described against the names of the made-up members, and the results
 * are compared as translated text, so the dictionary wording is part of what is expected.
 */
import { expect, test } from 'vitest';
import type { AuditEvent } from '../../../../src/modules/controlPlane/answers/audit.ts';
import { translateLine } from '../../../i18n/translate.ts';
import { madeUpEvent, madeUpOverview } from '../../../preview/sharedAccountRecords.ts';
import { buildDualAuditContext, describeDualAuditEvent } from './auditEntry.ts';
import { groupDualAuditEvents, type Saying } from './auditGroups.ts';
import { dualRelativeTime } from './times.ts';

const context = buildDualAuditContext(madeUpOverview().members);
const describe = (event: AuditEvent) => describeDualAuditEvent(event, context);
/**
 * Joins sentence and target as the tests expect them; a null target is filtered out and leaves no
 * colon behind.
 */
const said = ({ sentence, targetName }: Saying) => [translateLine(sentence), targetName].filter(Boolean).join(': ');
const about = (id: string) => ({ target: { type: 'MEMBER', id } }) as const;

// Olive joining shows no target, since she is the actor too. The unknown device 'a-stranger-1' has
// twelve characters and is cut after ten. Without a holder, or with a module that has no label,
// such as hero here, the general sentence of the action is used.
test.each<[AuditEvent['action'], Partial<AuditEvent>, string]>([
  ['MEMBER_REVOKED', about('marta'), 'removed a member: Marta'],
  ['MEMBER_JOINED', about('olive'), 'joined the shared account'],
  ['WORLD_BOUND', { after: { worldHost: 'ts4' } }, 'bound the game world: ts4'],
  [
    'EXECUTOR_FORCE_TRANSFERRED',
    { before: { holderDeviceId: 'olive-1' }, after: { holderMemberId: 'dana', holderDeviceId: 'dana-1' } },
    'transferred control to Dana · Study',
  ],
  [
    'EXECUTOR_FORCE_RELEASED',
    { before: { holderDeviceId: 'a-stranger-1' } },
    'force-released control from a-stranger…',
  ],
  ['EXECUTOR_FORCE_RELEASED', {}, 'forced a release of control'],
  ['MODULE_STATE_CHANGED', { after: { module: 'npc', enabled: false } }, 'turned NPC off'],
  ['MODULE_STATE_CHANGED', { after: { module: 'hero', enabled: true } }, 'switched a module on or off'],
])('%s with %j reads "%s"', (action, facts, text) => {
  expect(said(describe(madeUpEvent(action, facts)))).toBe(text);
});

// Three fields drop out: revision is 3 on both sides, role is null before and absent after, and
// the empty stoppedModules reads '-' just like a missing one.
test('only what reads differently is listed as a change', () => {
  const before = { enabled: false, role: null, revision: 3 };
  const after = { changedKeys: ['farm', 'hero'], enabled: true, revision: 3, stoppedModules: [] };
  expect(describe(madeUpEvent('SETTINGS_CHANGED', { before, after })).changes).toEqual([
    { field: 'enabled', from: 'off', to: 'on' },
    { field: 'changedKeys', from: '-', to: 'farm, hero' },
  ]);
});

// Sequences run from 0 to 5. Marta and Ravi form one run but differ in target, so none is named;
// both removals of Dana name her. The last removal has the same action but comes from another
// device, and so stands alone.
test('a run ends with another action or device, and names a target only when all its entries do', () => {
  const removal = (id: string, by?: string) => madeUpEvent('MEMBER_REVOKED', about(id), by);
  const events = [
    ...[removal('marta'), removal('ravi'), madeUpEvent('EXECUTOR_ACQUIRED')],
    ...[removal('dana'), removal('dana'), removal('ravi', 'dana-1')],
  ];
  const groups = groupDualAuditEvents(events.map((event, sequence) => describe({ ...event, sequence })));
  expect(groups.map((group) => [group.events.length, group.newest.sequence, said(group)])).toEqual([
    [2, 1, 'removed a member'],
    [1, 2, 'took control'],
    [2, 4, 'removed a member: Dana'],
    [1, 5, 'removed a member: Ravi'],
  ]);
});

// Units are rounded down: 3599 seconds are 59 minutes, and 47 hours are one day. A time in the
// future counts as just now, and an invalid one gives null.
test.each([
  [-500, 'just now'],
  [59, 'just now'],
  [3599, '59 min ago'],
  [3600, '1 h ago'],
  [47 * 3600, '1 d ago'],
  [Number.NaN, null],
])('%d seconds ago is %s', (seconds, text) => {
  // The event is put at time zero, so the second argument, the current time, equals the age in
  // milliseconds.
  const line = dualRelativeTime(new Date(0).toISOString(), seconds * 1000);
  expect(line && translateLine(line)).toBe(text);
});
