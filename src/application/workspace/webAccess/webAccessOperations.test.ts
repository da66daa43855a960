/*
 * Drives the web access operations of an owner and of a second member, Dana, against a simulated
 * control plane whose time the tests move on. Answers are checked together with what leaves the
 * device: the plane's ledger, the questions put to `confirm` and the messages handed to the
 * messenger. The table near the end swaps the plane for a stub that accepts every call, so there
 * the reading of the answer alone is on trial. The last test checks the code generator that the
 * second-step test relies on.
 */
import { expect, test, vi } from 'vitest';
import { openBrowser } from '../../../../world/controlPlane/browser.ts';
import { totpCode } from '../../../../world/controlPlane/totp.ts';
import { openPlaneInTime } from '../../../modules/workspace/planeInTime.fixture.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import { createApprovalWatch, type ReviewSignIn, reviewApproval } from './approvals.ts';
import { openWebAccess, WEB_PASSWORD as password } from './webAccess.fixture.ts';
import { createWebAccessOperations, type WebAccessOperations } from './webAccessOperations.ts';

/**
 * `ask` is given the member's id because it exists only once `setUp` has run; `code` is the
 * refusal without its `web-access-` prefix.
 */
type Case = { ask(operations: WebAccessOperations, memberId: string): Promise<unknown>; code: string };

/**
 * `refusal('cancelled')` is `{ ok: false, code: 'web-access-cancelled' }`. It is compared with
 * `toEqual`, so a refusal that carried further data would fail.
 */
const refusal = (code: string) => ({ ok: false, code: `web-access-${code}` });

/**
 * Builds a new plane and new mocks for each test, so an empty ledger or a call count speaks of
 * that test alone. Dana has joined, but has no web access until the owner grants it.
 */
async function setUp() {
  const { plane, join, pass } = await openPlaneInTime();
  const device = plane.addDual('Dana');
  const owner = openWebAccess(plane, plane.owner, join(plane.owner).deviceAuth);
  const dana = openWebAccess(plane, device, join(device).deviceAuth);
  return { plane, pass, owner, dana, memberId: device.member.id };
}

// Each row is refused for its form alone. The passwords have 9 and 129 characters, one too short
// and one too long, and `'true'` and `1` show that a value that merely looks true is no boolean.
test.each<Case>([
  { ask: (web) => web.setCredential({ username: 'ab', password }), code: 'username-invalid' },
  { ask: (web) => web.setCredential({ username: 'olive', password: '123456789' }), code: 'password-invalid' },
  { ask: (web) => web.setCredential({ username: 'olive', password: 'x'.repeat(129) }), code: 'password-invalid' },
  { ask: (web) => web.setSwitches({ viewEnabled: 'true', controlEnabled: false }), code: 'switches-invalid' },
  { ask: (web) => web.setSwitches({ viewEnabled: false, controlEnabled: true }), code: 'control-requires-view' },
  { ask: (web) => web.decideApproval({ sessionId: '../x', decision: 'approve' }), code: 'session-invalid' },
  { ask: (web) => web.decideApproval({ sessionId: 's1', decision: 'maybe' }), code: 'session-invalid' },
  { ask: (web) => web.revokeMemberSessions({ memberId: 'a/b' }), code: 'member-invalid' },
  { ask: (web, memberId) => web.setMemberAccess({ memberId, enabled: 1, grants: [] }), code: 'grants-invalid' },
  { ask: (web, memberId) => web.setMemberAccess({ memberId, enabled: true, grants: ['all'] }), code: 'grants-invalid' },
  {
    // 'danger.gold' is a grant that a later test gives with success, so it is the repetition that
    // is refused here.
    ask: (web, memberId) => web.setMemberAccess({ memberId, enabled: true, grants: ['danger.gold', 'danger.gold'] }),
    code: 'grants-invalid',
  },
  { ask: (web) => web.confirmTotp({ code: '12345' }), code: 'totp-code-invalid' },
])('$code is found before anybody is asked', async ({ ask, code }) => {
  const { plane, owner, memberId } = await setUp();
  expect(await ask(owner.operations, memberId)).toEqual(refusal(code));
  // Both lists must be empty: the input is judged before the owner is questioned and before the
  // plane is called.
  expect([plane.ledger, owner.confirm.mock.calls]).toEqual([[], []]);
});

