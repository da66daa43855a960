/*
 * Shows the resource fields of a village as a grid, followed by the boxes and the building queue.
 * Each field appears twice over the same places: as a link with its level, and as an SVG shape
 * that opens the same address. The content state decides whether the grid comes at once, late or
 * not at all.
 */
import { type Html, html, late } from '../../html.ts';
import { isField } from '../../model/buildings.ts';
import type { Handler, Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';
import { movementsBox, productionBox, troopsBox } from './boxes.ts';
import { queueList } from './queue.ts';

/**
 * Six columns of 100 and three rows of 90 give the 600 by 270 written out in the viewBox, which
 * must change along with these.
 */
const COLUMNS = 6;
const WIDTH = 100;
const HEIGHT = 90;
const LATE_MS = 2_000;

export const resourceView: Handler = (visit) => {
  const { content, production, troops } = visit.states.village;
  const fields = fieldMap(visit);
  return framed(visit, {
    bodyClass: 'village1',
    contentClass: 'village1',
    content: html`${content === 'late' ? late(LATE_MS, fields) : content === 'ready' && fields}
${movementsBox(visit)}
${production === 'shown' && productionBox(visit)}
${troops === 'shown' && troopsBox(visit)}
${queueList(visit)}`,
  });
};

function fieldMap({ village }: Visit): Html {
  // Ids count from 1, hence id - 1: field 8 gets column 1 and row 1, so left 100 and top 90, and
  // its link sits at 136, 121.
  const fields = village.slots
    .filter(({ id }) => isField(id))
    .map(({ id, gid, level }) => {
      const isBuilt = village.orders.some(({ slotId }) => slotId === id);
      return {
        id,
        gid,
        level,
        isBuilt,
        left: ((id - 1) % COLUMNS) * WIDTH,
        top: Math.floor((id - 1) / COLUMNS) * HEIGHT,
        address: `/build.php?id=${id}&gid=${gid}`,
      };
    });
  return html`<div id="resourceFieldContainer">${fields.map(
    ({ id, gid, level, isBuilt, left, top, address }) => html`
  <a class="resourceField gid${gid} level${level}${isBuilt && ' underConstruction'}" data-aid="${id}" data-gid="${gid}" href="${address}" style="left:${left + 36}px;top:${top + 31}px">${level}</a>`,
  )}
  <svg class="resourceField" viewBox="0 0 600 270">${fields.map(
    ({ id, left, top, address }) => html`
    <path class="buildingSlot${id}" d="M${left},${top}h${WIDTH}v${HEIGHT}h-${WIDTH}z" onclick="window.location.href='${address}'"></path>`,
  )}
  </svg>
</div>`;
}
