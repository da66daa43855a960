/*
 * Builds the table of per-village market switches and returns the function that redraws it. Rows
 * are keyed by village id; a row's checkboxes are made once, and later draws write the tick,
 * label, lock and fault mark into them. A click goes the other way, through turn, and nothing is
 * stored here, so the ticks follow whatever list the caller passes next.
 */
import { translate } from '../../../i18n/translate.ts';
import { markInvalid, setAttribute, setDisabled, setHidden, setText } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import { makeCheckbox } from './controls.ts';
import { VILLAGE_SWITCHES, type Village, type VillageSwitch, villageName } from './formModel.ts';

type VillageItem = Village & Record<VillageSwitch, boolean> & { isFaulty: boolean; isLocked: boolean };

export function createVillagesTable(
  turn: (villageId: string, field: VillageSwitch, isOn: boolean) => void,
): (villages: readonly VillageItem[]) => void {
  const table = byId('marketVillagesTable');
  const empty = byId('marketVillagesEmpty');
  const drawRows = createRows<VillageItem>(byId('marketVillageRows'), {
    keyOf: ({ id }) => id,
    createRow({ id }) {
      const name = Object.assign(make('th'), { scope: 'row' });
      const boxes = VILLAGE_SWITCHES.map((field) => {
        // The handler captures the id for the life of the row, which is right only while keyOf
        // ties a row to one village.
        const box = makeCheckbox(`marketVillage-${field}-${id}`, 'tl-checkbox', (isOn) => turn(id, field, isOn));
        Object.assign(box.dataset, { villageId: id, field });
        return { field, box };
      });
      return {
        element: make('tr', '', name, ...boxes.map(({ box }) => make('td', '', make('label', '', box)))),
        draw(village) {
          setText(name, villageName(village));
          for (const { field, box } of boxes) {
            box.checked = village[field];
            // The label element around the box holds no text, so this is where the village and
            // column are named.
            setAttribute(box, 'aria-label', `${villageName(village)}: ${translate(`market.villages.column.${field}`)}`);
            setDisabled(box, village.isLocked);
            markInvalid(box, village.isFaulty);
          }
        },
      };
    },
  });

  return (villages) => {
    drawRows(villages);
    setHidden(table, villages.length === 0);
    setHidden(empty, villages.length > 0);
  };
}
