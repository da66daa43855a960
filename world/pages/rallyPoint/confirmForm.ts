/*
 * Renders the second form of sending troops, with the target, its owner, the arrival and, for
 * scouts, a choice of what to look at. The whole order travels along in hidden fields, so posting
 * them back repeats it in full. The action field among them is what tells this form from the first
 * one, which goes to the same address without it.
 */
import { clockTime, duration, type Html, html } from '../../html.ts';
import { areScouts } from '../../model/battles.ts';
import { placeName, tileAt } from '../../model/map.ts';
import { travelMs } from '../../model/movements.ts';
import type { Sending } from '../../model/sending.ts';
import { UNIT_KEYS } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';
import { EVENT_TYPES, SEND_ADDRESS } from './sendForm.ts';

const SCOUT_TARGETS = ['Resources and troops', 'Defences and troops'];

/** Shows once more what is about to be sent. The number in its `action` makes it good for one use. */
export function confirmForm({ world, village }: Visit, { kind, to, troops }: Sending, number: number): Html {
  const { tribe, id: playerId, name: playerName } = world.player;
  const eventType = EVENT_TYPES.find((type) => type.kind === kind);
  const target = placeName(world, to);
  const tile = tileAt(world, to);
  // No tile at the target means one of the player's own places, so the player is named as owner. A
  // tile without an owner leads to Nature further down.
  const owner = tile ? 'owner' in tile && tile.owner : { id: playerId, name: playerName };
  const travels = travelMs(world, tribe, troops, village, to);
  // Fixed when the form is drawn: a form left open keeps showing the arrival as of that moment.
  const arrivesAt = world.now + travels;
  const hidden = (name: string, value: string | number) => html`
    <input type="hidden" name="${name}" value="${value}">`;
  const scouting = areScouts({ tribe, troops });
  // These radio buttons share their name with an empty hidden field that stands earlier in the
  // form, so a browser submits both, the empty one first.
  const scoutTargets = html`
      <tbody class="options"><tr><td>${SCOUT_TARGETS.map(
        (text, index) => html`
        <label><input type="radio" class="radio" name="troops[0][scoutTarget]" value="${index + 1}" ${index === 0 && 'checked'}> ${text}</label>`,
      )}
      </td></tr></tbody>`;
  // The travel time is rounded up and the arrival down to whole seconds: 90,500 ms of travel shows
  // as 91 seconds, while an arrival at 90,500 ms gives the value 90.
  return html`<div class="a2b">
  <form id="troopSendForm" method="post" action="${SEND_ADDRESS}">${[
    hidden('action', `troopsSend/${village.id}/${number}`),
    hidden('eventType', eventType?.value ?? ''),
    hidden('x', to.x),
    hidden('y', to.y),
    hidden('redeployHero', ''),
    hidden('troops[0][villageId]', village.id),
    UNIT_KEYS.map((key) => hidden(`troops[0][${key}]`, troops[key] ?? 0)),
    scouting && hidden('troops[0][scoutTarget]', ''),
  ]}
    <table id="short_info"><tbody>
      <tr><td>Target: <a href="/karte.php?x=${to.x}&amp;y=${to.y}">${target}</a></td></tr>
      <tr><td>Owner: ${owner ? html`<a href="/profile/${owner.id}">${owner.name}</a>` : html`<strong>Nature</strong>`}</td></tr>
    </tbody></table>
    <table class="troop_details">
      <thead><tr><td class="role">${village.name}</td><td class="troopHeadline">${eventType?.name}: ${target}</td></tr></thead>${scouting && scoutTargets}
      <tbody class="infos"><tr><th>Arrival</th><td>in <span id="in">${duration(Math.ceil(travels / 1000))}</span> at <span id="at" value="${Math.floor(arrivesAt / 1000)}">${clockTime(arrivesAt, { withSeconds: true })}</span></td></tr></tbody>
    </table>
    <button type="submit" id="confirmSendTroops">Confirm</button>
  </form>
</div>`;
}
