/*
 * Keeps the village list on the page in step with each status: rows of vanished or renamed
 * villages go first, then missing rows are built and all are redrawn. A row's switch sends the
 * command and hands its outcome to settle.
 */
import { type Status, switchVillage } from './api.ts';
import { createNamedRow, createSwitch, type Settle } from './modules.ts';

type Row = { name: string; element: Element; draw: (isOn: boolean) => void };

/** Keeps one row for each village; answers what brings them up to date. */
export function createVillageRows(list: Element | null, settle: Settle): (status: Status) => void {
  const rows = new Map<string, Row>();

  return ({ villages }) => {
    for (const [id, { name, element }] of rows) {
      // A row's name is fixed when it is built, so a renamed village gets a new row below.
      if (villages.some((village) => village.id === id && village.name === name)) continue;
      element.remove();
      rows.delete(id);
    }
    for (const { id, name, enabled } of villages) {
      const row = rows.get(id) ?? createRow(id, name);
      row.draw(enabled);
    }
    const hint = document.querySelector<HTMLElement>('#noVillages');
    if (hint) hint.hidden = villages.length > 0;
  };

  function createRow(id: string, name: string): Row {
    const power = createSwitch(name, async (isOn) => settle(await switchVillage(id, !isOn)));
    const row = { name, element: createNamedRow(list, name, power.element), draw: power.draw };
    rows.set(id, row);
    return row;
  }
}
