import { html } from '../../html.ts';
import { pointOf } from '../../model/map.ts';
import type { Point } from '../../model/types.ts';
import type { Handler, Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';

/** Pixels a field. */
const FIELDS = { plain: [60, 60], far: [30, 30], uneven: [60, 50] } as const;
const PICTURES_AFTER_MS = { shown: 0, late: 3_000 };
const BESIDE = 0.3;

/** The map itself is drawn by its script: `data-` attributes tell it how. */
export const mapPage: Handler = (visit) => {
  const { pictures, zoom, middle, drag, data } = visit.states.map;
  const { x, y } = middleOf(visit);
  const [width, height] = FIELDS[zoom];
  return framed(visit, {
    contentClass: 'map',
    files: ['map.css', 'mapView.js', 'mapTiles.js'],
    content: html`<div id="mapContainer" data-x="${middle === 'onTile' ? x : x + BESIDE}" data-y="${y}" data-field-width="${width}" data-field-height="${height}" data-pictures-after="${PICTURES_AFTER_MS[pictures]}" data-drag="${drag}" data-asks="${data === 'never' || data === 'scarce' ? data : 'always'}">
  <div class="innerShadow" style="top:0"></div><div class="innerShadow" style="bottom:0"></div>
  <div id="toolbar"></div>
  <div id="minimapContainer"></div>
  <form id="mapCoordEnter">
    <label>X <input type="text" id="xCoordInputMap" name="x" value="${x}"></label>
    <label>Y <input type="text" id="yCoordInputMap" name="y" value="${y}"></label>
    <button type="submit">OK</button>
  </form>
</div>
<div id="mapTip" hidden></div>`,
  });
};

/** A link may name a tile, by its coordinates or by its id; else it is the active village. */
function middleOf({ village, query }: Visit): Point {
  if (query.has('d')) return pointOf(Number(query.get('d')));
  return query.has('x') ? { x: Number(query.get('x')), y: Number(query.get('y')) } : village;
}
