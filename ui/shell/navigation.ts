import { setAttribute } from '../parts/draw.ts';
import { selectView, type ViewName } from './views.ts';

export type Navigation = {
  current(): ViewName;
  /** Shows a screen and lets it load; an unknown name does so for the current one. */
  show(name: unknown): void;
  /** Called with every choice of a screen, also of the one already shown. */
  onShow(listener: (current: ViewName) => void): void;
};

export function createNavigation(): Navigation {
  const items = [...document.querySelectorAll<HTMLElement>('.nav-item')];
  const sections = [...document.querySelectorAll<HTMLElement>('.view')];
  const listeners: ((current: ViewName) => void)[] = [];
  let currentView: ViewName = 'dashboard';

  for (const item of items) item.addEventListener('click', () => showView(item.dataset.view));
  draw();

  return { current: () => currentView, show: showView, onShow: (listener) => void listeners.push(listener) };

  function showView(name: unknown): void {
    const previous = currentView;
    currentView = selectView(currentView, name);
    // First seen, then told: what isn't drawn can't be scrolled.
    draw();
    if (currentView !== previous) window.scrollTo(0, 0);
    for (const listener of listeners) listener(currentView);
    if (currentView === previous) return;
    // The link that led here is gone: its reader goes on at the title.
    if (document.activeElement?.closest('.view:not(.active)')) {
      document.querySelector<HTMLElement>('.view.active h1')?.focus({ preventScroll: true });
    }
  }

  function draw(): void {
    for (const item of items) {
      const isCurrent = item.dataset.view === currentView;
      item.classList.toggle('active', isCurrent);
      setAttribute(item, 'aria-current', isCurrent ? 'page' : null);
    }
    for (const section of sections) section.classList.toggle('active', section.dataset.view === currentView);
  }
}
