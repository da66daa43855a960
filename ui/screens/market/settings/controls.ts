/*
 * Builds the small elements that the market settings share: buttons and checkboxes with an id and
 * a handler, and an error list that redraws its lines.
 */
import { setHidden, setText } from '../../../parts/draw.ts';
import { make, makeButton } from '../../../parts/elements.ts';
import { onPress } from '../../../parts/press.ts';
import { createRows } from '../../../parts/rows.ts';

export function makeAction(id: string, className: string, press: () => void): HTMLButtonElement {
  const button = Object.assign(makeButton(`tl-btn ${className}`), { id });
  onPress(button, press);
  return button;
}

export function makeCheckbox(id: string, className: string, change: (isOn: boolean) => void): HTMLInputElement {
  const input = Object.assign(make('input', className), { id, type: 'checkbox' });
  // Setting checked from code fires no change event, so a redraw doesn't call the handler.
  input.addEventListener('change', () => change(input.checked));
  return input;
}

export function createErrorList(list: HTMLElement): (lines: readonly string[]) => void {
  const draw = createRows<string>(list, {
    createRow() {
      const element = make('li', 'tl-error');
      return { element, draw: (line) => setText(element, line) };
    },
  });
  return (lines) => {
    draw(lines);
    // An empty list is hidden as a whole.
    setHidden(list, lines.length === 0);
  };
}
