/*
 * Makes the figure cells of one table row once and refills the same elements on every draw. The
 * caller puts distance and the history cells into its row itself, so they can stand apart. The
 * columns given at the start fix how many growth cells there are.
 */
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setClassName, setText } from '../../../parts/draw.ts';
import { make } from '../../../parts/elements.ts';
import type { GrowthColumn } from './model.ts';
import type { Figures } from './rowModel.ts';

/** The cells of distance, population and growth, for a player's row or a village's. */
export function createFigureCells(columns: readonly GrowthColumn[]) {
  const fields = make('span');
  const origin = make('span', 'tl-cell-sub');
  const distance = make('td', 'tl-num', fields, origin);
  const population = make('td', 'tl-num');
  const deltas = columns.map(() => make('td'));

  return {
    distance,
    history: [population, ...deltas],
    draw(figures: Figures): void {
      setText(fields, figures.distanceText);
      setText(origin, figures.measuredFrom);
      setAttribute(distance, 'data-label', translate('farm.candidates.column.distance'));
      setText(population, figures.populationText);
      setAttribute(population, 'data-label', translate('farm.candidates.column.population'));
      figures.deltas.forEach(({ text, tone }, index) => {
        const cell = deltas[index];
        // Growth figures beyond the columns are dropped; with fewer figures than columns, the
        // cells left over keep what they had.
        if (!cell) return;
        setText(cell, text);
        setClassName(cell, `tl-num tl-delta is-${tone}`);
      });
    },
  };
}
