/** Calls a function of the window whenever the owner does something in the page. */
export function tellActs(binding: string): void {
  const tell = ({ type, target }: Event) => {
    // A list that has just opened would close again: what is chosen from it tells soon enough.
    if (type !== 'click' || !(target instanceof HTMLSelectElement)) Reflect.get(globalThis, binding)();
  };
  for (const type of ['click', 'change', 'keydown']) addEventListener(type, tell, { capture: true });
}
