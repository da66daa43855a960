/*
 * Feeds hand-made answers to the normalizers and checks that damaged parts are dropped or read as
 * the weaker value, while the sound remainder survives.
 */
import { expect, test } from 'vitest';
import { normalizeAuditPageResponse } from './audit.ts';
import { normalizeCollaborationResponse } from './collaboration.ts';
import { normalizeControllerResponse } from './controller.ts';
import { createDefaultOperationalState, normalizeOperationalStateResponse } from './operationalState.ts';
import { normalizeWorkspaceSettingsResponse } from './settings.ts';

const viewer = { memberId: 'm', deviceId: 'd', role: 'DUAL' };

// The first row shows that an explicit false outweighs mayAcquire, the second that mayAcquire
// stands in when mayHoldController is absent.
test.each([
  [{ mayHoldController: false, mayAcquire: true }, false],
  [{ mayAcquire: true }, true],
  [{}, false],
])('a viewer with %j may hold control: %s', (rights, mayHoldController) => {
  // One privilege remains of four entries: 'fly' is unknown, 7 is no text, and the last repeats
  // the first.
  const privileges = ['read-audit-log', 'fly', 7, 'read-audit-log'];
  const body = {
    ok: true,
    controlMode: 'SHARED',
    controller: { status: 'HELD' },
    viewer: { ...viewer, ...rights, privileges },
  };
  // 'HELD' is no known status, so the controller reads as null without costing the whole answer.
  expect(normalizeControllerResponse(body)).toMatchObject({
    controller: null,
    viewer: { mayHoldController, privileges: ['read-audit-log'] },
  });
  expect(normalizeControllerResponse({ ...body, controlMode: 'shared' })).toBeNull();
});

test('a bad member costs only himself, and the list is cut before that', () => {
  const member = (memberId: string) => ({ memberId, role: 'DUAL', displayName: ` ${'n'.repeat(150)}`, secret: 1 });
  // The text goes before the cut. The first 50 records are then 'a.b' and m0 to m48, and 'a.b'
  // fails as an identifier because of its dot, which leaves 49.
  const members = ['text', member('a.b'), ...Array.from({ length: 60 }, (_, index) => member(`m${index}`))];
  const read = normalizeCollaborationResponse({
    ok: true,
    viewer,
    workspace: { id: 'w', controlMode: 'SHARED' },
    members,
  });
  expect(read?.members).toHaveLength(49);
  expect(read?.members[0]).toMatchObject({ memberId: 'm0', displayName: 'n'.repeat(120) });
  expect(JSON.stringify(read)).not.toContain('secret');
});

test('damaged switches arm nothing, and a right beside the settings is none', () => {
  // The text 'true' is not the boolean, yet farm still counts as reported. Revision 0 overrules
  // the claim to be initialized.
  const state = { modules: { farm: 'true', hero: false }, autoDodgeMode: 'LIVE' };
  expect(normalizeOperationalStateResponse({ ok: true, revision: 0, initialized: true, state })).toMatchObject({
    state: createDefaultOperationalState(),
    reportedModules: ['farm', 'hero'],
    initialized: false,
  });
  const settings = { revision: 1, payload: {} };
  expect(normalizeWorkspaceSettingsResponse({ ok: true, mayEdit: true, settings })?.mayEdit).toBe(false);
});

test('the audit shows known actions, and of them only what a screen may', () => {
  // Here leaseId is not a display field, `to` is one character over the limit of 253, `from` is an
  // object, and 1 is no text among the changed keys.
  const after = { leaseId: 'l', role: null, enabled: false, to: 'x'.repeat(254), changedKeys: ['farm', 1], from: {} };
  const events = [
    { sequence: 1, action: 'SETTINGS_CHANGED', before: { leaseId: 'l' }, after },
    { sequence: 2, action: 'SOMETHING_NEW' },
    { sequence: -1, action: 'MEMBER_LEFT' },
  ];
  expect(normalizeAuditPageResponse({ ok: true, events })?.events.map((event) => [event.before, event.after])).toEqual([
    [null, { role: null, enabled: false, changedKeys: ['farm'] }],
  ]);
});
