/*
 * Checks the models behind the screen without drawing anything: holder labels, executor status,
 * summary, member rows, module switches and shared settings. Each test starts from a made-up
 * overview and overrides only what it is about, such as the viewer, the holder or the executor.
 * Viewer and holder are given as device ids; Olive is the owner, Dana and Ravi are members. Many
 * checks use toMatchObject, which ignores properties that aren't listed, but an array must still
 * match in length and order.
 */
import { expect, test } from 'vitest';
import { madeUpMember, madeUpOverview, SHARED_SETTINGS } from '../../../preview/sharedAccountRecords.ts';
import { buildDualExecutorStatus, buildDualSummaryModel } from './control.ts';
import { buildDualMemberRows } from './members.ts';
import { dualShortId, labelOfHolder } from './names.ts';
import { buildDualOperationalModel } from './operational.ts';
import { buildDualViewModel } from './pageModel.ts';
import { buildDualSharedSettingsModel } from './sharedSettings.ts';
import { createDualViewUiState } from './state.ts';

const NO_ERROR = { errorCode: null };

// The member's name is left out when the device name already contains it, whatever the case of the
// letters, and when it is missing or only punctuation.
test.each([
  ['Ranger', "ranger's PC", "ranger's PC"],
  ['Ranger', 'Office desk', 'Ranger · Office desk'],
  ['Олена', 'Ноутбук', 'Олена · Ноутбук'],
  ['!!', 'Office desk', 'Office desk'],
  [null, 'Office desk', 'Office desk'],
])('%s on %s is called "%s"', (member, device, label) => {
  expect(labelOfHolder(member, device)).toBe(label);
});

// Exactly ten characters stay whole, the eleventh is replaced by an ellipsis, and an empty id
// becomes a dash.
test('an id is cut after ten characters', () => {
  expect(['0123456789', '0123456789a', ''].map(dualShortId)).toEqual(['0123456789', '0123456789…', '-']);
});

// Whoever drives gets the ordinary release, owner or not. Only the owner may force one on another,
// and with no holder there is nothing to release.
test.each([
  ['olive-1', 'olive-1', 'releaseControl'],
  ['olive-1', 'ravi-1', 'forceRelease'],
  ['olive-1', null, null],
  ['ravi-1', 'ravi-1', 'releaseControl'],
  ['ravi-1', 'olive-1', null],
])('%s, while %s drives, is offered %s', (viewer, holder, action) => {
  expect(buildDualExecutorStatus(madeUpOverview({ viewer, holder })).releaseAction).toBe(action);
});

test('the executor line says why control was lost, and nothing while all is well', () => {
  // One millisecond is the smallest wait there can be, and it must round up to one second rather
  // than vanish.
  const executor = { phase: 'LOST', code: 'executor-lease-lapsed', handoverRemainingMs: 1 } as const;
  expect(buildDualExecutorStatus(madeUpOverview({ holder: null, executor }))).toMatchObject({
    lineKeys: ['dual.executor.radio.noHolder', 'dual.executor.phase.LOST', 'dual.problem.leaseLapsed'],
    handoverSeconds: 1,
  });
  expect(buildDualExecutorStatus(madeUpOverview({ executor: { code: 'executor-ready' } })).lineKeys).toEqual([]);
});

// 'dana-9' matches no active device, so only the member's name is left. 'marta-1' finds neither an
// active member nor an active device, and the id itself is shown, short enough to stay uncut. The
// counts are the same for every holder.
test.each([
  ['olive-1', "Olive's desk"],
  ['dana-2', 'Dana · Travel laptop'],
  ['dana-9', 'Dana'],
  ['marta-1', 'marta-1'],
])('the summary counts who is active and calls the holder %s "%s"', (holder, label) => {
  expect(buildDualSummaryModel(madeUpOverview({ holder }))).toEqual({
    activeMembers: 3,
    activeDevices: 4,
    controller: { label, isViewerDevice: holder === 'olive-1' },
  });
});

test('the owner may choose among active devices and manage active members', () => {
  const { members } = madeUpOverview();
  // Ivo is active but has no device, which adds a fifth row with a reason other than that of the
  // revoked member.
  const overview = madeUpOverview({ holder: 'dana-2', members: [...members, madeUpMember('Ivo', [])] });
  const noRadio = { deviceId: null, disabled: true };
  // Rows come in the order of the members. Dana has two devices, so her own radio is null and the
  // second device is the checked one; Olive and Ravi have one each and go by its name.
  expect(buildDualMemberRows(overview)).toMatchObject([
    { identity: "Olive's desk", secondaryName: null, isSelf: true, settings: null, revoke: false },
    { identity: 'Dana', radio: null, driving: false, devices: [{ checked: false }, { checked: true }] },
    { identity: 'Office desk', secondaryName: 'Ravi', radio: { disabled: false }, settings: { disabled: false } },
    { radio: noRadio, reasonKey: 'dual.executor.radio.revoked', settings: { disabled: true }, revoke: false },
    { radio: noRadio, reasonKey: 'dual.executor.radio.noDevice', revoke: true },
  ]);
  // Row 2 is Ravi's. His stored right stays false although everybody may edit now; the switch is
  // only locked and marked as overridden.
  expect(buildDualMemberRows(madeUpOverview({ allowAll: true }))[2]?.settings).toEqual({
    checked: false,
    disabled: true,
    overridden: true,
  });
});

