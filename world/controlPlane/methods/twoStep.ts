/*
 * Sets up, confirms, renews and removes the second factor kept on a member's web account.
 * Beginning stores a secret as a pending enrolment, and a right code within ten minutes turns it
 * into the confirmed factor with its recovery codes. Each route runs through onAccount, which
 * finds the account and adds the resulting state to the answer.
 */
import type { Core } from '../core.ts';
import { type Body, forMembers, type Method, type Methods, refuse, refuseField } from '../routes.ts';
import { isTotpCode, randomBase32 } from '../totp.ts';
import type { Web, WebAccount } from '../web.ts';
import { WEB_ACCESS } from './webAccess.ts';

const ENROLMENT_MS = 600_000;

const mintRecoveryCode = () => Array.from({ length: 4 }, () => randomBase32(4)).join('-');
const mintRecoveryCodes = () => Array.from({ length: 10 }, mintRecoveryCode);

/** The second factor of a member's sign-in. With `offer.isAvailable` off, none can be set up. */
export function serveTwoStep({ clock }: Core, web: Web) {
  const offer = { isAvailable: true };

  const methods: Methods = {
    getWebTotpStatus: onAccount('GET', '', () => ({})),
    beginWebTotp: onAccount('POST', '/begin', (account) => {
      if (!offer.isAvailable) refuse(503, 'web-totp-unavailable');
      if (!account.enabled) refuse(403, 'web-member-access-disabled');
      if (!account.credential) refuse(409, 'web-totp-credential-required');
      if (account.totp) refuse(409, 'web-totp-already-enabled');
      const secret = randomBase32(32);
      const expiresAt = clock.now() + ENROLMENT_MS;
      // Beginning again replaces a pending enrolment, so the earlier secret can no longer be
      // confirmed.
      account.enrolment = { secret, expiresAt };
      const otpauthUri = `otpauth://totp/TALOVEN:${account.credential.username}?secret=${secret}&issuer=TALOVEN`;
      return { secret, otpauthUri, expiresAt: clock.say(expiresAt) };
    }),
    confirmWebTotp: onAccount('POST', '/confirm', (account, { code }) => {
      if (!/^\d{6}$/.test(String(code))) refuseField('code');
      const secret = pendingSecret(account) ?? refuse(409, 'web-totp-not-pending');
      // A wrong code leaves the enrolment in place, so the member can try again until it expires.
      if (!isTotpCode(code, secret, clock.now())) refuse(400, 'web-totp-code-failed');
      const recoveryCodes = mintRecoveryCodes();
      // Clears the enrolment in the same step, so that the secret is not pending and confirmed at
      // once.
      Object.assign(account, { enrolment: null, totp: { secret, confirmedAt: clock.now(), recoveryCodes } });
      return { recoveryCodes };
    }),
    disableWebTotp: onAccount('DELETE', '', (account) => {
      const changed = account.totp !== null || account.enrolment !== null;
      Object.assign(account, { totp: null, enrolment: null });
      return { changed };
    }),
    regenerateWebRecoveryCodes: onAccount('POST', '/recovery-codes', ({ totp }) => {
      if (!totp) refuse(409, 'web-totp-not-enabled');
      // Replaces the whole list, so codes from the former one are no longer on the account.
      totp.recoveryCodes = mintRecoveryCodes();
      return { recoveryCodes: totp.recoveryCodes };
    }),
  };
  return { methods, offer };

  function pendingSecret({ enrolment }: WebAccount): string | null {
    // An enrolment begun at 1,000,000 still counts at 1,599,999 and is treated as absent from
    // 1,600,000 on, though it stays stored.
    return enrolment && enrolment.expiresAt > clock.now() ? enrolment.secret : null;
  }

  /** Every answer tells how things stand afterwards. */
  function onAccount(verb: string, path: string, answer: (account: WebAccount, body: Body) => Body): Method {
    return forMembers(`${verb} ${WEB_ACCESS}/totp${path}`, ({ device, body }) => {
      const account = web.accountOf(device.member);
      // Has to run before `totp` is built, or the answer would show the state before the change.
      const answered = answer(account, body);
      const totp = {
        available: offer.isAvailable,
        enrolled: account.totp !== null,
        pending: pendingSecret(account) !== null,
        confirmedAt: clock.say(account.totp?.confirmedAt ?? null),
        remainingRecoveryCodes: account.totp?.recoveryCodes.length ?? 0,
      };
      return { ...answered, totp };
    });
  }
}
