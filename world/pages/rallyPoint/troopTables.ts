/*
 * Renders the tables of troops that are on their way, stand at home or came as guests. Icons and
 * counts are separate rows, both built by walking UNIT_KEYS, and that shared order puts a count
 * under its icon. The headline cells span a fixed 11 columns, so a longer or shorter list of units
 * needs a change there too. A hostile movement skips both rows and shows a single question mark.
 */
import { amount, clockTime, coordinates, countdown, type Html, html, secondsUntil } from '../../html.ts';
import { isAt, mapId, placeName } from '../../model/map.ts';
import { isAttack } from '../../model/movements.ts';
import type { Guests, Movement, Point, Tribe, Troops, Village } from '../../model/types.ts';
import { UNIT_KEYS, unitClass, unitOf } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';

const KINDS = {
  attack: { className: 'Attack', title: 'Attack on' },
  raid: { className: 'Raid', title: 'Raid on' },
  support: { className: 'Supply', title: 'Reinforcement for' },
  return: { className: 'Return', title: 'Return from' },
  adventure: { className: 'Adventure', title: 'Adventure near' },
} as const;

/** Troops on their way. Nobody sees who comes with a foreign attack, but it can be marked. */
export function movementTable({ world, village }: Visit, movement: Movement): Html {
  const { id, kind, homeId, from, to, tribe, troops, arrivesAt } = movement;
  const { className, title } = KINDS[kind];
  const comesHome = kind === 'return';
  // Both must hold: the movement has no homeId and it is an attack. For anything else the troops
  // are listed openly.
  const isHostile = homeId === null && isAttack(movement);
  const link = (point: Point, text: string) => html`<a href="/karte.php?d=${mapId(point)}">${text}</a>`;
  // On a return the troops' home is where they are going. Coming back from B to A, from is B and
  // to is A, so A stands as home and the headline reads "Return from B".
  const [home, goal] = comesHome ? [to, from] : [from, to];
  const mark = html`
        <a class="markAttack" href="#" onclick="markAttackSymbol(${id}); return false;"></a>`;
  // Direction and kind join into one class: a raid bound for this village gets inRaid, one that
  // leaves it outRaid, and its own troops coming back inReturn.
  return html`
  <table class="troop_details ${isAt(to, village) ? 'in' : 'out'}${className}">
    <thead><tr>
      <td class="role">${link(home, placeName(world, home))}</td>
      <td class="troopHeadline" colspan="11">${isHostile && mark}
        ${link(goal, `${title} ${placeName(world, goal)}`)}
      </td>
    </tr></thead>${
      isHostile
        ? html`
    <tbody class="units"><tr><th class="coords">${coordinates(home)}</th><td colspan="11">?</td></tr></tbody>`
        : unitRows(tribe, troops, home)
    }
    <tbody class="infos"><tr>
      <th>Arrival</th>
      <td colspan="11">
        in ${countdown(secondsUntil(arrivesAt, world.now))}
        <span class="at">at ${clockTime(arrivesAt, { withSeconds: true })}</span>
      </td>
    </tr></tbody>
  </table>`;
}

/**
 * The count row is taken from troopsAtHome, so the whole table and the row renewed alone share the
 * same markup and id.
 */
export function ownTroops({ world, village }: Visit): Html {
  return html`
  <table class="troop_details" data-did="${village.id}" data-ort="${village.id}">
    <thead><tr><td class="role"><a href="/karte.php?d=${mapId(village)}">${village.name}</a></td><td class="troopHeadline" colspan="11">Own troops</td></tr></thead>
    ${iconRow(world.player.tribe)}
    <tbody class="units last">${troopsAtHome(village)}</tbody>
  </table>`;
}

/** The one row an open page renews when troops come home. */
export const troopsAtHome = ({ troops }: Village): Html =>
  html`<tr id="unitRowAtTown"><th>Troops</th>${counts(troops)}</tr>`;

/**
 * The guests' home is looked up by its coordinates among villages and tiles. Its id goes into
 * data-did if it has one, while data-ort names the village where the guests stand.
 */
export function guestTable({ world, village }: Visit, { from, tribe, troops }: Guests): Html {
  const home = [...world.villages, ...world.tiles].find((place) => isAt(place, from));
  return html`
  <table class="troop_details" data-did="${home && 'id' in home && home.id}" data-ort="${village.id}">
    <thead><tr><td class="role"><a href="/karte.php?d=${mapId(from)}">${placeName(world, from)}</a></td><td class="troopHeadline" colspan="11">Reinforcement</td></tr></thead>${unitRows(tribe, troops, from)}
  </table>`;
}

const unitRows = (tribe: Tribe, troops: Troops, home: Point): Html => html`
    ${iconRow(tribe, home)}
    <tbody class="units last"><tr><th>Troops</th>${counts(troops)}</tr></tbody>`;

const iconRow = (tribe: Tribe, home?: Point): Html =>
  html`<tbody class="units"><tr><th class="coords">${home && coordinates(home)}</th>${UNIT_KEYS.map((key) => html`<td><img class="${unitClass(tribe, key)}" alt="" title="${unitOf(tribe, key).name}"></td>`)}</tr></tbody>`;

/**
 * A unit that is absent from the troops still gets a cell with 0, or the later counts would slip
 * under the wrong icons.
 */
const counts = (troops: Troops): Html[] =>
  UNIT_KEYS.map((key) => html`<td class="unit">${troops[key] ? amount(troops[key]) : 0}</td>`);