test('nothing is sent for a step that was not confirmed, or for a member who is not the owner', async () => {
  const { plane, owner, dana, memberId } = await setUp();
  const { operations: web } = owner;
  // The first question rejects and the other five get false. Both must end as 'cancelled', so a
  // question that can't be shown counts as a no.
  owner.confirm.mockRejectedValueOnce(new Error('no window')).mockResolvedValue(false);
  const destructive = [web.disableCredential(), web.revokeAllSessions(), web.disableTotp()];
  const more = [
    web.regenerateRecoveryCodes(),
    web.revokeMemberSessions({ memberId }),
    web.resetMemberTotp({ memberId }),
  ];
  for (const answer of [...destructive, ...more]) expect(await answer).toEqual(refusal('cancelled'));

  // Dana's own device refuses these by her role: the ledger below stays empty, so the plane was
  // never asked.
  expect(await dana.operations.listMembers()).toEqual(refusal('owner-only'));
  expect(await dana.operations.setSwitches({ viewEnabled: true, controlEnabled: true })).toEqual(refusal('owner-only'));
  expect(plane.ledger).toEqual([]);
});

// Three attempts, two questions: the first is declined, the second goes through, and the third
// finds view already off and has nothing to ask. `open` must not ask either, or the count of two
// would be wrong.
test('turning view off asks with the numbers of the moment, and only while it is on', async () => {
  const { owner } = await setUp();
  const off = () => owner.operations.setSwitches({ viewEnabled: false, controlEnabled: false });
  await owner.open();
  await owner.knock();
  owner.confirm.mockResolvedValueOnce(false);

  expect(await off()).toEqual(refusal('cancelled'));
  // The browser has knocked but was not let in, so it counts as one pending approval and no active
  // session. The same waiting sign-in is the one revoked by the next attempt.
  expect(owner.confirm).toHaveBeenLastCalledWith({ kind: 'web-view-off', activeSessions: 0, pendingApprovals: 1 });
  expect(await off()).toMatchObject({ changed: true, revokedSignInCount: 1 });
  expect(await off()).toMatchObject({ changed: false });
  expect(owner.confirm).toHaveBeenCalledTimes(2);
});

test('a review decides only what was decided in it, and shows times by the own clock', async () => {
  const { plane, owner, pass } = await setUp();
  const { operations } = owner;
  await owner.open();
  // Sets the plane's clock apart from the device's by an hour. The times expected below are built
  // from `Date.now()`, so they match only if the plane's times are converted to the device's
  // clock.
  plane.clock.skew(3_600_000);
  const first = await owner.knock('Laptop');
  const second = await owner.knock('<b>Bank</b>');
  // Null stands for a dialog left without a decision. It is the default, so a review decides
  // something only where a test queues an answer.
  const dialog = vi.fn<ReviewSignIn>(async () => null);
  const tellSignInUndecided = vi.fn();
  const review = ({ sessionId }: typeof first) =>
    reviewApproval(operations, { reviewSignIn: dialog, tellSignInUndecided }, sessionId);

  expect(await review(first)).toEqual({ ok: true, sessionId: first.sessionId, decision: null });
  const times = { requestedAtMs: Date.now(), expiresAtMs: Date.now() + 300_000 };
  expect(dialog).toHaveBeenLastCalledWith({ browserLabel: 'Laptop', ...times });
  // Both sign-ins still wait: the undecided review of the first has sent no decision to the plane.
  expect(await operations.listApprovals()).toMatchObject({ approvals: { length: 2 } });

  dialog.mockResolvedValueOnce('approve').mockResolvedValueOnce('deny');
  expect([await review(first), await review(second)]).toMatchObject([{ decision: 'approve' }, { decision: 'deny' }]);
  // The label with markup in it reaches the dialog as null, not as text with the tags cut out.
  expect(dialog).toHaveBeenLastCalledWith({ browserLabel: null, ...times });
  expect(await operations.listSessions()).toMatchObject({ sessions: [{ id: first.sessionId }] });
  // This sign-in was denied above. The review reports that it is closed instead of ending with a
  // null decision, and the owner is not told of an undecided sign-in.
  expect(await review(second)).toEqual(refusal('approval-closed'));
  expect(tellSignInUndecided).not.toHaveBeenCalled();

  // The approval lives 300 seconds and the dialog answers after 301, so the 'approve' comes a
  // second too late. Here the owner did decide, which is why he must be told that it had no
  // effect.
  dialog.mockImplementationOnce(() => pass(301_000).then(() => 'approve'));
  expect(await review(await owner.knock())).toEqual(refusal('approval-not-pending'));
  expect(tellSignInUndecided).toHaveBeenCalledOnce();
});

