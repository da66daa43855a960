import type { GamePage } from '../gamePage.ts';

/** Makes something once for each page object and forgets it with the page. */
export function perPage<T>(create: (page: GamePage) => T): (page: GamePage) => T {
  const made = new WeakMap<GamePage, T>();
  return (page) => {
    const known = made.get(page);
    if (known !== undefined) return known;
    const fresh = create(page);
    made.set(page, fresh);
    return fresh;
  };
}
