/*
 * Answers the path of a map block with an SVG picture. The handler reads the bounds from the path,
 * refuses sizes out of range, and lets `drawing` paint each field by what `placeAt` finds there.
 */
import { type Html, html } from '../../html.ts';
import { type Handler, notFound } from '../../visit.ts';
import { type Place, placeAt } from './place.ts';

const BLOCK = /(-?\d+)\.(-?\d+)\.(-?\d+)\.(-?\d+)\.png$/;
const MOST_FIELDS = 10;
const BONUS_COLOURS = ['#7a9a4e', '#c77b45', '#8e97a3', '#dbb742'];
const VILLAGE_COLOURS = { own: '#5d9a52', foreign: '#8c6b4a' };

/** One block of the map as a picture, a field one unit wide. */
export const blockPicture: Handler = ({ world, url }) => {
  // Both ends count, hence the + 1 below. A path that does not match leaves all four at 0, which
  // is the single field (0, 0).
  const [left = 0, bottom = 0, right = 0, top = 0] = (BLOCK.exec(url.pathname) ?? []).slice(1).map(Number);
  const width = right - left + 1;
  const height = top - bottom + 1;
  // Reversed bounds give a size below 1. The upper limit keeps a picture to 100 fields.
  if (Math.min(width, height) < 1 || Math.max(width, height) > MOST_FIELDS) return notFound;
  const fields = Array.from({ length: width * height }, (_, index) => {
    const [column, row] = [index % width, Math.floor(index / width)];
    // Rows run downwards while y grows upwards: in the block from (-20, 0) to (-11, 9), index 23
    // is column 3, row 2, thus tile (-17, 7).
    return html`<g transform="translate(${column} ${row})">${drawing(placeAt(world, { x: left + column, y: top - row }), world.player.id)}</g>`;
  });
  const picture = html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">
<rect width="${width}" height="${height}" fill="#b9cda0"/>${fields}</svg>`;
  return { status: 200, headers: { 'content-type': 'image/svg+xml' }, body: picture.markup };
};

function drawing(place: Place, playerId: number): Html {
  const ground = (colour: string) => html`<rect width=".97" height=".97" fill="${colour}"/>`;
  if (place.kind === 'wilderness') return ground('#cfe0b4');
  if (place.kind === 'valley') return html`${ground('#e6dfae')}<circle cx=".5" cy=".5" r=".12" fill="#c9bfa8"/>`;
  if (place.kind === 'village') {
    const colour = VILLAGE_COLOURS[place.owner.id === playerId ? 'own' : 'foreign'];
    return html`${ground('#e6dfae')}<path d="M.2.5.5.2.8.5V.8H.2z" fill="${colour}"/>`;
  }
  const fence = html`<rect x=".06" y=".06" width=".85" height=".85" fill="none" stroke="#8c6b4a" stroke-width=".06"/>`;
  // The first bonus alone picks the colour; the fence marks an occupied oasis.
  return html`${ground(BONUS_COLOURS[place.bonus[0]?.resource ?? 0] ?? '')}${place.owner && fence}`;
}
