import { setText } from './draw.ts';
import { make } from './elements.ts';
import { createRows } from './rows.ts';

export type Choice = { value: string; label: string };

/** Fills a selection list. Entries that stay are not touched, so that a list which is open stays open. */
export function createChoices(select: HTMLSelectElement): (choices: readonly Choice[], chosen: string) => void {
  const draw = createRows<Choice>(select, {
    keyOf: ({ value }) => value,
    createRow({ value }) {
      const element = make('option');
      element.value = value;
      return { element, draw: ({ label }) => setText(element, label) };
    },
  });

  return (choices, chosen) => {
    draw(choices);
    if (select.value !== chosen) select.value = chosen;
  };
}
