/*
 * Renders the info boxes beside a village: movements with their next arrival, net production an
 * hour, and the troops present. Each function reads the visit and returns markup on its own. The
 * movements box is the one that depends on states, which can drop it or switch its wording to
 * German.
 */
import { amount, countdown, type Html, html, secondsUntil } from '../../html.ts';
import { attacksOn, incoming, outgoing } from '../../model/movements.ts';
import { netProductionOf } from '../../model/stock.ts';
import type { Movement } from '../../model/types.ts';
import { presentUnits, unitClass, unitOf } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';

/**
 * Looked up by position, so the order must match that of the production values; the first also
 * gets the icon class r1.
 */
const RESOURCES = ['Lumber', 'Clay', 'Iron', 'Crop'];
const OVERVIEW = '/build.php?gid=16&tt=1';

/** One row a kind of movement, with the next arrival. */
export function movementsBox({ world, village, states }: Visit): Html | null {
  if (states.village.movements === 'missing') return null;
  const attacks = attacksOn(world, village);
  const row = (icon: string, address: string, singular: string, movements: readonly Movement[]) => {
    // The first movement is taken as the next to arrive, so the lists must come sorted by arrival.
    // An empty list gives no row.
    const [next] = movements;
    if (!next) return null;
    const count = movements.length;
    const word = states.village.movements === 'otherLanguage' ? 'Angriffe' : count === 1 ? singular : `${singular}s`;
    // The span's class is the first and last letter of the icon: att1 gives a1, def2 gives d2,
    // adventure gives ae.
    return html`
  <tr><td class="typ"><a href="${address}"><img class="${icon}" alt=""></a></td>
      <td><div class="mov"><span class="${icon[0]}${icon.slice(-1)}">${count} ${word}</span></div><div class="dur_r">in ${countdown(secondsUntil(next.arrivesAt, world.now))} hrs.</div></td></tr>`;
  };
  // Whatever comes in and is not an attack counts as reinforcement, returning troops too. The
  // comparison is by identity, so attacksOn and incoming have to give the same objects.
  const helpers = incoming(world, village).filter((one) => !attacks.includes(one));
  const leaving = outgoing(world, village);
  const sentTo = (...kinds: Movement['kind'][]) => leaving.filter(({ kind }) => kinds.includes(kind));
  return html`<div class="villageInfobox movements"><table id="movements"><tbody>
  <tr><th class="troopMovements" colspan="2">Incoming troops:</th></tr>${[
    row('att1', `${OVERVIEW}&filter=1&subfilters=1`, 'Attack', attacks),
    row('def1', `${OVERVIEW}&filter=1`, 'Reinforcement', helpers),
  ]}
  <tr><th class="troopMovements" colspan="2">Outgoing troops:</th></tr>${[
    row('att2', `${OVERVIEW}&filter=2`, 'Attack', sentTo('attack', 'raid')),
    row('def2', `${OVERVIEW}&filter=2`, 'Reinforcement', sentTo('support')),
    row('adventure', '/hero/adventures', 'Adventure', sentTo('adventure')),
  ]}
</tbody></table></div>`;
}

export function productionBox({ world, village }: Visit): Html {
  const rows = netProductionOf(world, village).map(
    (value, index) => html`
  <tr><td class="ico"><i class="r${index + 1}"></i></td><td class="res">${RESOURCES[index]}:</td><td class="num">${amount(value)}</td></tr>`,
  );
  return html`<div class="villageInfobox production"><table id="production"><tbody>${rows}
</tbody></table></div>`;
}

/** All who stand in the village, guests included. */
export function troopsBox({ world, village }: Visit): Html {
  // The village's own troops come first, then each group of guests with its own tribe, which picks
  // the icons and names. Groups are not added up, so the same unit can appear in several rows.
  const groups = [{ tribe: world.player.tribe, troops: village.troops }, ...village.guests];
  const rows = groups.flatMap(({ tribe, troops }) =>
    presentUnits(troops).map(
      ([key, count]) => html`
  <tr><td class="ico"><img class="unit ${unitClass(tribe, key)}" alt=""></td><td class="num">${amount(count)}</td><td class="un">${unitOf(tribe, key).name}</td></tr>`,
    ),
  );
  // Stands in when no group has any unit present, so that the table is not left empty.
  const nobody = html`<tr><td class="noTroops" colspan="3">none</td></tr>`;
  return html`<div class="villageInfobox units"><table id="troops"><tbody>${rows.length > 0 ? rows : nobody}
</tbody></table></div>`;
}
