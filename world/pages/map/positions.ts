/*
 * Answers the map's request for the tiles around a point with JSON, whose text holds keys like
 * `{k.owner}` for the page to translate. `around` lists the points, and `tileData` joins heading,
 * owner and text lines for each from its `Place`. The switch `states.map.data` then decides
 * whether the answer goes out whole, late, failing or altered.
 */
import { amount, clockTime, coordinates, type Html, html } from '../../html.ts';
import { wrap } from '../../model/map.ts';
import type { Point, World } from '../../model/types.ts';
import { presentUnits, unitClass } from '../../model/units.ts';
import { data, type Handler } from '../../visit.ts';
import { type Oasis, type Place, placeAt } from './place.ts';

const COLUMNS = 11;
const ROWS = 9;
/** Longer than anybody waits for it. */
const LATE_MS = 8_000;
const NATURE = 4;

/** What the map asks for while the pointer rests on it: the tiles around its middle, in words the page translates. */
export const mapPositions: Handler = ({ world, form, states }) => {
  const state = states.map.data;
  const tiles = around({ x: Number(form.get('x')), y: Number(form.get('y')) }).map((point) => tileData(world, point));
  const [first] = tiles;
  if (state === 'failing') return { ...data({}), status: 500 };
  if (state === 'noTiles') return data({});
  if (state === 'tileTwice') return data({ tiles: [...tiles, first] });
  // The first tile keeps its position but takes the second one's text, coordinates line included,
  // so the two contradict each other.
  if (state === 'otherCoordinates') return data({ tiles: [{ ...first, text: tiles[1]?.text }, ...tiles.slice(1)] });
  return { ...data({ tiles }), ...(state === 'late' && { delayMs: LATE_MS }) };
};

/**
 * Row by row from the top left: around (0, 0), index 0 is (-5, 4) and index 98 is (5, -4).
 * Wrapping each value carries the view across the edges of the world.
 */
const around = ({ x, y }: Point): Point[] =>
  Array.from({ length: COLUMNS * ROWS }, (_, index) => ({
    x: wrap(x - (COLUMNS - 1) / 2 + (index % COLUMNS)),
    y: wrap(y + (ROWS - 1) / 2 - Math.floor(index / COLUMNS)),
  }));

function tileData(world: World, position: Point) {
  const place = placeAt(world, position);
  // The coordinates come first for every kind of place; whoever reads the lines can count on that.
  const lines = [html`<span class="coordinates">${coordinates(position)}</span>`, ...linesOf(place)];
  return {
    position,
    ...headOf(place),
    ...('owner' in place && place.owner && { uid: place.owner.id, aid: place.owner.allianceId }),
    text: lines.map(({ markup }) => markup).join('<br />'),
  };
}

/**
 * An oasis has -1 as its `did`, a village its id; valleys and wilderness have no `did` at all.
 */
function headOf(place: Place): { title: string; did?: number } {
  if (place.kind === 'oasis') return { title: place.owner ? '{k.bt}' : '{k.fo}', did: -1 };
  if (place.kind === 'village') return { title: `{k.dt} ${place.name}`, did: place.id };
  return { title: place.kind === 'valley' ? `{k.vt} {k.f${place.fields}}` : 'Wilderness' };
}

function linesOf(place: Place): Html[] {
  const owner = 'owner' in place && place.owner ? [html`{k.owner} ${place.owner.name}`] : [];
  return place.kind === 'oasis' ? [...owner, ...oasisLines(place)] : owner;
}

function oasisLines({ bonus, animals, lastRaid }: Oasis): Html[] {
  // Only units that are present get a line, and without any the heading `{k.animals}` goes too.
  const herd = presentUnits(animals).map(
    ([key, count]) => html`<i class="unit ${unitClass(NATURE, key)}"></i><span class="value ">${count}</span>`,
  );
  return [
    ...bonus.map(({ resource, percent }) => html`{a:r${resource + 1}} {a.r${resource + 1}} ${percent}%`),
    ...(herd.length > 0 ? [html`{k.animals}`, ...herd] : []),
    ...(lastRaid
      ? [
          html`{b:ri1} ${raidTime(lastRaid.at)} {b.ri1}`,
          html`{b:bi2} ${amount(lastRaid.loot)}/${amount(lastRaid.couldCarry)}`,
        ]
      : []),
  ];
}

/** `05.03.26, 14:05` */
const raidTime = (at: number): string =>
  `${new Date(at).toLocaleDateString('de-DE', { day: '2-digit', month: '2-digit', year: '2-digit' })}, ${clockTime(at)}`;
