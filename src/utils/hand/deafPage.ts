import type { GamePage } from '../gamePage.ts';
import { perPage } from './perPage.ts';

/**
 * Where a script has not come, or the browser shows a dialog of its own, no press has any effect: any other page asks
 * for something as soon as one of its links is pressed.
 */
const earsOf = perPage((page) => {
  const ears = { areWaitedFor: false };
  const hear = () => {
    ears.areWaitedFor = false;
  };
  page.on('request', hear);
  page.on('framenavigated', hear);
  return ears;
});

/** Called when a press leads somewhere, just before it. */
export function expectToBeHeard(page: GamePage): void {
  earsOf(page).areWaitedFor = true;
}

/** Whether the last such press was not heard. */
export function isDeaf(page: GamePage): boolean {
  return earsOf(page).areWaitedFor;
}
