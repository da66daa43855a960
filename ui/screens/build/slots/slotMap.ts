/*
 * Shows the slots of the village centre in a dialog, once as a map and once as a legend. Both
 * views are fed from the same cells, which are worked out anew from the reconciled state on each
 * draw. Opening draws first and then shows the dialog; later renders draw only while it is open.
 */
import type { ReconciledBuildState } from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import { getLocalizedBuildingLabel } from '../../../parts/build/labels.ts';
import { setClassName, setText, setTitle } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import { createDialog } from '../dialog.ts';
import type { BuildFrame } from '../frame.ts';
import { CITY_SLOT_IDS } from './tiles.ts';

type SlotMapCell = { slotId: number; label: string; kind: 'occupied' | 'empty' | 'unknown' };

/** Where each slot lies in the game's village centre, in hundredths from the left and from the top. */
const PLACES: Readonly<Record<number, readonly [number, number]>> = {
  19: [25, 21],
  20: [41, 13],
  21: [58, 13],
  22: [74, 20],
  23: [83, 33],
  24: [17, 34],
  25: [36, 33],
  26: [55, 29],
  27: [88, 46],
  28: [12, 47],
  29: [46, 46],
  30: [29, 48],
  31: [85, 59],
  32: [15, 60],
  33: [48, 62],
  34: [76, 72],
  35: [28, 71],
  36: [62, 83],
  37: [26, 83],
  38: [44, 84],
  39: [68, 46],
  40: [50, 97],
};

/** The village centre as the game draws it, with the number of every slot. */
export function startSlotMap(frame: BuildFrame) {
  const dialog = createDialog('buildSlotMap', 'buildSlotMapCloseFooter');
  const note = byId('buildSlotMapNote');
  // A narrow map has room for the numbers alone; the names stand under it.
  const views = ['buildSlotMapGrid', 'buildSlotMapLegend'].map((id) =>
    createRows<SlotMapCell>(byId(id), { keyOf: ({ slotId }) => String(slotId), createRow: createCell }),
  );

  return {
    open() {
      // Renders are skipped while the dialog is closed, so what it holds may be out of date by
      // now.
      draw();
      dialog.open();
    },
    render: () => dialog.isOpen() && draw(),
  };

  function draw(): void {
    const state = frame.reconciledState();
    const cells = getSlotMapCells(state);
    for (const drawCells of views) drawCells(cells);
    setText(note, translate(state ? 'build.page.slotMapNote' : 'build.page.slotMapUnavailable'));
  }
}

function getSlotMapCells(state: ReconciledBuildState | null): SlotMapCell[] {
  return CITY_SLOT_IDS.map((slotId) => {
    // Without a state no slot is found, and the whole map reads as unknown while its numbers stay.
    const slot = state?.slots.find((one) => one.slotId === slotId);
    if (!slot) return { slotId, kind: 'unknown', label: translate('common.unknownValue') };
    if (slot.empty) return { slotId, kind: 'empty', label: translate('build.slotGrid.empty') };
    return { slotId, kind: 'occupied', label: getLocalizedBuildingLabel(slot) };
  });
}

function createCell({ slotId }: SlotMapCell) {
  const name = make('span');
  const element = make('li', '', make('b', '', String(slotId)), name);
  // The table covers 19 to 40, the same ids as the city slots; an id outside it would land in the
  // middle.
  const [x, y] = PLACES[slotId] ?? [50, 50];
  element.dataset.slot = String(slotId);
  // Slot 19 gets --x 25% and --y 21%. The position is set once, since the row is keyed by its slot
  // and just the label and kind change later.
  element.style.setProperty('--x', `${x}%`);
  element.style.setProperty('--y', `${y}%`);
  return {
    element,
    draw({ label, kind }: SlotMapCell) {
      setText(name, label);
      setTitle(element, label);
      setClassName(element, `is-${kind}`);
    },
  };
}
