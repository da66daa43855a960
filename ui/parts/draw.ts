/** What draws: none of it touches an element that already shows what it should. */

export function setText(element: Element, text: string): void {
  if (element.textContent === text) return;
  const { firstChild } = element;
  // A text that stays the same node spares the page new styles and boxes.
  if (text && firstChild?.nodeName === '#text' && !firstChild.nextSibling) firstChild.nodeValue = text;
  else element.textContent = text;
}

export function setHidden(element: HTMLElement, isHidden: boolean): void {
  if (element.hidden !== isHidden) element.hidden = isHidden;
}

/** A control that was in use gets the keyboard back when it can be used again, wherever the owner reads meanwhile. */
export function setDisabled(control: Control, isDisabled: boolean): void {
  if (control.disabled === isDisabled) return;
  const isInUse = document.activeElement === control;
  control.disabled = isDisabled;
  if (isDisabled) {
    if (isInUse) putAside.add(control);
  } else if (putAside.delete(control) && document.activeElement?.contains(control)) {
    control.focus({ preventScroll: true });
  }
}

/** Null takes the attribute away. */
export function setAttribute(element: Element, name: string, value: string | null): void {
  if (element.getAttribute(name) === value) return;
  if (value === null) element.removeAttribute(name);
  else element.setAttribute(name, value);
}

export function setTitle(element: Element, title: string): void {
  setAttribute(element, 'title', title || null);
}

export function setClassName(element: Element, className: string): void {
  if (element.className !== className) element.className = className;
}

export function setWidth(element: HTMLElement, percent: number): void {
  const width = `${percent}%`;
  if (element.style.width !== width) element.style.width = width;
}

/** The one tone class ("is-warning") of an element whose other classes stay. */
export function setTone(element: Element, tone: Tone): void {
  for (const other of TONES) element.classList.toggle(`is-${other}`, other === tone);
}

export function markInvalid(control: Control, isInvalid: boolean): void {
  control.classList.toggle('settings-input-invalid', isInvalid);
  setAttribute(control, 'aria-invalid', isInvalid ? 'true' : null);
}

/** A text on its own, or nothing at all. */
export function showText(element: HTMLElement, text: string | null): void {
  setText(element, text ?? '');
  setHidden(element, !text);
}

const TONES = ['default', 'secondary', 'muted', 'success', 'warning', 'danger'] as const;
export type Tone = (typeof TONES)[number];

export type Control = HTMLButtonElement | HTMLInputElement | HTMLSelectElement;
const putAside = new WeakSet<Control>();