test('each browser that asks is announced once, and without a password hardly anything is asked', async () => {
  const { plane, owner, pass } = await setUp();
  const watch = createApprovalWatch(owner.operations);
  watch.start();
  // Nearly five minutes without a password leave a single entry in the ledger, so the watch must
  // not ask at its usual pace while nobody could sign in.
  await pass(299_000);
  expect(plane.ledger).toHaveLength(1);

  await owner.open();
  await owner.knock('Laptop');
  await pass(60_000);
  // A label of 61 characters is not shown; the message falls back to the words for a new browser.
  await owner.knock('x'.repeat(61));
  await pass(60_000);
  // Begins with a blank because it is put straight after the browser's name.
  const asks = " просить доступ до веб-панелі. Підтвердіть або відхиліть запит у програмі TALOVEN на комп'ютері.";
  // The first browser is still waiting during the second minute, yet it has one message.
  // Announcing every waiting sign-in at each look would repeat it here.
  expect(owner.sendTelegram.mock.calls.flat()).toEqual([
    `🔐 TALOVEN: Браузер «Laptop»${asks}`,
    `🔐 TALOVEN: Новий браузер${asks}`,
  ]);
});

test('a dangerous action is announced with its origin, and a silent messenger is no failure', async () => {
  const { operations, sendTelegram } = (await setUp()).owner;
  expect(await operations.notifyWebAction('gold', 'refused')).toEqual({ ok: true });
  // The rejection must come back as an answer and not be thrown. The mock records the call all the
  // same, so both texts are found below.
  sendTelegram.mockRejectedValueOnce(new Error('offline'));
  expect(await operations.notifyMemberWebAction('hero-live', 'ok')).toEqual(refusal('telegram-skipped'));
  expect(sendTelegram.mock.calls.flat()).toEqual([
    '🌐 TALOVEN: З вебу: дія з витратою золота — відхилено на ПК.',
    '🌐 TALOVEN: З вебу (учасник): герой у режимі Live — виконано.',
  ]);
});

test('a member gets in once the owner lets her, and out when he ends it', async () => {
  const { owner, dana, memberId } = await setUp();
  await owner.open();
  expect(await dana.operations.setCredential({ username: 'dana', password })).toEqual(refusal('member-disabled'));

  const access = { enabled: true, grants: ['settings.farm', 'danger.gold'] };
  // The grants are sent in reverse and expected back in the order of `access`, so the order in
  // which they were ticked must not show in the answer.
  await owner.operations.setMemberAccess({ memberId, enabled: true, grants: access.grants.toReversed() });
  expect(await dana.operations.setCredential({ username: 'olive', password })).toEqual(refusal('username-taken'));
  // ' Dana ' is stored as 'dana': blanks at the ends and capitals make no other name.
  expect(await dana.operations.setCredential({ username: ' Dana ', password })).toMatchObject({
    webAccess: { credential: { enabled: true, username: 'dana' }, memberAccess: access },
  });

  const approval = { sessionId: (await dana.knock()).sessionId, decision: 'approve' };
  // The owner grants the access but can't decide a member's sign-in; to him it does not exist.
  // Dana approves it herself on the next line.
  expect(await owner.operations.decideApproval(approval)).toEqual(refusal('approval-not-found'));
  await dana.operations.decideApproval(approval);
  expect(await owner.operations.listMembers()).toMatchObject({ members: [{ memberId, ...access, activeSessions: 1 }] });
  expect(await owner.operations.listMemberSessions({ memberId })).toMatchObject({ memberId, sessions: { length: 1 } });
  expect(await owner.operations.revokeMemberSessions({ memberId })).toMatchObject({ revokedSignInCount: 1 });
  expect(await owner.operations.resetMemberTotp({ memberId })).toMatchObject({ totpEnrolled: false, changed: false });
  // 'gone' is well formed, unlike 'a/b' in the first table, so this refusal is about a member that
  // doesn't exist and not about the form of the id.
  expect(await owner.operations.resetMemberTotp({ memberId: 'gone' })).toEqual(refusal('member-not-found'));
});

