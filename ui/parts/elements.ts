type ElementType<T extends Element> = abstract new () => T;

/** An element of the page's own markup, looked up once when a screen starts. */
export function byId(id: string): HTMLElement;
export function byId<T extends Element>(id: string, type: ElementType<T>): T;
export function byId(id: string, type: ElementType<Element> = HTMLElement): Element {
  const element = document.getElementById(id);
  if (element instanceof type) return element;
  throw new Error(`The page has no ${type.name} "${id}".`);
}

export const buttonById = (id: string): HTMLButtonElement => byId(id, HTMLButtonElement);
export const inputById = (id: string): HTMLInputElement => byId(id, HTMLInputElement);
export const selectById = (id: string): HTMLSelectElement => byId(id, HTMLSelectElement);

/** A new element; texts become text, never markup. */
export function make<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className = '',
  ...content: (string | Element)[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  if (className) element.className = className;
  element.append(...content);
  return element;
}

/** A switch that acts at once. */
export function makeLatch(className = ''): HTMLInputElement {
  return Object.assign(make('input', `tl-switch ${className}`.trim()), { type: 'checkbox', role: 'switch' });
}

export function makeButton(className: string, ...content: (string | Element)[]): HTMLButtonElement {
  const button = make('button', className, ...content);
  button.type = 'button';
  return button;
}
