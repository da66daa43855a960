/*
 * Small building blocks shared by the views of this screen: texts from optional keys, names with a
 * remark, and buttons that carry their action as data.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { setDisabled, setText } from '../../parts/draw.ts';
import { makeButton } from '../../parts/elements.ts';
import { createRows } from '../../parts/rows.ts';
import type { ButtonAction } from './actions.ts';

export type ActionButton = { action: ButtonAction; labelKey: TextKey; isDisabled: boolean };

export const textOf = (key: TextKey | null): string => (key ? translate(key) : '');

/** "Olive (you)" */
export function withRemark(name: string, remarkKey: TextKey | false): string {
  // The key may be false so that a caller can write a condition and the key in one expression.
  return remarkKey ? `${name} (${translate(remarkKey)})` : name;
}

export function makeActionButton(action: ButtonAction, isDangerous: boolean): HTMLButtonElement {
  const button = makeButton(isDangerous ? 'tl-btn tl-btn--sm tl-dual-danger' : 'tl-btn tl-btn--sm');
  // The action is written to the `data-dual-action` attribute, so it can be read from the element
  // itself.
  button.dataset.dualAction = action;
  return button;
}

export function createButtonRow(row: HTMLElement, isDangerous: boolean): (buttons: readonly ActionButton[]) => void {
  // The action is the key of a row, so it may occur only once in a list. Label and disabled state
  // are set in `draw`, because they can change while the action stays the same.
  return createRows<ActionButton>(row, {
    keyOf: ({ action }) => action,
    createRow({ action }) {
      const element = makeActionButton(action, isDangerous);
      return {
        element,
        draw({ labelKey, isDisabled }) {
          setText(element, translate(labelKey));
          setDisabled(element, isDisabled);
        },
      };
    },
  });
}
