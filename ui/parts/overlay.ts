/**
 * A dialog that lies over the page. Nothing behind it can be reached while any is open; it takes the keyboard and gives
 * it back to what had it.
 */
export function createOverlay(overlay: HTMLElement, firstFocus: HTMLElement): (isShown: boolean) => void {
  let opener: Element | null = null;

  return (isShown) => {
    if (isShown !== overlay.classList.contains('modal-hidden')) return;
    if (isShown) opener = document.activeElement;
    overlay.classList.toggle('modal-hidden', !isShown);
    const isCovered = document.querySelector('.tl-overlay:not(.modal-hidden)') !== null;
    document.documentElement.classList.toggle('is-covered', isCovered);
    for (const element of document.querySelectorAll<HTMLElement>('.tl-header, .tl-sidebar, .tl-main')) {
      element.inert = isCovered;
    }
    if (isShown) firstFocus.focus();
    else if (opener instanceof HTMLElement) opener.focus();
  };
}
