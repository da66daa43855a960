import { setHidden, setText } from './draw.ts';
import { buttonById, byId, make } from './elements.ts';

/** Draws the foot of a form whose markup has `<!-- unsaved PREFIX -->` in it. */
export type DrawSaveBar = (isUnsaved: boolean) => void;

/** After a save its answer is still to be read there. */
const STAYS_MS = 4000;

/**
 * While a form holds something to save, its foot lies at the window's lower edge, whatever the owner looks at on that
 * screen, and the screen's item in the sidebar carries a mark.
 */
export function createSaveBar(prefix: string, drop: () => void): DrawSaveBar {
  const badge = byId(`${prefix}Dirty`);
  const dropButton = buttonById(`${prefix}Drop`);
  const name = byId(`${prefix}Form`);
  const bar = closest(badge, '.tl-save');
  const view = closest(bar, '.view');
  const edge = find(view, '.tl-save-edge');
  const card = bar.closest('.tl-card');
  /** Keeps the room that the bar has left in its form. */
  const room = make('div');
  let returnTimer = 0;
  dropButton.addEventListener('click', drop);
  // The Tab key goes on from here when the button that was pressed is locked or gone.
  bar.tabIndex = -1;
  bar.addEventListener('focusout', ({ target }) => {
    if (target instanceof HTMLElement && target.matches(':disabled, [hidden]')) bar.focus({ preventScroll: true });
  });

  return (isUnsaved) => {
    setHidden(badge, !isUnsaved);
    setHidden(dropButton, !isUnsaved);
    setText(name, card?.querySelector('h2, h3')?.textContent ?? card?.ariaLabel ?? '');
    if (isUnsaved) {
      window.clearTimeout(returnTimer);
      returnTimer = 0;
      if (bar.parentElement !== edge) goToEdge();
    } else if (bar.parentElement === edge && returnTimer === 0) {
      returnTimer = window.setTimeout(goHome, STAYS_MS);
    }
    markUnsaved(view.dataset.view ?? '', edge.querySelector('.tl-badge:not([hidden])') !== null);
  };

  function goToEdge(): void {
    room.style.height = `${bar.offsetHeight}px`;
    keepingFocus(() => {
      bar.replaceWith(room);
      edge.append(bar);
    });
  }

  function goHome(): void {
    returnTimer = 0;
    keepingFocus(() => room.replaceWith(bar));
  }

  function keepingFocus(move: () => void): void {
    const focused = document.activeElement;
    move();
    if (focused instanceof HTMLElement && bar.contains(focused)) focused.focus({ preventScroll: true });
  }
}

/** Also for a screen whose forms keep their own feet. */
export function markUnsaved(screen: string, isUnsaved: boolean): void {
  setHidden(find(document, `.nav-item[data-view="${screen}"] .tl-nav-unsaved`), !isUnsaved);
}

function closest(element: Element, selector: string): HTMLElement {
  const found = element.closest<HTMLElement>(selector);
  if (found) return found;
  throw new Error(`"${element.id}" stands in no "${selector}".`);
}

function find(parent: ParentNode, selector: string): HTMLElement {
  const found = parent.querySelector<HTMLElement>(selector);
  if (found) return found;
  throw new Error(`The page has no "${selector}".`);
}
