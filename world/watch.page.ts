/** Runs in every page of the world before its own scripts: tells what the hand on it does, and disturbs nothing. */
export function watchHand(binding: string): void {
  const tell = Reflect.get(window, binding);
  const CONTROL = 'a, button, input, select, path, label';

  const nameOf = (element: Element): string =>
    element.localName + (element.id && `#${element.id}`) + [...element.classList].map((name) => `.${name}`).join('');

  const coveredBy = (): 'cover' | 'dialog' | null => {
    if (document.querySelector('#verificationCover')) return 'cover';
    return document.querySelector('.dialogOverlay.dialogVisible') ? 'dialog' : null;
  };

  const report = (event: Event): void => {
    const under = coveredBy();
    if (event.type.startsWith('pointer') && under !== 'cover') return;
    const target = event.target instanceof Element ? event.target : document.documentElement;
    const control = target.closest(CONTROL) ?? target;
    const { x, y } = event instanceof MouseEvent ? event : { x: 0, y: 0 };
    tell({
      event: event.type,
      trusted: event.isTrusted,
      element: nameOf(control),
      leadsTo: control.getAttribute('href') ?? control.getAttribute('onclick') ?? '',
      x: Math.round(x),
      y: Math.round(y),
      page: location.pathname + location.search,
      under,
      ...(document.querySelector('.newsDialog') && { isUnknownDialog: true }),
    });
  };

  for (const type of ['click', 'keydown', 'wheel', 'input', 'pointermove', 'pointerdown']) {
    window.addEventListener(type, report, { capture: true, passive: true });
  }
}

/** Brings the verification cover onto an open page, at once or under the pointer's next move, or takes it away. */
export function showCover(cover: { markup: string; onNextMove: boolean } | null): void {
  const WAITING = Symbol.for('cover under the next move');
  window.removeEventListener('pointermove', Reflect.get(window, WAITING), { capture: true });
  const shown = document.querySelector('#verificationCover');
  if (!cover) shown?.remove();
  if (!cover || shown) return;
  const show = () => document.body.insertAdjacentHTML('beforeend', cover.markup);
  Reflect.set(window, WAITING, show);
  if (cover.onNextMove) window.addEventListener('pointermove', show, { capture: true, once: true });
  else show();
}

/** Takes the dialog of the switch away, a stuck one too; one that somebody opened stays. */
export function closeNews(): void {
  document.querySelector('.newsDialog')?.closest('.dialogOverlay')?.remove();
}
