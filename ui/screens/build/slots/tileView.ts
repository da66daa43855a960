/*
 * Builds the button for one slot and brings it up to date in place. The elements and the click
 * listener are made once; each draw compares the new tile with the last one shown and, if they
 * differ, rewrites classes, texts, countdowns and the bar.
 */
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setClassName, setHidden, setText, setTitle } from '../../../parts/draw.ts';
import { make, makeButton } from '../../../parts/elements.ts';
import { isSame } from '../../../parts/isSame.ts';
import { setLiveCountdown } from '../../../parts/liveTimers.ts';
import type { Row } from '../../../parts/rows.ts';
import type { Countdown, SlotTileDescriptor } from './tileTypes.ts';

export type ShownTile = SlotTileDescriptor & { isSelected: boolean; isHidden: boolean };

export function createBuildSlotTile(first: ShownTile, onOpen: (tile: SlotTileDescriptor) => void): Row<ShownTile> {
  const tag = make('span');
  const dot = make('span');
  const name = make('span');
  const level = make('span');
  const timers = make('span', 'tl-slot-tile-timers');
  const fill = make('span');
  const element = makeButton(
    '',
    make('span', 'tl-slot-tile-top', make('span', '', String(first.slotId)), tag),
    make('span', 'tl-slot-tile-name', dot, name),
    make('span', '', level, timers),
    make('span', 'tl-bar', fill),
  );
  // The listener reads this variable at the moment of the click, so it hands over the latest tile,
  // not the one the button was made from.
  let shown: ShownTile | null = null;
  element.dataset.slotId = String(first.slotId);
  element.addEventListener('click', () => onOpen(shown ?? first));

  return {
    element,
    draw(tile) {
      if (isSame(tile, shown)) return;
      shown = tile;
      setClassName(element, classesOf(tile));
      setAttribute(element, 'data-readiness', tile.readiness);
      setHidden(element, tile.isHidden);
      setTitle(
        element,
        [
          translate('build.slotGrid.slotLabel', { id: tile.slotId }),
          tile.name,
          tile.levelText,
          ...tile.detailLines,
        ].join('\n'),
      );
      setClassName(tag, tile.tag ? `tl-slot-tile-tag tl-slot-tile-tag--${tile.tag.tone}` : '');
      // The tag element is reused between draws, so a tile without a tag still goes through here:
      // this empties the text and passes null as the finish of the countdown.
      drawCountdown(tag, tile.tag ?? { text: '' });
      setHidden(dot, tile.resourceType === null);
      setClassName(dot, tile.resourceType ? `tl-dot tl-dot--${tile.resourceType}` : '');
      setText(name, tile.name);
      setText(level, tile.levelText);
      // The number of lines can change between draws, so they are replaced as a whole.
      timers.replaceChildren(
        ...tile.timers.map((line) => make('span', '', drawCountdown(make('b'), line), ` ${line.label}`)),
      );
      setClassName(fill, `tl-bar-fill is-${tile.barTone}${tile.barPercent === null ? ' is-indeterminate' : ''}`);
      // A null percentage fills the whole width, and the class set above marks the bar as
      // indeterminate.
      fill.style.width = `${tile.barPercent ?? 100}%`;
    },
  };
}

function drawCountdown(element: HTMLElement, { text, finishAtMs }: Countdown): HTMLElement {
  setText(element, text);
  setLiveCountdown(element, finishAtMs ?? null);
  return element;
}

function classesOf({ kind, readiness, building, reserved, inactive, isSelected }: ShownTile): string {
  // An occupied slot that is ready and selected becomes "tl-slot-tile is-occupied is-ready
  // is-selected". A readiness of 'none' gives no class.
  const marks = Object.entries({
    [kind]: true,
    [readiness]: readiness !== 'none',
    building,
    reserved,
    inactive,
    selected: isSelected,
  });
  return ['tl-slot-tile', ...marks.flatMap(([mark, isSet]) => (isSet ? `is-${mark}` : []))].join(' ');
}
