/** What part of the world the map shows, and the hand that moves it. */

const RADIUS = 200;
/**
 * Fields along one axis: -200 to 200 with zero counted, so 401.
 */
const SPAN = 2 * RADIUS + 1;
const BLOCK = 10;
/** A hand that moves less has pressed. */
const DRAG_FROM_PX = 5;
const GLIDES_MS = 12_000;
const CONTROLS = '#toolbar, #mapCoordEnter, #minimapContainer, #outline, .innerShadow, .dialog';

/**
 * Brings a coordinate back into the world, whose edges join: 201 becomes -200 and -201 becomes
 * 200. The second remainder is needed because % keeps the sign of a negative number. Fractions
 * survive, so the middle can lie between two tiles.
 */
const wrap = (value) => ((((value + RADIUS) % SPAN) + SPAN) % SPAN) - RADIUS;
/**
 * The shorter signed way between two coordinates, across the edge where that is nearer: from 198
 * to -199 it is 4, not -397.
 */
const delta = (from, to) => {
  const ahead = (((to - from) % SPAN) + SPAN) % SPAN;
  return ahead > RADIUS ? ahead - SPAN : ahead;
};
/** First and last column or row of the block that holds one. The last block is a single field thin. */
const blockOf = (value) => {
  // Blocks are counted from the western or southern edge, not from zero: 37 lies in 30 to 39, and
  // 200 gets the block 200 to 200.
  const first = Math.floor((value + RADIUS) / BLOCK) * BLOCK - RADIUS;
  return [first, Math.min(first + BLOCK - 1, RADIUS)];
};

