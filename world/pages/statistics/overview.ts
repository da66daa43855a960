/*
 * Builds the overview table with one row a village: attacks under way, buildings in progress,
 * troops in training and merchants. Each cell links into the village it speaks of by its newdid.
 * The counts stand in the alt texts of the images, not in visible text. The state rows can take
 * away the village's id or a whole cell.
 */
import { html } from '../../html.ts';
import { buildingOf, isField } from '../../model/buildings.ts';
import { attacksOn } from '../../model/movements.ts';
import { merchantsOf } from '../../model/trade.ts';
import type { Village } from '../../model/types.ts';
import { unitClass, unitOf } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';

/** What goes on in every village. */
export function overviewTable(visit: Visit) {
  const { world, states } = visit;
  const { tribe } = world.player;
  const row = (village: Village) => {
    const { id, name } = village;
    const attacks = attacksOn(world, village).length;
    const merchants = merchantsOf(world, village);
    // The slot decides the link: orders on resource fields lead to dorf1, those for buildings to
    // dorf2.
    const building = village.orders.map(
      (order) =>
        html`<a href="/${isField(order.slotId) ? 'dorf1' : 'dorf2'}.php?newdid=${id}"><img class="bau" alt="${buildingOf(order.gid).name}"></a>`,
    );
    // The number is what is still to come: of 5 ordered with 2 finished, the text says 3x.
    const training = village.training.map(
      ({ gid, unit, count, finished }) =>
        html`<a href="/build.php?newdid=${id}&amp;gid=${gid}"><img class="unit ${unitClass(tribe, unit)}" alt="${count - finished}x ${unitOf(tribe, unit).name}"></a>`,
    );
    const attackLink = html`<a href="/build.php?newdid=${id}&amp;gid=16&amp;tt=1&amp;filter=1&amp;subfilters=1"><img class="att1" alt="${attacks}x Attack"></a>`;
    // Without the building cell the later cells move one column to the left, as the header keeps
    // its five headings. In the noVillage state just the link on the name loses its id; the other
    // links keep it.
    return html`
    <tr${village === visit.village && html` class="hl"`}>
      <td class="vil"><a href="/dorf1.php${states.statistics.rows !== 'noVillage' && `?newdid=${id}`}">${name}</a></td>
      <td class="att">${attacks > 0 ? attackLink : html`<span class="none">-</span>`}</td>
      ${states.statistics.rows !== 'cellMissing' && html`<td class="bui">${building}</td>`}
      <td class="tro">${training}</td>
      <td class="tra"><a href="/build.php?newdid=${id}&amp;gid=17">${merchants.free}/${merchants.all}</a></td>
    </tr>`;
  };
  return html`<table id="overview">
  <thead><tr><th>Village</th><th>Attacks</th><th>Building</th><th>Troops</th><th>Merchants</th></tr></thead>
  <tbody>${world.villages.map(row)}
  </tbody>
</table>`;
}
