/*
 * Tests the web access card without a page: commands are answered by plain functions, and the
 * outcome is read from the core's state or the model built from it. The first tests cover the pure
 * rules for forms, codes, grants and deadlines. The others run actions and loads, several of them
 * with something happening between the call and its answer, such as a reset or a change of viewer.
 */
import { expect, test, vi } from 'vitest';
import { createCommandObject } from '../../../../src/control/commandObject.ts';
import { WEB_MEMBER_GRANT_CODES } from '../../../../src/modules/controlPlane/answers/webGrants.ts';
import { createSignInActions } from './actions.ts';
import { createCardCore } from './cardCore.ts';
import { applyPreset, orderedGrants, presetOf } from './grants.ts';
import { buildModel, normalizeTotpCode, validateForm, withDeadlines } from './model.ts';
import { createTotpActions } from './totpActions.ts';

const OWNER = { role: 'OWNER', memberRows: [] } as const;
const TOTP = { available: true, enrolled: true, pending: false, confirmedAt: null, remainingRecoveryCodes: 10 };

const OVERVIEW = {
  credential: { enabled: true, username: 'alice', updatedAt: null },
  switches: { viewEnabled: true, controlEnabled: true, revision: 1, updatedAt: null },
  activeSessions: 2,
  pendingApprovals: 0,
};

/**
 * Each test names only the commands it needs. `render` does nothing, so `model` builds the model
 * anew at each call, with the clock at 0 and the owner as viewer.
 */
function openCard(targets: Parameters<typeof createCommandObject>[0]) {
  const commands = createCommandObject(targets);
  const core = createCardCore({ commands, isBlocked: () => false, render() {}, onOverview() {} });
  core.setViewer(OWNER);
  return { core, totp: createTotpActions(core), model: () => buildModel(core.state, OWNER, 0) };
}

// The name is trimmed and put in lower case. Passwords of 10 and 128 characters pass the length
// check, 9 and 129 don't. In the second row name and password are both wrong, and the name is
// reported. In the last, a space at the end of the repeat counts as a difference.
test.each([
  [' Alice.B', 'x'.repeat(128), 'x'.repeat(128), { ok: true, username: 'alice.b' }],
  ['al ice', 'short', '', { code: 'web-access-username-invalid' }],
  ['alice', 'x'.repeat(9), '', { code: 'web-access-password-invalid' }],
  ['alice', 'x'.repeat(129), 'x'.repeat(129), { code: 'web-access-password-invalid' }],
  ['alice', 'x'.repeat(10), `${'x'.repeat(10)} `, { code: 'web-access-password-mismatch' }],
])('the form with the name "%s" (%#)', (username, password, repeat, answer) => {
  expect(validateForm({ username, password, repeat })).toMatchObject(answer);
});

test('a code is six digits, however they are spaced', () => {
  // Spaces between digits are dropped, but the last entry fails although it is six digits and 27
  // spaces: the length of what was typed is limited as well.
  const typed = ['12 34 56', '1234567', '12345a', '123456'.padEnd(33)];
  expect(typed.map(normalizeTotpCode)).toEqual(['123456', null, null, null]);
});

test('the grants are the back end’s, and no preset holds a dangerous one', () => {
  // Reversed input comes back in the order of the code list, so the order of clicking doesn't
  // matter.
  expect(orderedGrants([...WEB_MEMBER_GRANT_CODES].reverse())).toEqual(WEB_MEMBER_GRANT_CODES);
  // The preset is applied over a list with "danger.gold" and drops it: the result is recognised as
  // "modules", and adding the grant again makes it "custom".
  const modules = applyPreset('modules', ['danger.gold']);
  expect([[], modules, [...modules, 'danger.gold']].map(presetOf)).toEqual(['view', 'modules', 'custom']);
});

test('a request ends when the server says so, whatever this clock shows', () => {
  const { core } = openCard({});
  const at = (seconds: number) => new Date(seconds * 1000).toISOString();
  const request = (expiresAt: string) => ({ id: expiresAt, browserLabel: null, createdAt: at(0), expiresAt });
  // The server's clock stands at 5 seconds while this one shows 0. The request that ends at 66 has
  // 61 seconds left, hence "1:01". The one that ends at 5 is over, and the one with an unreadable
  // time is left out too.
  core.state.approvals = withDeadlines([at(66), at(5), 'never'].map(request), at(5), 0);
  expect(buildModel(core.state, OWNER, 0).approvals.map(({ countdown }) => countdown)).toEqual(['1:01']);
});

