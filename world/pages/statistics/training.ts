/*
 * Builds the table of training times, one row a village and one column a building, each cell
 * linking to that building in that village.
 */
import { duration, type Html, html, secondsUntil } from '../../html.ts';
import { levelOf } from '../../model/buildings.ts';
import type { Village } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';

/**
 * Building gids in column order; headings and cells both follow this list.
 */
const TRAINING_BUILDINGS = [19, 20, 21];

/** How long barracks, stable and workshop of every village are still busy. */
export function trainingTable(visit: Visit): Html {
  const { world } = visit;
  const cell = (village: Village, gid: number) => {
    // The last order of a building stands for its whole queue, which holds as long as orders are
    // kept in the order they end. No order leaves undefined and shows the dot.
    const busyUntil = village.training.filter((order) => order.gid === gid).at(-1)?.endsAt;
    const state = busyUntil
      ? html`<span class="duration">${duration(secondsUntil(busyUntil, world.now))}</span>`
      : html`<span class="dot"></span>`;
    // Level 0 means the building is not there, so the cell gets no link.
    if (levelOf(village, gid) === 0) return html`<td><span class="none"></span></td>`;
    return html`<td><a href="/build.php?newdid=${village.id}&amp;gid=${gid}">${state}</a></td>`;
  };
  return html`<table class="under_progress">
  <tr><th>Village</th>${TRAINING_BUILDINGS.map((gid) => html`<th><i class="type${gid}"></i></th>`)}</tr>${world.villages.map(
    (village) => html`
  <tr${village === visit.village && html` class="hl"`}>
    <td class="villageName"><a href="/dorf1.php?newdid=${village.id}">${village.name}</a></td>
    ${TRAINING_BUILDINGS.map((gid) => cell(village, gid))}
  </tr>`,
  )}
</table>`;
}
