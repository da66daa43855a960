/** What the page knows of the tiles: asked for while the pointer rests on the map, shown beside it. */

const REST_MS = 250;
/** How far the asked tiles reach from the one in the middle. */
const REACH = { columns: 5, rows: 4 };
/** The tiles' texts come with keys in place of words. */
const WORDS = {
  'k.fo': 'Unoccupied oasis',
  'k.bt': 'Occupied oasis',
  'k.vt': 'Abandoned valley',
  'k.owner': 'Owner:',
  'k.animals': 'Animals:',
  'a.r1': 'Lumber',
  'a.r2': 'Clay',
  'a.r3': 'Iron',
  'a.r4': 'Crop',
  'b:ri1': 'Last raid:',
  'b:bi2': 'Loot:',
};
const inWords = (text) => text.replace(/\{([^}]+)\}/g, (_, key) => WORDS[key] ?? '');

const MapTiles = {
  known: new Map(),
  /** Where the pointer was last seen on a free point of the map. */
  pointer: null,
  resting: undefined,
  isAsking: false,
  isOpening: false,

  tileOf: ({ x, y }) => MapTiles.known.get(`${x}|${y}`),

  /** Pointer or map have just moved. */
  rest() {
    clearTimeout(this.resting);
    if (this.pointer) this.resting = setTimeout(() => this.ask(), REST_MS);
  },

  async ask() {
    if (this.isAsking || MapView.grip || !this.pointer || !this.lacksTiles()) return;
    this.isAsking = true;
    const answer = await fetch('/api/v1/map/position', {
      method: 'POST',
      body: new URLSearchParams(MapView.middleTile()),
    });
    this.isAsking = false;
    if (!answer.ok) return;
    const { tiles = [] } = await answer.json();
    for (const tile of tiles) this.known.set(`${tile.position.x}|${tile.position.y}`, tile);
  },

  lacksTiles() {
    const { asks } = MapView.area.dataset;
    if (asks !== 'always') return asks === 'scarce' && !this.tileOf(MapView.tileUnder(this.pointer));
    const { x, y } = MapView.middleTile();
    for (let column = -REACH.columns; column <= REACH.columns; column++) {
      for (let row = -REACH.rows; row <= REACH.rows; row++) {
        if (!this.tileOf({ x: wrap(x + column), y: wrap(y + row) })) return true;
      }
    }
    return false;
  },

  showTip() {
    const tip = document.querySelector('#mapTip');
    const tile = this.pointer && !MapView.grip && this.tileOf(MapView.tileUnder(this.pointer));
    tip.hidden = !tile;
    if (!tile) return;
    const title = document.createElement('strong');
    title.textContent = inWords(tile.title);
    const text = document.createElement('div');
    text.innerHTML = inWords(tile.text);
    tip.replaceChildren(title, text);
    Object.assign(tip.style, { left: `${this.pointer.clientX + 16}px`, top: `${this.pointer.clientY + 16}px` });
  },

  async openDialog({ x, y }) {
    if (this.isOpening) return;
    this.isOpening = true;
    await Game.openDialog(`/map/tile?x=${x}&y=${y}`);
    this.isOpening = false;
  },
};

/** Nobody keeps farm lists from here: their own page does. */
const FarmLists = { open() {}, handleRemoveVillageFromFarmLists() {} };

document.addEventListener('pointermove', ({ target, clientX, clientY }) => {
  MapTiles.pointer = MapView.isFree(target) ? { clientX, clientY } : null;
  MapTiles.rest();
  MapTiles.showTip();
});

/** A dialog that misses its first press has heard it now. */
Game.onPress('.dialogCancelButton[data-stuck]', (control) => {
  if (document.querySelector('#tileDetails')) control.removeAttribute('data-stuck');
});
