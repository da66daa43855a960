/*
 * Reads the answers about one-time codes: the state, a new enrolment with its key and link, and
 * the recovery codes. Enrolment and recovery codes are taken whole or refused with null, while the
 * state needs only its three flags and bends the other fields to them.
 */
import { asBoolean, asText, fieldsOf, listOf, recordOf } from '../../../utils/readers.ts';
import { asTimestamp } from './values.ts';
import { countOrZero } from './webAccess.ts';

export type TotpStatus = NonNullable<ReturnType<typeof projectTotpStatus>>;
export type TotpEnrolment = NonNullable<ReturnType<typeof projectEnrolment>>;

const TOTP_SECRET_PATTERN = /^[A-Z2-7]{16,64}$/;
const TOTP_URI_PATTERN = /^[!-~]{1,512}$/;
const TOTP_URI_PREFIX = 'otpauth://totp/';
const RECOVERY_CODE_PATTERN = /^[A-Z2-7]{4}(-[A-Z2-7]{4}){3}$/;
const RECOVERY_CODE_COUNT = 10;

export function projectTotpStatus(raw: unknown) {
  const flags = recordOf({ available: asBoolean, enrolled: asBoolean, pending: asBoolean })(raw);
  if (!flags) return null;
  const { available, enrolled, pending } = flags;
  const { confirmedAt, remainingRecoveryCodes } = fieldsOf(raw);
  // Enrolled outranks pending, and without enrolment the details are blank: 12 codes left are cut
  // to 10 when enrolled, and 7 become 0 when not.
  return Object.freeze({
    available,
    enrolled,
    pending: pending && !enrolled,
    confirmedAt: enrolled ? asTimestamp(confirmedAt) : null,
    remainingRecoveryCodes: enrolled ? Math.min(countOrZero(remainingRecoveryCodes), RECOVERY_CODE_COUNT) : 0,
  });
}

/** The link must carry the very key that is shown beside it. */
export function projectEnrolment(raw: unknown) {
  const enrolment = recordOf({ secret: asText, otpauthUri: asText, expiresAt: asTimestamp })(raw);
  if (!enrolment) return null;
  const { secret, otpauthUri: uri } = enrolment;
  // The closing & makes the match exact: without it, a key that is only the beginning of the
  // link's key would pass.
  const isLinkOfKey =
    TOTP_URI_PATTERN.test(uri) && uri.startsWith(TOTP_URI_PREFIX) && uri.includes(`secret=${secret}&`);
  return TOTP_SECRET_PATTERN.test(secret) && isLinkOfKey ? enrolment : null;
}

export function projectRecoveryCodes(raw: unknown): readonly string[] | null {
  const codes = listOf(asText)(raw);
  // Ten codes with one repeated make a set of 9 and are refused; a list that couldn't be read has
  // no length and ends here too.
  if (codes?.length !== RECOVERY_CODE_COUNT || new Set(codes).size !== RECOVERY_CODE_COUNT) return null;
  return codes.every((code) => RECOVERY_CODE_PATTERN.test(code)) ? Object.freeze(codes) : null;
}
