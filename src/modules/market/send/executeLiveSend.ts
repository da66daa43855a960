/*
 * Sends one load from the donor's open form and finds out whether the game shows it under way.
 * Preparation reads the form, enters the target, checks the arrival, types the amounts and waits
 * until the form agrees; it ends in an attempt or a refusal. The attempt goes to `beforePress`
 * ahead of the single press, and afterwards the outgoing list is read until it holds more like
 * transports than the attempt counted. An outcome is thus `refused`, `sent` or `unverified`, and
 * `unverified` leaves open whether goods have left.
 */
import { FORM_CHANGED, isFormChanged } from '../../../game/forms.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { RecomputedSend } from '../decide/amounts.ts';
import { findMatchingTransports } from '../page/deliveryLists.ts';
import type { SendPage } from '../page/sendPage.ts';
import { type ExpectedForm, exceedsDonorPage, formMismatch, judgeTarget } from './formChecks.ts';
import { enterTarget, typeAmounts } from './formTyping.ts';
import { type SendForm, watchForm } from './sendForm.ts';
import {
  type LiveSendAttempt,
  type LiveSendOutcome,
  MARKET_SEND_CODE,
  type SendProof,
  type SendRefusal,
} from './sendOutcome.ts';

export type LiveSend = {
  place: Coordinates;
  now(): number;
  /** The amounts, by what the donor's form shows now. */
  recompute(form: SendPage): RecomputedSend;
  /** Null when goods may arrive then. */
  checkArrival(arrivalAtMs: number): SendRefusal | null;
  stillAllowed(): boolean;
  /** Writes the attempt down; without that nothing is pressed. */
  beforePress(attempt: LiveSendAttempt): { ok: boolean };
};

type Prepared = { attempt: LiveSendAttempt } | { refusal: SendRefusal };

/**
 * The first read that agrees ends this wait; the further ones give the form time to catch up with
 * the typing.
 */
const FORM_SETTLE = { reads: 12, pauseMs: [300, 600] } as const;
const VERIFY = { reads: 25, pauseMs: [600, 1_000] } as const;

/** The game asks for no confirmation: a second press would be a second delivery, so there is never one. */
export async function executeLiveSend(form: SendForm, send: LiveSend): Promise<LiveSendOutcome> {
  const prepared = await prepareSend(form, send);
  if ('refusal' in prepared) return { status: 'refused', ...prepared };
  const { attempt } = prepared;
  if (!send.beforePress(attempt).ok) {
    return { status: 'refused', refusal: { code: MARKET_SEND_CODE.JOURNAL_WRITE_FAILED, ...attempt } };
  }

  // Once set, the refusal stays: a later yes from `stillAllowed` does not bring the press back.
  const atPress: { refusal?: SendRefusal } = {};
  const isStillRight = () => {
    if (!send.stillAllowed()) atPress.refusal = { code: MARKET_SEND_CODE.EXECUTION_NOT_ALLOWED };
    return !atPress.refusal;
  };
  // A press that fails may have sent all the same, but for one that was called off.
  const pressError = await form.pressSend(isStillRight).then(
    () => null,
    (error) => {
      // A changed form was not sent, so this failure is a refusal and needs no proof.
      if (isFormChanged(error)) atPress.refusal = { code: FORM_CHANGED };
      return safeErrorMessage(error);
    },
  );
  if (atPress.refusal) return { status: 'refused', refusal: atPress.refusal };
  // Reached even with a `pressError`: the outgoing list decides, not the way the press ended.
  return { ...attempt, pressError, ...(await proveSend(form, send.place, attempt)) };
}

