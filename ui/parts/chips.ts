import { setAttribute, setDisabled, setHidden } from './draw.ts';
import { make, makeButton } from './elements.ts';
import { onPress } from './press.ts';
import { createRows } from './rows.ts';

export type ChipsOptions = {
  list: HTMLElement;
  /** Shown while there is none. */
  empty: HTMLElement;
  /** Where a new one is typed; Enter there presses the button that adds it. */
  input: HTMLInputElement;
  add: HTMLButtonElement;
  describeRemoval(text: string): string;
  remove(text: string): void;
};

/** A list of short texts, each with a button that takes it away. Answers what draws it. */
export function createChips({ list, empty, input, add, describeRemoval, remove }: ChipsOptions) {
  const drawRows = createRows<{ text: string; isLocked: boolean }>(list, {
    keyOf: ({ text }) => text,
    createRow({ text }) {
      const button = makeButton('', '×');
      onPress(button, () => {
        const buttons = [...list.querySelectorAll('button')];
        const index = buttons.indexOf(button);
        remove(text);
        (buttons[index + 1] ?? buttons[index - 1] ?? input).focus();
      });
      return {
        element: make('span', 'tl-chip', make('span', '', text), button),
        draw({ isLocked }) {
          setAttribute(button, 'aria-label', describeRemoval(text));
          setDisabled(button, isLocked);
        },
      };
    },
  });
  input.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    add.click();
  });

  return (texts: readonly string[], isLocked: boolean) => {
    drawRows(texts.map((text) => ({ text, isLocked })));
    setHidden(empty, texts.length > 0);
  };
}
