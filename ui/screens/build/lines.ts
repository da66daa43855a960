/*
 * Draws a list of texts as paragraphs inside one element, each either a plain string or a text
 * with a class name.
 */
import { setClassName, setText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { createRows } from '../../parts/rows.ts';

export type TextLine = string | { text: string; className: string };

/** A paragraph for each text. */
export function createLines(id: string): (lines: readonly TextLine[]) => void {
  return createRows<TextLine>(byId(id), {
    createRow() {
      const element = make('p');
      return {
        element,
        draw(line) {
          setText(element, typeof line === 'string' ? line : line.text);
          // A plain string sets an empty class, so a paragraph drawn again loses the style of its
          // earlier line.
          setClassName(element, typeof line === 'string' ? '' : line.className);
        },
      };
    },
  });
}