async function prepareSend(form: SendForm, send: LiveSend): Promise<Prepared> {
  const { place, now } = send;
  const first = await form.read();
  if (!first.ok) return refuse({ code: MARKET_SEND_CODE.PAGE_UNREADABLE, reason: first.reason });
  const { ownPlayerName } = first;
  if (!ownPlayerName) return refuse({ code: MARKET_SEND_CODE.OWN_PLAYER_UNKNOWN });

  const aimed = await enterTarget(form, place, first.target);
  if ('refusal' in aimed) return aimed;
  const { settled } = aimed;
  const durationSec = judgeTarget(settled.target, ownPlayerName);
  if (typeof durationSec !== 'number') return refuse(durationSec);
  // Worked out anew at each call, since typing takes time: 600 seconds of travel count from the
  // current moment, not from when the target settled.
  const travelFromNow = () => ({ durationSec, arrivalAtMs: now() + durationSec * 1_000 });

  const travel = travelFromNow();
  // Asked before any amount is typed, so a dangerous arrival leaves those fields untouched.
  const danger = send.checkArrival(travel.arrivalAtMs);
  if (danger) return refuse(danger, travel);
  // Uses the form as it settled, not the first read, which came before the target was entered.
  const recomputed = send.recompute(settled);
  if (!recomputed.ok) return refuse({ code: recomputed.code }, travel);
  const { ok: _, changed: amountsChanged, ...load } = recomputed;
  const { resources } = load;
  // The order matters: `??` starts the typing only when stock and merchants suffice.
  const untyped = exceedsDonorPage(load, settled) ?? (await typeAmounts(form, resources, settled));
  if (untyped) return refuse(untyped, travel);

  const ready = await waitForReadyForm(form, { place, ownPlayerName, durationSec, load });
  if (typeof ready === 'string') return refuse({ code: ready, resources }, travel);
  if (!send.stillAllowed()) return refuse({ code: MARKET_SEND_CODE.EXECUTION_NOT_ALLOWED, resources }, travel);
  const finalTravel = travelFromNow();
  // The arrival has moved on while the form was filled, so an attack that was no matter before may
  // matter now.
  const newDanger = send.checkArrival(finalTravel.arrivalAtMs);
  if (newDanger) return refuse({ ...newDanger, resources }, finalTravel);

  // Taken from the very read that passed the checks, which also made sure that the list is
  // readable. With two like transports there already, a third is the proof.
  const beforeCount = findMatchingTransports(ready.outgoing, place, resources).length;
  return { attempt: { ...load, amountsChanged, ...finalTravel, beforeCount } };
}

/** The form that shows exactly the send, or else what was wrong with the last one. */
async function waitForReadyForm(form: SendForm, expected: ExpectedForm): Promise<SendPage | string> {
  let mismatch: string | null = null;
  for await (const read of watchForm(form, FORM_SETTLE)) {
    mismatch = formMismatch(read, expected);
    if (read.ok && !mismatch) return read;
  }
  return mismatch ?? MARKET_SEND_CODE.PAGE_UNREADABLE;
}

async function proveSend(form: SendForm, place: Coordinates, attempt: LiveSendAttempt): Promise<SendProof> {
  // Stays null if no read had an outgoing list; otherwise it holds the last count, even when that
  // proves nothing.
  let afterCount: number | null = null;
  for await (const read of watchForm(form, VERIFY)) {
    if (!read.ok || !read.outgoing) continue;
    const rows = findMatchingTransports(read.outgoing, place, attempt.resources);
    afterCount = rows.length;
    if (afterCount <= attempt.beforeCount) continue;
    // Like transports cannot be told apart, so the longest time left is reported. Rows without a
    // time drop out, and with none left the answer is null, as `Math.max()` of nothing is
    // -Infinity.
    const times = rows.flatMap(({ arrivalInSeconds }) => arrivalInSeconds ?? []);
    return { status: 'sent', afterCount, longestArrivalInSeconds: times.length > 0 ? Math.max(...times) : null };
  }
  return { status: 'unverified', afterCount, longestArrivalInSeconds: null };
}

/**
 * `travel` is spread last, so its times win over equal keys in the refusal; refusals that come
 * before the travel time is known leave it out.
 */
function refuse(refusal: SendRefusal, travel: object = {}): Prepared {
  return { refusal: { ...refusal, ...travel } };
}
