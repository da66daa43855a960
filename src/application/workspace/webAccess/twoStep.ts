/*
 * Offers a member five second-factor requests, each sent through `send` and paired with a reader
 * that accepts or rejects the answer's body. The readers are built with `withStatus`, so an answer
 * counts only if its TOTP status can be read as well. A typed code is checked before anything is
 * sent, and disabling or regenerating first has to get past `refuseUnconfirmed`.
 */
import {
  projectEnrolment,
  projectRecoveryCodes,
  projectTotpStatus,
} from '../../../modules/controlPlane/answers/webTotp.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import type { WebCalls } from './calls.ts';
import { refuseWebAccess, WEB_ACCESS_CODE } from './terms.ts';

const TOTP_CODE_PATTERN = /^[0-9]{6}$/;
const TOTP_CODE_INPUT_MAX_LENGTH = 32;

/** A member's own second factor. Its key and its recovery codes go to the one caller, and are kept nowhere. */
export function createTwoStepOperations({ forAnyRole, refuseUnconfirmed, send }: WebCalls) {
  const readStatus = withStatus(() => ({}));
  const readDisabled = withStatus(({ changed }) => ({ changed: changed === true }));
  const readCodes = withStatus((body) => {
    const recoveryCodes = projectRecoveryCodes(body.recoveryCodes);
    return recoveryCodes && { recoveryCodes };
  });

  return {
    getTotpStatus: forAnyRole(() => send('getWebTotpStatus', {}, readStatus)),
    beginTotp: forAnyRole(() => send('beginWebTotp', {}, withStatus(projectEnrolment))),
    confirmTotp: forAnyRole((typed: { code: unknown }) => {
      const code = normalizeTotpCode(typed.code);
      return code ? send('confirmWebTotp', { code }, readCodes) : refuseWebAccess(WEB_ACCESS_CODE.TOTP_CODE_INVALID);
    }),
    disableTotp: forAnyRole(
      async () => (await refuseUnconfirmed({ kind: 'web-totp-disable' })) ?? send('disableWebTotp', {}, readDisabled),
    ),
    regenerateRecoveryCodes: forAnyRole(
      async () =>
        (await refuseUnconfirmed({ kind: 'web-recovery-codes-regenerate' })) ??
        send('regenerateWebRecoveryCodes', {}, readCodes),
    ),
  };
}

/**
 * Runs both readers and gives null as soon as either does. `totp` is spread last, so a field of
 * that name from `read` can't replace the status.
 */
function withStatus<Fields extends object>(read: (body: JsonRecord) => Fields | null) {
  return (body: JsonRecord) => {
    const totp = projectTotpStatus(body.totp);
    const fields = read(body);
    return totp && fields && { ...fields, totp };
  };
}

function normalizeTotpCode(typed: unknown): string | null {
  // Length is measured before blanks are removed: '123 456' passes as '123456', but a right code
  // among 40 blanks is refused.
  if (typeof typed !== 'string' || typed.length > TOTP_CODE_INPUT_MAX_LENGTH) return null;
  const code = typed.replace(/\s/g, '');
  return TOTP_CODE_PATTERN.test(code) ? code : null;
}
