/**
 * A dialog that lies over the page. Nothing behind it can be reached while any is open; it takes the keyboard and gives
 * it back to what had it.
 */
export function createOverlay(overlay: HTMLElement, firstFocus: HTMLElement): (isShown: boolean) => void {
  let opener: Element | null = null;
  let wasPressed = false;

  // The second half of the double click that opened it was never meant for it.
  overlay.addEventListener(
    'click',
    (event) => {
      wasPressed ||= event.detail < 2;
      if (wasPressed) return;
      event.preventDefault();
      event.stopPropagation();
    },
    { capture: true },
  );

  return (isShown) => {
    if (isShown !== overlay.classList.contains('modal-hidden')) return;
    if (isShown) opener = document.activeElement;
    wasPressed = false;
    // The drawer would lie above everything.
    if (isShown) document.querySelector<HTMLElement>(':popover-open')?.hidePopover();
    overlay.classList.toggle('modal-hidden', !isShown);
    const open = [...document.querySelectorAll<HTMLElement>('.tl-overlay:not(.modal-hidden)')];
    for (const one of open) one.inert = one !== open.at(-1);
    const isCovered = open.length > 0;
    document.documentElement.classList.toggle('is-covered', isCovered);
    for (const element of document.querySelectorAll<HTMLElement>('.tl-header, .tl-sidebar, .tl-main')) {
      element.inert = isCovered;
    }
    if (isShown) firstFocus.focus();
    else if (opener instanceof HTMLElement) opener.focus();
  };
}

/** For a dialog that asks nothing and holds nothing unsaved: Escape and a press beside it close it. */
export function makeDismissible(overlay: HTMLElement, close: () => void): void {
  closeWithEscape(overlay, close);
  overlay.addEventListener('click', ({ target }) => target === overlay && close());
}

export function closeWithEscape(overlay: HTMLElement, close: () => void): void {
  // A press on its text would else hand the keyboard to the page behind.
  overlay.tabIndex = -1;
  overlay.addEventListener('keydown', ({ key }) => key === 'Escape' && close());
}
