/*
 * Signs browsers in and passes their requests on to the relay. A sign-in leaves a pending session
 * and hands out its token; requests are admitted only once that session counts as approved, which
 * happens outside these two methods. Both work on the sessions and accounts that `web` keeps.
 */
import { randomBytes } from 'node:crypto';
import type { Core } from '../core.ts';
import { mintId } from '../model.ts';
import { type Call, forAnyone, isBody, type Methods, refuse } from '../routes.ts';
import { isTotpCode } from '../totp.ts';
import type { BrowserSession, Web, WebAccount } from '../web.ts';
import type { Relay } from './relay.ts';

const APPROVAL_MS = 300_000;

/** The browser's side: it signs in, waits to be approved, and then asks the device that plays. */
export function serveBrowsers({ workspace, clock }: Core, web: Web, relay: Relay) {
  const methods: Methods = {
    browserSignIn: forAnyone('POST /web/sign-in', ({ body: { username, password, code, label } }) => {
      // A member without a credential matches a body without a username, which is why the
      // credential is tested again below.
      const member = workspace.members.find((one) => web.accountOf(one).credential?.username === username);
      if (!member || member.isRevoked) refuse(401, 'unauthorized');
      const account = web.accountOf(member);
      if (!account.credential || account.credential.password !== password) refuse(401, 'unauthorized');
      if (!web.switches.viewEnabled) refuse(403, 'web-view-disabled');
      if (!account.enabled) refuse(403, 'web-member-access-disabled');
      // Checked last because it may use up a recovery code, which a refusal for another reason
      // must not cost.
      if (!passSecondStep(account, code)) refuse(401, 'web-totp-code-failed');

      const id = mintId('ses');
      const token = randomBytes(32).toString('base64url');
      const createdAt = clock.now();
      const expiresAt = createdAt + APPROVAL_MS;
      web.sessions.push({ id, token, member, label, state: 'pending', createdAt, expiresAt, lastSeenAt: null });
      return { sessionId: id, token };
    }),

    browserRequest: forAnyone('POST /web/request', async (call) => {
      const { member } = admit(call);
      const { channel, args, write: asked } = call.body;
      const actor = { memberId: member.id, role: member.role, policyRevision: web.policy().revision };
      // A dangerous step counts as confirmed only with the password.
      const isConfirmed = isBody(asked) && asked.password === web.accountOf(member).credential?.password;
      // A wrong password is not refused here: the write goes on with nothing confirmed. The
      // password itself is not passed to the relay.
      const write = isBody(asked) ? { key: asked.key, confirmed: isConfirmed ? asked.confirmed : [] } : undefined;
      return { result: await relay.carry({ channel, args, write, actor }, call.hold) };
    }),
  };
  return { methods };

  function admit({ headers }: Call): BrowserSession {
    // A pending session gets the same 401 as an unknown token. The whole cookie header is
    // compared, so it must hold nothing else.
    const session = web.live('approved').find(({ token }) => headers.cookie === `session=${token}`);
    if (!session) refuse(401, 'unauthorized');
    session.lastSeenAt = clock.now();
    return session;
  }

  /** A recovery code works once. */
  function passSecondStep({ totp }: WebAccount, code: unknown): boolean {
    // Without a second step set up, any code passes, even none.
    if (!totp || isTotpCode(code, totp.secret, clock.now())) return true;
    const before = totp.recoveryCodes.length;
    // Removing the code is also the test: with 8 codes left, a match leaves 7 and passes, while an
    // unknown code leaves 8 and fails.
    totp.recoveryCodes = totp.recoveryCodes.filter((unused) => unused !== code);
    return totp.recoveryCodes.length < before;
  }
}
