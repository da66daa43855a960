/*
 * Ties a set of tab buttons to their panels by click and arrow keys, with one name held as the
 * current one. A click or key goes through select, which stores the name, redraws every button and
 * panel and then tells the caller; the first drawing tells nobody.
 */
import { setAttribute, setHidden } from './draw.ts';
import { buttonById, byId } from './elements.ts';
import { nextIndex } from './nextIndex.ts';

/** The faces of a screen: a tab's name, its button and the panel that the button names in "aria-controls". */
export type Tabs<Name extends string> = { current(): Name; select(name: Name): void };

export type TabsOptions<Name extends string> = {
  /** The buttons' ids by name. */
  buttons: Readonly<Record<Name, string>>;
  first: Name;
  onSelect?: (name: Name) => void;
};

export function createTabs<Name extends string>({ buttons, first, onSelect }: TabsOptions<Name>): Tabs<Name> {
  const tabs = (Object.keys(buttons) as Name[]).map((name) => {
    const button = buttonById(buttons[name]);
    return { name, button, panel: byId(button.getAttribute('aria-controls') ?? '') };
  });
  let current = first;

  tabs.forEach(({ name, button }, index) => {
    button.addEventListener('click', () => select(name));
    button.addEventListener('keydown', (event) => {
      const next = nextIndex(event.key, index, tabs.length, ['ArrowLeft', 'ArrowRight']);
      const tab = next === null ? undefined : tabs[next];
      // Keys for which nextIndex gives null keep their usual effect in the browser, since
      // preventDefault comes only after this.
      if (!tab) return;
      event.preventDefault();
      select(tab.name);
      tab.button.focus();
    });
  });
  draw();

  return { current: () => current, select };

  function select(name: Name): void {
    current = name;
    draw();
    onSelect?.(name);
  }

  /** Several tabs may share a panel. */
  function draw(): void {
    const shown = tabs.find(({ name }) => name === current)?.panel;
    for (const { name, button, panel } of tabs) {
      const isCurrent = name === current;
      button.classList.toggle('active', isCurrent);
      setAttribute(button, 'aria-selected', String(isCurrent));
      button.tabIndex = isCurrent ? 0 : -1;
      // Panels are compared, not names: with two tabs on one panel, the one that is not current
      // could otherwise hide what the other shows.
      setHidden(panel, panel !== shown);
    }
  }
}
