/*
 * Shows the village centre: building slots in a grid, with the wall around them in two halves.
 * Slots and wall halves differ only in place and path, and both end in wrapper, which decides
 * between an empty slot and a building and sets the link and the shape's handler. The states for
 * slots, shapes and wall alter what is handed to it or what it writes.
 */
import { type Html, html, late } from '../../html.ts';
import { buildings, isField, RALLY_POINT_SLOT, topLevel, WALL_SLOT } from '../../model/buildings.ts';
import type { Slot } from '../../model/types.ts';
import type { Handler, Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';
import { movementsBox } from './boxes.ts';
import { queueList } from './queue.ts';

type Place = { left: number; top: number; width: number; height: number };

const COLUMNS = 5;
const WIDTH = 80;
const HEIGHT = 66;
const FIRST_PLACE = { left: 120, top: 98 };
const RALLY_POINT_PLACE = { left: 280, top: 362 };
const WALL_PLACE: Place = { left: 0, top: 0, width: 640, height: 460 };
/** The lower and the upper half of the ring, each with the place of its level. */
const WALL_HALVES = [
  { path: 'M10,230A310,220 0 0 0 630,230H612A292,202 0 0 1 28,230Z', level: 'left:190px;top:390px' },
  { path: 'M10,230A310,220 0 0 1 630,230H612A292,202 0 0 0 28,230Z', level: 'left:308px;top:44px' },
];
/**
 * The grid counts from this id: slot 26 has index 7, so column 2 and row 1, which gives left 280
 * and top 164.
 */
const FIRST_BUILDING_SLOT = 19;
const LATE_MS = 2_000;
/** How far a shape reaches over its left neighbour. */
const REACH = { apart: 0, reaching: 10, coveringHalf: 42, coveringAll: 60 };

export const villageCentre: Handler = (visit) => {
  const [lower, upper] = WALL_HALVES.map((half) => wall(visit, half));
  // The wall is taken out here because it is drawn apart, once for each half.
  const slots = visit.village.slots.filter(({ id }) => !isField(id) && id !== WALL_SLOT);
  const shown = visit.states.village.slots === 'oneMissing' ? slots.slice(1) : slots;
  const unknown = visit.states.village.slots === 'unknownSlot' && slot(visit, { id: WALL_SLOT + 1, gid: 0, level: 0 });
  // The lower half of the wall comes before the slots in the document and the upper half after
  // them. This local name hides the imported buildings function within this handler.
  const buildings = html`${lower}${shown.map((each) => slot(visit, each))}${unknown}${upper}`;
  const { content } = visit.states.village;
  return framed(visit, {
    bodyClass: 'village2',
    contentClass: 'village2',
    content: html`<div id="villageContent">${content === 'late' ? late(LATE_MS, buildings) : content === 'ready' && buildings}
</div>
${movementsBox(visit)}
${queueList(visit)}`,
  });
};

function slot(visit: Visit, { id, gid, level }: Slot): Html {
  const reach = REACH[visit.states.village.shapes];
  const place = { ...placeOf(id), width: WIDTH, height: HEIGHT };
  // The left edge moves by reach while the right edge stays at 78. With 42 the path starts at -40
  // and is 118 wide, so it covers 38 of the 76 pixels of its left neighbour's shape.
  const path = `M${2 - reach},2h${WIDTH - 4 + reach}v${HEIGHT - 4}h-${WIDTH - 4 + reach}z`;
  return wrapper(visit, { id, gid, level }, place, { path });
}

function wall(visit: Visit, half: (typeof WALL_HALVES)[number]): Html | null {
  // Reads by position, so the slots must lie in the order of their ids, from 1 and without gaps.
  // Without that slot neither half is drawn.
  const slot = visit.village.slots[WALL_SLOT - 1];
  if (!slot) return null;
  // Compares by identity, which works because map hands over the very objects of WALL_HALVES. A
  // wall of level 4 then shows 5 on the lower half and 4 on the upper.
  const differs = visit.states.village.slots === 'wallLevelsDiffer' && half === WALL_HALVES[0];
  return wrapper(visit, { ...slot, level: slot.level + (differs ? 1 : 0) }, WALL_PLACE, {
    path: half.path,
    levelPlace: half.level,
  });
}

/** One slot: its link with the finished level, and the shape that takes presses. */
function wrapper(
  { village, states }: Visit,
  { id, gid, level }: Slot,
  { left, top, width, height }: Place,
  { path, levelPlace }: { path: string; levelPlace?: string },
): Html {
  // A building at level 0 counts as empty only in the empty state; otherwise it gets a normal link
  // with level 0 and its gid.
  const isEmpty = gid === 0 || (level === 0 && states.village.newBuilding === 'empty');
  const address = isEmpty ? `/build.php?id=${id}` : `/build.php?id=${id}&gid=${gid}`;
  const handler = html`onclick="window.location.href='${address}'"`;
  const isWall = id === WALL_SLOT;
  const isBuilt = village.orders.some(({ slotId }) => slotId === id);
  const isTop = !isEmpty && level >= topLevel(village, gid);
  const link = isEmpty
    ? html`<a class="emptyBuildingSlot" data-aid="${id}" href="${address}"></a>`
    : html`<a class="level${isBuilt && ' underConstruction'}${isTop && ' maxLevel'}" data-aid="${id}" data-level="${level}" href="${address}"${levelPlace && html` style="${levelPlace}"`}>${level}</a>`;
  // Only the wall's shape loses the gid from its address here; the link keeps it.
  const pathHandler =
    isWall && states.village.wall === 'handlerWithoutType'
      ? html`onclick="window.location.href='/build.php?id=${id}'"`
      : handler;
  return html`
  <div class="buildingSlot${isEmpty && ' emptyBuildingSlot'}" data-aid="${id}" data-gid="${isEmpty ? 0 : gid}" data-name="${buildings().get(gid)?.name}" style="left:${left}px;top:${top}px;width:${width}px;height:${height}px" ${isWall && states.village.wall === 'handlerOnWrapper' && handler}>
    ${link}
    <svg class="buildingShape" viewBox="0 0 ${width} ${height}"><g><path d="${path}" ${pathHandler}></path></g></svg>
  </div>`;
}

function placeOf(id: number): { left: number; top: number } {
  // Ids from the rally point's upwards share this one place instead of running on in the grid.
  if (id >= RALLY_POINT_SLOT) return RALLY_POINT_PLACE;
  const index = id - FIRST_BUILDING_SLOT;
  return {
    left: FIRST_PLACE.left + (index % COLUMNS) * WIDTH,
    top: FIRST_PLACE.top + Math.floor(index / COLUMNS) * HEIGHT,
  };
}
