/*
 * Builds the line of one village below an open player, with its figures, the buttons to scout,
 * open and copy, and a chip for each mission last asked for. The elements are made once and keep
 * their listeners; each draw replaces the village they act on and reads the queue state and the
 * last refusal from scouting. Cancelling goes to scouting directly, while the other buttons use
 * the actions handed in.
 */
import { translate } from '../../../i18n/translate.ts';
import { setClassName, setDisabled, setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { make, makeButton } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import { createFigureCells } from './figureCells.ts';
import type { GrowthColumn } from './model.ts';
import type { VillageRow } from './rowModel.ts';
import type { Scouting } from './scouting.ts';
import type { ScoutChip } from './scoutModel.ts';

export type VillageActions = Record<'open' | 'copy' | 'scout', (village: VillageRow) => Promise<void>>;

/**
 * One class list for each chip tone; the whole class is replaced on a draw, so the base class is
 * repeated in each.
 */
const BADGE_CLASSES = {
  success: 'tl-badge tl-badge--success',
  error: 'tl-badge tl-badge--danger',
  neutral: 'tl-badge',
};

export function createVillageRow(
  first: VillageRow,
  columns: readonly GrowthColumn[],
  actions: VillageActions,
  scouting: Scouting,
): Row<VillageRow> {
  // The village shown last. The click handlers share this variable, so it has to be renewed by
  // each draw.
  let village = first;
  const buttonFor = (action: keyof VillageActions, className: string) => {
    const button = makeButton(`tl-btn ${className}`);
    // Reads the village at the time of the click, so a button made for the first data still acts
    // on the latest.
    button.addEventListener('click', () => letGo(actions[action](village)));
    return button;
  };
  const open = buttonFor('open', 'tl-btn--link');
  const copy = buttonFor('copy', 'tl-btn--link');
  const scout = buttonFor('scout', 'tl-btn--sm');
  const name = make('span');
  const capital = make('span', 'tl-badge tl-badge--gold');
  const place = make('span', 'tl-cell-sub');
  const chips = make('div', 'tl-scout-chips');
  const error = make('p', 'tl-error');
  // Keyed by the item's id: a newer item for the same mission gets a chip of its own, with its own
  // cancel button.
  const drawChips = createRows<ScoutChip>(chips, { keyOf: ({ id }) => id, createRow: createChip });
  const figures = createFigureCells(columns);
  const who = make('td', 'tl-candidate-name', name, ' ', capital, place);
  const last = make('td', 'tl-candidate-actions', make('div', '', scout, open, copy), chips, error);
  // The two empty cells keep the columns in line with the player's row: the first stands under the
  // opener, the other under the alliance.
  const element = make('tr', 'tl-candidate-village', make('td'), figures.distance, who, make('td'));
  element.append(...figures.history, last);
  element.dataset.vid = String(village.vid);
  // Covers the columns for days without growth and status, which a village does not have.
  last.colSpan = 2;
  error.role = 'alert';

  return {
    element,
    draw(shown) {
      // Comes first, as everything below and the buttons work from this variable.
      village = shown;
      const status = scouting.statusOf(village.vid);
      // Without a source village no request can be built, so the button is disabled and its title
      // says why.
      const hasSource = village.scoutSourceVillageId !== null;
      setText(name, village.name);
      showText(capital, village.isCapital ? translate('shell.village.capital') : null);
      setText(place, `(${village.coordinatesText})`);
      figures.draw(village);
      setText(open, translate('farm.candidates.action.open'));
      setText(copy, translate('farm.candidates.action.copy'));
      setText(scout, translate('farm.scout.action.scout'));
      setDisabled(scout, !hasSource);
      setTitle(scout, hasSource ? '' : translate('farm.scout.error.noSource'));
      drawChips(status.chips);
      setText(error, status.error ?? '');
    },
  };

  function createChip({ id }: ScoutChip): Row<ScoutChip> {
    const badge = make('span');
    const cancel = makeButton('tl-btn tl-btn--link');
    // The id from creation stays right, because a chip is reused only for the item with the same
    // id.
    cancel.addEventListener('click', () => letGo(scouting.cancel(id)));
    return {
      element: make('p', '', badge, cancel),
      draw({ tone, text, cancellable }) {
        setClassName(badge, BADGE_CLASSES[tone]);
        setText(badge, text);
        setText(cancel, translate('farm.scout.action.cancel'));
        setHidden(cancel, !cancellable);
      },
    };
  }
}
