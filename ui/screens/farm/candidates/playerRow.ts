/*
 * Builds the table row of one player once and refills it on every draw. A click anywhere in the
 * row only calls toggle; the arrow, the label and the class change when the caller draws again
 * with the new expanded value.
 */
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setClassName, setText, setTitle } from '../../../parts/draw.ts';
import { make, makeButton } from '../../../parts/elements.ts';
import type { Row } from '../../../parts/rows.ts';
import { createFigureCells } from './figureCells.ts';
import type { GrowthColumn } from './model.ts';
import type { PlayerRow } from './rowModel.ts';

export function createPlayerRow(uid: number, columns: readonly GrowthColumn[], toggle: () => void): Row<PlayerRow> {
  // Has no click listener of its own: its click bubbles up to the row, and a second listener would
  // toggle twice and undo itself.
  const opener = makeButton('tl-candidate-opener');
  const name = make('span', 'tl-cell-name');
  const villageCount = make('span', 'tl-cell-sub');
  const alliance = make('td');
  const days = make('td', 'tl-num');
  const status = make('span');
  // The growth cells are fixed here, so other columns need a new row.
  const figures = createFigureCells(columns);
  const who = make('td', 'tl-candidate-name', name, villageCount);
  // Cells go in as the columns run: opener, distance, name, alliance, population and growth, then
  // days and status.
  const element = make('tr', '', make('td', '', opener), figures.distance, who, alliance, ...figures.history);
  element.append(days, make('td', '', status));
  element.dataset.uid = String(uid);
  // The button in it is for the keyboard.
  element.addEventListener('click', toggle);

  return {
    element,
    draw(player) {
      const { expanded } = player;
      setClassName(element, `tl-candidate${expanded ? ' is-expanded' : ''}`);
      setText(opener, expanded ? '▾' : '▸');
      setAttribute(opener, 'aria-expanded', String(expanded));
      // The button shows nothing but an arrow, so its name for screen readers has to come from
      // here.
      setAttribute(opener, 'aria-label', translate(expanded ? 'farm.candidates.collapse' : 'farm.candidates.expand'));
      setText(name, player.name);
      setText(villageCount, translate('farm.candidates.villageCount', { count: player.villageCount }));
      setText(alliance, player.allianceTag);
      setAttribute(alliance, 'data-label', translate('farm.candidates.column.alliance'));
      // The player's row carries the figures too, so it is passed on whole.
      figures.draw(player);
      setText(days, player.daysText);
      setAttribute(days, 'data-label', translate('farm.candidates.column.daysWithoutGrowth'));
      setText(status, player.status.text);
      setTitle(status, player.status.hint);
      setClassName(status, player.status.tone === 'success' ? 'tl-badge tl-badge--success' : 'tl-badge');
    },
  };
}
