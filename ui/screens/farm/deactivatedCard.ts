/*
 * Shows the switched-off farm targets as table rows, or a single text when there is nothing to
 * list. The card keeps the last registry it was given: show replaces it and draws at once, while
 * render draws again only if the language has changed since the last draw. Both go through the
 * same draw, which rewrites the cells of keyed rows.
 */
import type { FarmSettingsDetails } from '../../../src/control/settings/farmSettingsSection.ts';
import type { DeactivatedTarget } from '../../../src/modules/farm/startAll/deactivatedTargets.ts';
import { getLanguage, translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setHidden, setText, showText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { formatCoordinates, formatTimestamp, NOT_AVAILABLE } from '../../parts/format.ts';
import { createRows, type Row } from '../../parts/rows.ts';

type Registry = FarmSettingsDetails['deactivatedTargets'];

/**
 * Keyed by an entry's reason. The same value also picks the word under farm.deactivated.reasons,
 * so a new reason needs both a class here and a text there.
 */
const REASON_CLASSES = { red: 'tl-badge tl-badge--danger', yellow: 'tl-badge tl-badge--warning' } as const;

/** The targets that the bot has switched off, newest first. */
export function createDeactivatedCard(): { show(registry: Registry): void; render(): void } {
  const empty = byId('farmDeactivatedEmpty');
  const table = byId('farmDeactivatedTable');
  const drawRows = createRows<DeactivatedTarget>(byId('farmDeactivatedRows'), {
    // Joins both ids, so that the same slot number in two lists gives two rows: slot 3 of list 12
    // is "12:3".
    keyOf: ({ farmListId, slotId }) => `${farmListId}:${slotId}`,
    createRow,
  });
  // Until the first show the registry counts as unavailable, so a draw before it says
  // NOT_AVAILABLE and does not claim that the list is empty.
  let registry: Registry = { available: false, entries: [] };
  let drawnIn = getLanguage();

  return {
    show(newer) {
      registry = newer;
      draw();
    },
    render() {
      if (getLanguage() !== drawnIn) draw();
    },
  };

  function draw(): void {
    drawnIn = getLanguage();
    const { available, entries } = registry;
    const hasRows = available && entries.length > 0;
    drawRows(available ? entries : []);
    setHidden(table, !hasRows);
    // Rows need no text, hence null. Without rows, an available registry is reported as empty and
    // an unavailable one as NOT_AVAILABLE.
    showText(empty, hasRows ? null : available ? translate('farm.deactivated.empty') : NOT_AVAILABLE);
  }
}

function createRow(): Row<DeactivatedTarget> {
  const listName = make('span', 'tl-cell-name');
  const reasonWord = make('span');
  const list = make('td', '', listName);
  const target = make('td');
  const coordinates = make('td', 'tl-num');
  const reason = make('td', '', reasonWord);
  const time = make('td', 'tl-num');

  return {
    element: make('tr', '', list, target, coordinates, reason, time),
    draw(entry) {
      // With || an empty name is replaced too, which ?? would let through.
      setText(listName, entry.listName || NOT_AVAILABLE);
      setText(target, entry.targetName || NOT_AVAILABLE);
      setText(coordinates, entry.coordinates ? formatCoordinates(entry.coordinates) : NOT_AVAILABLE);
      setText(reasonWord, translate(`farm.deactivated.reasons.${entry.reason}`));
      setClassName(reasonWord, REASON_CLASSES[entry.reason]);
      setText(time, formatTimestamp(Date.parse(entry.deactivatedAt)));
      // The labels are translated, so they are set on each draw and not once when the cells are
      // made.
      setAttribute(list, 'data-label', translate('farm.deactivated.list'));
      setAttribute(target, 'data-label', translate('farm.deactivated.target'));
      setAttribute(coordinates, 'data-label', translate('farm.deactivated.coordinates'));
      setAttribute(reason, 'data-label', translate('farm.deactivated.reason'));
      setAttribute(time, 'data-label', translate('farm.deactivated.time'));
    },
  };
}
