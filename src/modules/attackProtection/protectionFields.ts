/*
 * Declares the attack protection settings with their limits, and for each field a check that turns
 * raw input into a normalised value or a refusal with a code and a message. A check sees its own
 * field alone, so a rule that ties two fields together, such as a minimum below its maximum, has
 * to be kept by the code that uses this table.
 */
import type { AutoDodgeMode } from '../../config/protection.ts';
import { asDecimal, asWholeNumber, isRecord, oneOf } from '../../utils/readers.ts';
import { type FieldCheck, type FieldChecks, refuse, type Verdict } from '../storage/settings.ts';

export type AttackProtectionSettings = {
  attackDetectionEnabled: boolean;
  baseScanIntervalMinSeconds: number;
  baseScanIntervalMaxSeconds: number;
  autoDodgeMode: AutoDodgeMode;
  sendBeforeAttackSecondsMin: number;
  sendBeforeAttackSecondsMax: number;
  /** Where each village's troops are sent. */
  targetsByVillageId: Record<string, DodgeTarget>;
  telegramEnabled: boolean;
  /** Without any, those of the environment are told. */
  telegramChatIds: string[];
  voiceAttackAlertEnabled: boolean;
};

type DodgeTarget = { x: number; y: number };

/** The dodge's least lead, one tick of its loop and a margin: with less it would always be late. */
export const MIN_SEND_BEFORE_ATTACK_SECONDS = 15;
export const MAX_SEND_BEFORE_ATTACK_SECONDS = 3_600;

/**
 * satisfies makes sure that each entry is a known mode and keeps the literal types, but it would
 * not notice a mode that is absent from the list.
 */
const ALLOWED_AUTO_DODGE_MODES = ['prepare-only', 'confirm-dry-run', 'live'] as const satisfies AutoDodgeMode[];
const MIN_BASE_SCAN_INTERVAL_SECONDS = 180;
const MAX_BASE_SCAN_INTERVAL_SECONDS = 3_600;
const MAX_TARGETS_BY_VILLAGE_ID = 200;
const MAX_TELEGRAM_CHAT_IDS = 10;
const FARTHEST_COORDINATE = 999;

/**
 * secondsWithin runs while this table is being built, so the limits passed to it must be declared
 * above. The check functions further down are hoisted and may follow.
 */
export const ATTACK_PROTECTION_FIELDS: FieldChecks<AttackProtectionSettings> = {
  attackDetectionEnabled: checkSwitch,
  baseScanIntervalMinSeconds: secondsWithin(MIN_BASE_SCAN_INTERVAL_SECONDS, MAX_BASE_SCAN_INTERVAL_SECONDS),
  baseScanIntervalMaxSeconds: secondsWithin(MIN_BASE_SCAN_INTERVAL_SECONDS, MAX_BASE_SCAN_INTERVAL_SECONDS),
  autoDodgeMode(raw, field) {
    const value = oneOf(ALLOWED_AUTO_DODGE_MODES)(raw);
    return value ? { valid: true, value } : mustBe(field, `one of: ${ALLOWED_AUTO_DODGE_MODES.join(', ')}`);
  },
  sendBeforeAttackSecondsMin: secondsWithin(MIN_SEND_BEFORE_ATTACK_SECONDS, MAX_SEND_BEFORE_ATTACK_SECONDS),
  sendBeforeAttackSecondsMax: secondsWithin(MIN_SEND_BEFORE_ATTACK_SECONDS, MAX_SEND_BEFORE_ATTACK_SECONDS),
  targetsByVillageId: checkTargets,
  telegramEnabled: checkSwitch,
  telegramChatIds: checkChatIds,
  voiceAttackAlertEnabled: checkSwitch,
};

/**
 * Nothing is converted: "yes", 1 and "true" are all refused.
 */
function checkSwitch(raw: unknown, field: string): Verdict<boolean> {
  return typeof raw === 'boolean' ? { valid: true, value: raw } : mustBe(field, 'a boolean');
}

/**
 * Asks in a fixed order, so the message names the first thing wrong: "+240" is not accepted as a
 * number, "240.5" is no integer, and 10 lies outside 15 to 3600. Both limits are themselves
 * allowed.
 */
function secondsWithin(min: number, max: number): FieldCheck<number> {
  return (raw, field) => {
    const value = asDecimal(raw);
    if (value === null) return mustBe(field, 'a finite number');
    if (!Number.isInteger(value)) return mustBe(field, 'an integer');
    return value < min || value > max ? mustBe(field, `between ${min} and ${max}`) : { valid: true, value };
  };
}

function checkTargets(raw: unknown, field: string): Verdict<Record<string, DodgeTarget>> {
  const fault = (message: string) => refuse(`invalid-${field}`, message);
  if (!isRecord(raw)) return mustBe(field, 'an object keyed by village ID');
  const entries = Object.entries(raw);
  if (entries.length > MAX_TARGETS_BY_VILLAGE_ID) {
    return fault(`${field} must contain at most ${MAX_TARGETS_BY_VILLAGE_ID} entries.`);
  }
  // IDs are trimmed, so two keys can meet in one village, and the later entry wins. Of "5" and "
  // 5" that is " 5", because JavaScript lists integer-like keys first. Collecting in a Map also
  // lets a key such as "__proto__" end up as a plain entry.
  const targets = new Map<string, DodgeTarget>();
  for (const [key, target] of entries) {
    const villageId = key.trim();
    if (villageId === '') return fault('Village IDs cannot be empty.');
    // A target that is not an object gives two nulls, and is refused in the same words as one with
    // a missing or empty coordinate.
    const [x = null, y = null] = isRecord(target) ? [target.x, target.y].map(asWholeNumber) : [];
    const subject = `Destination coordinates for village ${villageId}`;
    if (x === null || y === null) return fault(`${subject} must be whole x/y numbers.`);
    // The larger of the two distances decides for both axes and both signs: x 1 and y -1000 give
    // 1000, which is too far.
    if (Math.max(Math.abs(x), Math.abs(y)) > FARTHEST_COORDINATE) {
      return fault(`${subject} must be within +/-${FARTHEST_COORDINATE}.`);
    }
    targets.set(villageId, { x, y });
  }
  return { valid: true, value: Object.fromEntries(targets) };
}

function checkChatIds(raw: unknown, field: string): Verdict<string[]> {
  const fault = (message: string) => refuse(`invalid-${field}`, message);
  if (!Array.isArray(raw)) return mustBe(field, 'an array');
  // Counts entries before duplicates are dropped, so eleven copies of one ID are refused although
  // they would shrink to one.
  if (raw.length > MAX_TELEGRAM_CHAT_IDS)
    return fault(`${field} must contain at most ${MAX_TELEGRAM_CHAT_IDS} entries.`);
  // Numbers become text, so -100 and "-100" turn into the same ID and the Set below keeps one.
  // null and undefined become empty text, which the pattern rejects.
  const chatIds = raw.map((entry) => String(entry ?? '').trim());
  const wrong = chatIds.find((id) => !/^-?\d+$/.test(id));
  // Has to compare with undefined: an empty ID is a fault that was found, yet it is falsy.
  if (wrong === undefined) return { valid: true, value: [...new Set(chatIds)] };
  return fault(wrong === '' ? 'Chat IDs cannot be empty.' : `"${wrong}" is not a valid Telegram chat ID.`);
}

/**
 * The code and the message are both built from the field's name, so renaming a field changes what
 * callers see.
 */
function mustBe(field: string, what: string) {
  return refuse(`invalid-${field}`, `${field} must be ${what}.`);
}
