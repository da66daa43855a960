/*
 * Reads a posted troop form and leads it through two steps. A first post carries no action and
 * gets a confirmation form whose fresh id is kept in the session; the second names that id in its
 * action and sends the troops. Both go through sendingOf and obstacleToSending, so a confirmation
 * is checked against the world as it is by then. A reason against the sending leads back to the
 * send form.
 */
import type { Html } from '../../html.ts';
import { refuse } from '../../model/refusal.ts';
import { obstacleToSending, type Sending, sendTroops } from '../../model/sending.ts';
import { newId } from '../../model/time.ts';
import { addTroops, UNIT_KEYS, type UnitKey } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';
import { confirmForm } from './confirmForm.ts';
import { EVENT_TYPES, sendForm } from './sendForm.ts';

const EXTRA_TROOPS = { t1: 5 };

/** Answers a posted form: the form again with a reason, the question whether it is right, or null when all is sent. */
export function takeSending(visit: Visit): Html | null {
  const { world, village, session, states, form } = visit;
  const action = form.get('action');
  // The two forms name their counts differently: troop[t1] on the first, troops[0][t1] on the
  // confirmation.
  const sending = sendingOf(visit, action ? (key) => `troops[0][${key}]` : (key) => `troop[${key}]`);
  const refusal =
    states.rallyPoint.sending === 'refused' && !action
      ? 'This player is under protection.'
      : sending
        ? obstacleToSending(world, village, sending)
        : 'Choose a target.';
  if (refusal) refuse(world, village, 'troops', refusal);
  if (!sending || refusal) return sendForm(visit, refusal ?? undefined);
  if (!action) {
    session.sendForm = newId(world);
    const extra = states.rallyPoint.confirmedTroops === 'extra' ? EXTRA_TROOPS : {};
    return confirmForm(visit, { ...sending, troops: addTroops(sending.troops, extra) }, session.sendForm);
  }
  if (action !== `troopsSend/${village.id}/${session.sendForm}`) refuse(world, village, 'troops', 'form used up');
  else if (states.rallyPoint.confirming === 'ignored') refuse(world, village, 'troops', 'ignored');
  else sendTroops(world, village, sending);
  // Dropping the id uses the form up: the same confirmation posted again no longer matches.
  delete session.sendForm;
  return null;
}

/** What a form asks for. A village may be named instead of its coordinates. */
function sendingOf({ world, form }: Visit, fieldOf: (key: UnitKey) => string): Sending | null {
  const kind = EVENT_TYPES.find(({ value }) => value === form.get('eventType'))?.kind;
  const x = form.get('x');
  const y = form.get('y');
  const name = form.get('villageName')?.toLowerCase();
  const named = [...world.villages, ...world.tiles].find(
    (place) => 'name' in place && place.name.toLowerCase() === name,
  );
  // Coordinates win over a name. They are tested as strings, so "0" counts as given.
  const to = x && y ? { x: Number(x), y: Number(y) } : named && { x: named.x, y: named.y };
  // Counts come out whole and never negative: "7.9" gives 7, while "-3", "abc" and a missing field
  // give 0.
  const counts = UNIT_KEYS.map((key) => [key, Math.max(0, Math.floor(Number(form.get(fieldOf(key))) || 0))]);
  return kind && to ? { kind, to, troops: Object.fromEntries(counts) } : null;
}