test('a server without web sign-in is a status, not an error', async () => {
  const { core, model } = openCard({ getWebAccess: () => ({ ok: false, code: 'web-access-server-unsupported' }) });
  await core.load();
  expect(model()).toMatchObject({ statusKey: 'web.status.serverUnsupported', errorKey: null, overview: null });
});

test('view takes control with it, and control waits for view', async () => {
  // Answers with the switches it was asked for, so the state after the call shows what was sent.
  const setWebAccessSwitches = vi.fn((wanted: { viewEnabled: boolean; controlEnabled: boolean }) => {
    const webAccess = { ...OVERVIEW, switches: { ...OVERVIEW.switches, ...wanted } };
    return { ok: true, webAccess, revokedSignInCount: 2, changed: true } as const;
  });
  const { core, model } = openCard({ setWebAccessSwitches });
  const signIn = createSignInActions(core);
  core.state.webAccess = OVERVIEW;
  // Control was on in the overview and goes off together with view. The count of 2 in the answer
  // selects the "Revoked" form of the notice.
  await signIn.setView(false);
  expect(model()).toMatchObject({ viewEnabled: false, notice: { key: 'web.notice.viewOffRevoked' } });
  // The stored answer now has view off, so this is refused on the spot. The list of calls below
  // still holds only the first.
  await signIn.setControl(true);
  expect(model().errorKey).toBe('web.problem.controlRequiresView');
  expect(setWebAccessSwitches.mock.calls).toEqual([[{ viewEnabled: false, controlEnabled: false }]]);
});

test('one action at a time', async () => {
  const signedOut = { ok: true, webAccess: { ...OVERVIEW, activeSessions: 0 }, revokedSignInCount: 2 } as const;
  const disableWebAccessCredential = vi.fn(() => ({ ...signedOut, changed: true }));
  const { core, model } = openCard({ revokeWebAccessSessions: () => signedOut, disableWebAccessCredential });
  const signIn = createSignInActions(core);
  // Both are started before either has an answer. The first holds the card, so the second sends
  // nothing and leaves the first one's notice in place.
  await Promise.all([signIn.signOutAll(), signIn.disable()]);
  expect(disableWebAccessCredential).not.toHaveBeenCalled();
  expect(model().notice).toEqual({ key: 'web.notice.signedOutRevoked', values: { count: 2 } });
});

test('what is read of one account is not shown for the next', async () => {
  const { core, model } = openCard({ getWebAccess: () => ({ ok: true, webAccess: OVERVIEW }) });
  const loading = core.load();
  // The reset comes while the load is still out, so its answer belongs to the account before. The
  // second load shows that the card can still be filled afterwards.
  core.reset();
  await loading;
  expect(model().overview).toBeNull();
  await core.load();
  expect(model().overview).toEqual(OVERVIEW);
});

test('recovery codes that arrive after the card was left are never shown', async () => {
  const { core, totp, model } = openCard({ confirmWebTotp: () => ({ ok: true, totp: TOTP, recoveryCodes: ['A'] }) });
  const confirming = totp.confirm('123456');
  // Clears what is revealed while the confirmation is under way. The codes then stay hidden, and a
  // notice says so.
  core.reveal(null);
  await confirming;
  expect([core.revealed(), model().totp.notice]).toEqual([null, 'web.totp.notice.codesNotShown']);
});

test('recovery codes outlast a moment without the card, but are for nobody else', async () => {
  const { core, totp } = openCard({ confirmWebTotp: () => ({ ok: true, totp: TOTP, recoveryCodes: ['A'] }) });
  await totp.confirm('123456');
  // The same role coming back finds the codes again. After the second gap the viewer has another
  // role, and they are gone.
  core.setViewer(null);
  core.setViewer(OWNER);
  expect(core.revealed()).toMatchObject({ recoveryCodes: ['A'] });
  core.setViewer(null);
  core.setViewer({ ...OWNER, role: 'DUAL' });
  expect(core.revealed()).toBeNull();
});

test('a key goes when its set-up ends', async () => {
  const enrolment = { secret: 'KEY', otpauthUri: 'otpauth://totp/', expiresAt: new Date(1000).toISOString() };
  const { core, totp, model } = openCard({ beginWebTotp: () => ({ ok: true, totp: TOTP, ...enrolment }) });
  await totp.begin();
  // The key expires at 1000 ms. At 999 it is still there; at exactly 1000 it is removed and the
  // set-up is reported as no longer pending.
  totp.endIfExpired(999);
  expect(core.revealed()).toMatchObject({ secret: 'KEY' });
  totp.endIfExpired(1000);
  expect([core.revealed(), model().totp.errorKey]).toEqual([null, 'web.totp.problem.notPending']);
});
