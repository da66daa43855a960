import { applyTranslations } from '../../i18n/applyTranslations.ts';
import { byId } from '../../parts/elements.ts';

/** A fresh copy of one of the screen's templates, whose parts are found by what they show or edit. */
export function copyTemplate(id: string) {
  const element = document.importNode(byId(id, HTMLTemplateElement).content, true).firstElementChild;
  if (!(element instanceof HTMLElement)) throw new Error(`The template "${id}" is empty.`);
  applyTranslations(element);

  const find = <T extends Element>(field: string, type: abstract new () => T): T => {
    const part = element.querySelector(`[data-military-field="${field}"]`);
    if (part instanceof type) return part;
    throw new Error(`The template "${id}" has no ${type.name} "${field}".`);
  };
  return {
    element,
    part: (field: string) => find(field, HTMLElement),
    input: (field: string) => find(field, HTMLInputElement),
    select: (field: string) => find(field, HTMLSelectElement),
    button: (field: string) => find(field, HTMLButtonElement),
  };
}

/** A number field calls what it can't read empty, and that would take the limit away. */
export function typedText(input: HTMLInputElement): string {
  return input.validity.badInput ? '?' : input.value;
}

/** Leaves a field alone that holds the text already, and with it the caret. */
export function setValue(input: HTMLInputElement, text: string): void {
  if (typedText(input) !== text) input.value = text;
}
