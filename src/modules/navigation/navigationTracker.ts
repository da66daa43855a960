import { perPage } from '../../utils/hand/perPage.ts';

/** Knows how often a page's main frame has gone to an address since the page was first asked about. */
export type NavigationTracker = { navigations(): number };

/** The one tracker of a page; it listens from the first call on. */
export const getNavigationTracker = perPage((page): NavigationTracker => {
  let navigations = 0;
  page.on('framenavigated', (frame) => {
    if (frame === page.mainFrame()) navigations += 1;
  });
  return { navigations: () => navigations };
});