const MapView = {
  area: null,
  field: { width: 60, height: 60 },
  /** The place in the world under the middle of the area: a whole one where a tile's centre is. */
  middle: { x: 0, y: 0 },
  pictures: new Map(),
  hasPictures: false,
  grip: null,

  open(area) {
    const { x, y, fieldWidth, fieldHeight, picturesAfter } = area.dataset;
    this.area = area;
    this.field = { width: Number(fieldWidth), height: Number(fieldHeight) };
    this.middle = { x: Number(x), y: Number(y) };
    const showPictures = () => {
      this.hasPictures = true;
      this.draw();
    };
    // A missing or zero delay shows the pictures at once. Until they are due, draw does nothing,
    // though the view can already move.
    if (Number(picturesAfter)) setTimeout(showPictures, Number(picturesAfter));
    else showPictures();
  },

  /** Moves the view. The coordinate form always names the tile in its middle. */
  show(x, y) {
    // A new object each time, never a change in place: a grip keeps the middle it began with and
    // measures the whole drag from there.
    this.middle = { x: wrap(x), y: wrap(y) };
    this.draw();
    const tile = this.middleTile();
    document.querySelector('#xCoordInputMap').value = tile.x;
    document.querySelector('#yCoordInputMap').value = tile.y;
    MapTiles.rest();
  },

  middleTile() {
    return this.tileAt({ x: this.area.clientWidth / 2, y: this.area.clientHeight / 2 });
  },

  /** The tile under a point of the area. */
  tileAt({ x, y }) {
    const { clientWidth, clientHeight } = this.area;
    // Whole coordinates are tile centres, hence the half. With 60 pixel fields and the middle at
    // 0, a point 29 pixels to the right is still in column 0 and one at 30 is in column 1. The row
    // is subtracted because the screen counts downwards and the world upwards.
    return {
      x: wrap(Math.floor(this.middle.x + (x - clientWidth / 2) / this.field.width + 0.5)),
      y: wrap(Math.ceil(this.middle.y - (y - clientHeight / 2) / this.field.height - 0.5)),
    };
  },

  tileUnder(event) {
    const { left, top } = this.area.getBoundingClientRect();
    return this.tileAt({ x: event.clientX - left, y: event.clientY - top });
  },

  isFree(element) {
    return this.area.contains(element) && !element.closest(CONTROLS);
  },

  draw() {
    if (!this.hasPictures) return;
    const { clientWidth, clientHeight } = this.area;
    const { width, height } = this.field;
    // Half the area, measured in fields, is how far the view reaches to either side of the middle.
    const columns = this.blocksAround(this.middle.x, clientWidth / 2 / width);
    const rows = this.blocksAround(this.middle.y, clientHeight / 2 / height);
    const shown = new Set();
    for (const [left, right] of columns) {
      for (const [bottom, top] of rows) {
        const address = `/map/block/${left}.${bottom}.${right}.${top}.png`;
        shown.add(address);
        // The half field leads from a tile's centre to its edge: in an area 600 pixels wide with
        // 60 pixel fields and the middle at 0, the block starting at 0 lies at 270. Using delta
        // keeps blocks from beyond the world's edge next to their neighbours.
        Object.assign(this.pictureOf(address).style, {
          left: `${clientWidth / 2 + (delta(this.middle.x, left) - 0.5) * width}px`,
          top: `${clientHeight / 2 - (delta(this.middle.y, top) + 0.5) * height}px`,
          width: `${(right - left + 1) * width}px`,
          height: `${(top - bottom + 1) * height}px`,
        });
      }
    }
    // Pictures that have left the view go from both page and map, so that pictureOf makes a new
    // one when they come back.
    for (const [address, picture] of this.pictures) {
      if (shown.has(address)) continue;
      picture.remove();
      this.pictures.delete(address);
    }
  },

  /** The blocks of one axis that reach into the area. */
  blocksAround(middle, reach) {
    const blocks = new Map();
    // The places run on past the edge and are wrapped one by one: a middle of 199 with a reach of
    // 5 counts 194 to 204 and finds the blocks starting at 190, 200 and -200. The map keeps each
    // block once.
    for (let place = Math.round(middle - reach); place <= Math.round(middle + reach); place++) {
      const block = blockOf(wrap(place));
      blocks.set(block[0], block);
    }
    return [...blocks.values()];
  },

  // One element for each address, so that a redraw only moves the pictures already there.
  pictureOf(address) {
    const known = this.pictures.get(address);
    if (known) return known;
    const picture = Object.assign(new Image(), { className: 'image', draggable: false, alt: '', src: address });
    this.area.prepend(picture);
    this.pictures.set(address, picture);
    return picture;
  },

  /** Follows the hand one to one. */
  drag(event) {
    const [right, down] = [event.clientX - this.grip.x, event.clientY - this.grip.y];
    // Once past the threshold it stays a drag, even when the hand returns to where it began.
    if (!this.grip.moved && Math.hypot(right, down) < DRAG_FROM_PX) return;
    this.grip.moved = true;
    // The movement is noted all the same, so letting go does not count as a press.
    if (this.area.dataset.drag === 'stuck') return;
    const { x, y } = this.grip.middle;
    // The world follows the hand, so the middle goes the other way: 120 pixels to the right on 60
    // pixel fields takes 2 from x. Downwards adds to y, which grows towards the top.
    this.show(x - right / this.field.width, y + down / this.field.height);
  },

  release(event) {
    const { moved } = this.grip;
    const { drag } = this.area.dataset;
    // Tips and requests for tiles are held back while there is a grip, so it has to end before
    // rest is called.
    this.grip = null;
    if (!moved || drag === 'opensDialog') MapTiles.openDialog(this.tileUnder(event));
    if (moved && drag === 'gliding') this.glide();
    MapTiles.rest();
  },

  glide() {
    // 20 steps a second make 0.4 fields, nearly 5 in the whole glide. Each step restarts the wait
    // in MapTiles.rest, so tiles are asked for only when the gliding is over.
    const gliding = setInterval(() => this.show(this.middle.x + 0.02, this.middle.y), 50);
    setTimeout(() => clearInterval(gliding), GLIDES_MS);
  },
};

document.addEventListener('DOMContentLoaded', () => MapView.open(document.querySelector('#mapContainer')));

document.addEventListener('pointerdown', (event) => {
  if (event.button !== 0 || !MapView.isFree(event.target)) return;
  MapView.grip = { x: event.clientX, y: event.clientY, middle: MapView.middle, moved: false };
});
document.addEventListener('pointermove', (event) => {
  // A button let go outside the window may send no pointerup here. The next move without a button
  // then drops the grip, and no dialog opens.
  if (MapView.grip && event.buttons === 0) MapView.grip = null;
  if (MapView.grip) MapView.drag(event);
});
document.addEventListener('pointerup', (event) => {
  if (MapView.grip) MapView.release(event);
});

document.addEventListener('submit', (event) => {
  if (event.target.id !== 'mapCoordEnter') return;
  event.preventDefault();
  // An empty field has to become NaN, since Number('') would be 0 and move the map. Fractions and
  // words are ignored too, while whole numbers beyond the edge are wrapped by show.
  const [x, y] = ['x', 'y'].map((name) => Number(event.target.elements[name].value.trim() || Number.NaN));
  if (Number.isInteger(x) && Number.isInteger(y)) MapView.show(x, y);
});