test('a member changes nothing, and sees his own handover', () => {
  // Ravi is both viewer and holder, the one case in which a handover can show on a member's row.
  const overview = madeUpOverview({ viewer: 'ravi-1', holder: 'ravi-1', executor: { handoverRemainingMs: 9000 } });
  const { ready } = buildDualViewModel({ ...createDualViewUiState(), overview });
  expect(ready).toMatchObject({
    accountLine: 'Northern watch · ts4.example.travian.com · Shared access: Enabled',
    manage: { leave: true, disableSharedAccess: false },
    settingsAccess: { editable: false },
  });
  // The radio is disabled because he isn't the owner, yet it still carries the wait.
  expect(ready?.members[2]).toMatchObject({
    driving: true,
    revoke: false,
    radio: { disabled: true, handover: true },
    settings: { disabled: true },
  });
});

// A configuration error makes the whole screen unavailable and names no problem. 'constructor' is
// a property every plain object inherits; it must end in the generic text like any other unknown
// code.
test.each([
  ['CONFIGURATION_ERROR', true, null],
  ['NETWORK_ERROR', false, 'dual.problem.network'],
  ['constructor', false, 'dual.problem.generic'],
])('an overview that failed with %s', (loadErrorCode, isUnavailable, problemKey) => {
  // Loading and loaded are both true, as in a repeated load, so the error stays and no loading
  // line takes its place.
  const model = buildDualViewModel({ ...createDualViewUiState(), loadErrorCode, loading: true, loaded: true });
  expect(model).toMatchObject({ isUnavailable, problemKey, loadingKey: null, ready: null });
});

// With shared control the switches come from the shared state, and a viewer without the right to
// edit can't stop them. Without it the local ones count, and they may be stopped.
test.each([
  { controlActive: true, mayEdit: true, on: ['AutoDodge: ON (live)'], hintKey: null, mayStopAll: true },
  {
    controlActive: true,
    mayEdit: false,
    on: ['AutoDodge: ON (live)'],
    hintKey: 'workspace.readOnly.hint',
    mayStopAll: false,
  },
  { controlActive: false, mayEdit: null, on: ['FARM: ON'], hintKey: 'dual.operational.localOnly', mayStopAll: true },
])('switches, shared: $controlActive, editable: $mayEdit', ({ controlActive, mayEdit, on, ...expected }) => {
  const off = { farm: false, build: false, military: false, npc: false, attackDetection: false, hero: false };
  // The shared state has only autoDodge on and the local one only farm, so the badge that is lit
  // tells which of the two was read.
  const state = { modules: { ...off, autoDodge: true }, autoDodgeMode: 'live' } as const;
  const own = { modules: { farm: true }, autoDodgeMode: null };
  const model = buildDualOperationalModel({ operational: { controlActive, mayEdit, state }, own }, NO_ERROR);
  expect(model).toMatchObject(expected);
  expect(model.modules.filter((badge) => badge.on).map(({ text }) => text)).toEqual(on);
});

// With neither shared nor local state there are no badges at all, instead of a row that would
// wrongly read as off.
test('switches that could not be read are not shown and cannot be stopped', () => {
  expect(buildDualOperationalModel({ operational: null, own: null }, { errorCode: 'dual-timeout' })).toMatchObject({
    modules: [],
    mayStopAll: false,
    hintKey: 'dual.operational.unavailable',
    errorKey: 'command.refusal.sharedFailed',
  });
});

// Every case carries the same error code, but it is shown only where no settings were ever read.
// Parts without a value, the time or the author, are left out, and revision 0 means nothing was
// published.
test.each([
  [
    { ...SHARED_SETTINGS, updatedAt: '2026-03-14T18:42:00.000Z' },
    'Workspace settings revision 14 · updated 2026-03-14 18:42 UTC · by Dana',
  ],
  [{ ...SHARED_SETTINGS, updatedAt: null, updatedByMemberId: null }, 'Workspace settings revision 14'],
  [{ ...SHARED_SETTINGS, revision: 0 }, 'Nothing has been published yet'],
  [null, 'The request took too long.'],
])('the line of the shared settings (%#) outlasts a failed load', (settings, line) => {
  expect(buildDualSharedSettingsModel({ settings, errorCode: 'dual-timeout' }, madeUpOverview()).line).toBe(line);
});

// The notice is the same for both viewers, so the owner's role alone makes the difference.
test('only the owner is asked which settings to keep', () => {
  const settings = { ...SHARED_SETTINGS, notice: { kind: 'decision-required', revision: 14 } } as const;
  const isAsked = (viewer: string) =>
    buildDualSharedSettingsModel({ settings, ...NO_ERROR }, madeUpOverview({ viewer })).decision;
  expect(['olive-1', 'dana-1'].map(isAsked)).toEqual([true, false]);
});