test('the second step is set up with a code of the app, and a recovery code works once', async () => {
  const { plane, owner } = await setUp();
  const { operations } = owner;
  const signsIn = async (code?: string) => (await openBrowser(plane).signIn('olive', password, code)).ok;
  expect(await operations.beginTotp()).toEqual(refusal('totp-credential-required'));
  await owner.open();

  const begun = await operations.beginTotp();
  if (!begun.ok) throw new Error(begun.code);
  const code = totpCode(begun.secret, Date.now());
  // A code made with the right key for time 0, so only its age can be the reason for the refusal.
  const stale = totpCode(begun.secret, 0);
  expect(await operations.confirmTotp({ code: stale })).toEqual(refusal('totp-code-failed'));
  // Typed as an app shows it, in two groups of three with blanks around them.
  const confirmed = await operations.confirmTotp({ code: ` ${code.slice(0, 3)} ${code.slice(3)}` });
  if (!confirmed.ok) throw new Error(confirmed.code);

  const [first, second] = confirmed.recoveryCodes;
  // The sign-ins run one after another, in this order: password alone, app code, recovery code,
  // the same recovery code again. The last fails because the third has used the code up, which
  // leaves 9 of 10.
  expect([await signsIn(), await signsIn(code), await signsIn(first), await signsIn(first)]).toEqual([
    false,
    true,
    true,
    false,
  ]);
  expect(await operations.getTotpStatus()).toMatchObject({ totp: { enrolled: true, remainingRecoveryCodes: 9 } });
  expect(await operations.regenerateRecoveryCodes()).toMatchObject({ recoveryCodes: { length: 10 } });
  // The second code was never used; it fails because the regenerated set has replaced the old one
  // whole.
  expect(await signsIn(second)).toBe(false);
  expect(await operations.disableTotp()).toMatchObject({ changed: true, totp: { enrolled: false } });
  expect(await signsIn()).toBe(true);
});

const SWITCHES = { viewEnabled: true, controlEnabled: true };
const MEMBER = { memberId: 'm1', role: 'DUAL', enabled: true, grants: [] };
const TOTP = { available: true, enrolled: true, pending: false };
const SECRET = 'A'.repeat(16);
const NOW = '2026-01-01T00:00:00Z';

// Each body is spoiled in the one place that `why` names. The answer as a whole must then be
// refused, not passed on with the bad part left out.
test.each<Pick<Case, 'ask'> & { why: string; body: JsonRecord }>([
  {
    why: 'an overview with an unreadable right',
    ask: (web) => web.getOverview(),
    body: { webAccess: { credential: { enabled: true }, switches: SWITCHES, memberAccess: null } },
  },
  { why: 'sessions that are no list', ask: (web) => web.listSessions(), body: { serverNow: NOW, sessions: {} } },
  {
    why: 'another decision',
    // The answer names the right session but the opposite decision, so an echo of the id is not
    // enough.
    ask: (web) => web.decideApproval({ sessionId: 's1', decision: 'deny' }),
    body: { approval: { id: 's1', decision: 'approve' } },
  },
  { why: 'another member', ask: (web) => web.revokeMemberSessions({ memberId: 'm2' }), body: { member: MEMBER } },
  {
    why: 'a link with another key',
    // The key in the link is the returned one with a 'B' after it. Searching the link for the key
    // would still find it, so the whole value has to be compared.
    ask: (web) => web.beginTotp(),
    body: { totp: TOTP, secret: SECRET, otpauthUri: `otpauth://totp/x?secret=${SECRET}B&a`, expiresAt: NOW },
  },
  {
    why: 'the same recovery code ten times',
    ask: (web) => web.regenerateRecoveryCodes(),
    body: { totp: TOTP, recoveryCodes: Array(10).fill('AAAA-AAAA-AAAA-AAAA') },
  },
  {
    why: 'a policy with one unreadable member',
    // The first member is readable, but a policy without the second would pass for complete.
    ask: (web) => web.getRelayPolicy(),
    body: { policy: { switches: SWITCHES, revision: 1, members: [MEMBER, { ...MEMBER, grants: 'all' }] } },
  },
])('$why is no answer', async ({ ask, body }) => {
  // The role, the confirmation and the call all succeed, so nothing but the reading of the body
  // can refuse.
  const operations = createWebAccessOperations({
    deviceAuth: { callAuthenticated: async () => ({ ok: true, body }), hasCredentialFile: () => true },
    getRole: () => 'OWNER',
    confirm: async () => true,
    sendTelegram: async () => ({ success: false }),
  });
  expect(await ask(operations, 'm1')).toEqual(refusal('response-invalid'));
});

test("the plane's authenticator agrees with RFC 6238", () => {
  // The time is given in milliseconds, so this is second 1,111,111,109. The code is a string
  // because its leading zero counts.
  expect(totpCode('GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ', 1_111_111_109_000)).toBe('081804');
});
