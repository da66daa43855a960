/*
 * Fills the send form and waits until the game has answered for the typed target. `enterTarget`
 * types x, then y, reading each back, and then polls until the same result has shown several times
 * in a row. `typeAmounts` comes later, because the amounts depend on the settled form. Failures
 * come back as refusals with a code, and those about coordinates or the target carry details for
 * the log.
 */
import { RESOURCE_KEYS } from '../../../utils/resources.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import { MARKET_SEND_SELECTORS } from '../page/selectors.ts';
import type { SendPage, SendResourcesRead, SendTarget } from '../page/sendPage.ts';
import type { ResourceSet } from '../resourceSet.ts';
import { showsPlace } from './formChecks.ts';
import { type SendForm, watchForm } from './sendForm.ts';
import { MARKET_SEND_CODE, type SendRefusal } from './sendOutcome.ts';

const COORDINATE_ATTEMPTS = 2;
const TARGET_SETTLE = { reads: 44, pauseMs: [300, 600] } as const;
/** Until then the game may still show what it found for the old coordinates, or for the new x with the old y. */
const TARGET_QUIET_POLLS = 3;
/**
 * With three quiet polls, a new result can settle at the fifth poll and one equal to the result
 * before at the seventh.
 */
const TARGET_STABLE_READS = 2;
/** A result like the one before may simply not have been replaced yet. */
const TARGET_STABLE_READS_UNCHANGED = 4;
const SHOWN_CHARACTERS = 16;

/** Types the coordinates, and answers the form once the game has looked them up. */
export async function enterTarget(
  form: SendForm,
  place: Coordinates,
  before: SendTarget,
): Promise<{ settled: SendPage } | { refusal: SendRefusal }> {
  // `??` skips y when x was refused.
  const refusal = (await typeCoordinate(form, 'x', place.x)) ?? (await typeCoordinate(form, 'y', place.y));
  return refusal ? { refusal } : waitForTarget(form, place, targetKey(before));
}

/** A field that should be empty, and is, is left alone. */
export async function typeAmounts(form: SendForm, amounts: ResourceSet, shown: SendPage): Promise<SendRefusal | null> {
  for (const key of RESOURCE_KEYS.filter((name) => amounts[name] > 0 || shown.amounts[name])) {
    // An amount of 0 becomes an empty text, which clears the field instead of writing "0" into it.
    const refusal = await typeField(form, MARKET_SEND_SELECTORS.amount[key], String(amounts[key] || ''));
    if (refusal) return refusal;
  }
  return null;
}

async function typeCoordinate(form: SendForm, axis: 'x' | 'y', expected: number): Promise<SendRefusal | null> {
  // Has no end condition, as it returns from inside: on a match, on a failed typing, which is not
  // tried again, or after the second mismatch.
  for (let attempts = 1; ; attempts += 1) {
    // Only y leaves the field, so the lookup is prompted when both coordinates are in.
    const refusal = await typeField(form, MARKET_SEND_SELECTORS[axis], String(expected), { leaves: axis === 'y' });
    if (refusal) return refusal;
    const read = await form.read();
    if (read.ok && read.target[axis] === expected) return null;
    if (attempts === COORDINATE_ATTEMPTS) {
      const detail = { axis, expected, attempts, ...coordinateDetail(read) };
      return { code: MARKET_SEND_CODE.COORDINATE_INPUT_MISMATCH, detail };
    }
  }
}

async function typeField(form: SendForm, selector: string, text: string, { leaves = false } = {}) {
  // Catches whatever the hand throws, so a covered field ends in a refusal and not in a failed
  // cycle.
  try {
    if (!(await form.type(selector, text))) return { code: MARKET_SEND_CODE.INPUT_MISSING, selector };
    if (leaves) await form.leaveField();
    return null;
  } catch {
    return { code: MARKET_SEND_CODE.TYPING_FAILED, selector };
  }
}

async function waitForTarget(form: SendForm, place: Coordinates, keyBefore: string): ReturnType<typeof enterTarget> {
  let last: SendResourcesRead | null = null;
  let polls = 0;
  let coordinatesMatched = false;
  let run = { key: '', reads: 0 };

  for await (const read of watchForm(form, TARGET_SETTLE)) {
    last = read;
    polls += 1;
    const isAimed = read.ok && showsPlace(read.target, place);
    coordinatesMatched ||= isAimed;
    // An error counts as an answer too: it settles like a player name does, and `judgeTarget`
    // refuses it later. Anything less starts the count again, so the reads that agree have to be
    // consecutive.
    if (polls <= TARGET_QUIET_POLLS || !isAimed || !(read.target.hasError || read.target.playerName)) {
      run = { key: '', reads: 0 };
      continue;
    }
    const key = targetKey(read.target);
    run = { key, reads: key === run.key ? run.reads + 1 : 1 };
    // The key from before typing needs more reads, because two villages of one player at equal
    // distance look the same as a stale result.
    if (run.reads >= (key === keyBefore ? TARGET_STABLE_READS_UNCHANGED : TARGET_STABLE_READS))
      return { settled: read };
  }
  // `coordinatesMatched` tells a form that never showed the place from one that did but gave no
  // steady answer.
  const detail = { ...targetDetail(last), polls, coordinatesMatched };
  return { refusal: { code: MARKET_SEND_CODE.TARGET_NOT_SETTLED, detail } };
}

function targetKey({ hasError, playerName, durationSeconds }: SendTarget): string {
  return JSON.stringify([hasError, playerName, durationSeconds]);
}

function coordinateDetail(read: SendResourcesRead | null) {
  const { rawX = null, rawY = null, x = null, y = null } = read?.ok ? read.target : {};
  return { formReadable: read?.ok === true, rawX: spellOut(rawX), rawY: spellOut(rawY), parsedX: x, parsedY: y };
}

function targetDetail(read: SendResourcesRead | null) {
  const { playerName = null, durationText = null, hasError = null, errorMessage = null } = read?.ok ? read.target : {};
  return { ...coordinateDetail(read), playerName, duration: durationText, hasError, errorMessage };
}

/** Lets invisible marks show in the log. */
function spellOut(raw: string | null): string | null {
  const code = (character: string) => `\\u${character.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`;
  return raw?.slice(0, SHOWN_CHARACTERS).replace(/[^ -~]/g, code) ?? null;
}
