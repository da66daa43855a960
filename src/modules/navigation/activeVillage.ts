import type { GamePage } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { LOOK_PAUSE_MS } from './waitForAddress.ts';

const ACTIVE_VILLAGE = '.villageList .listEntry.village.active[data-did]';
const MARK_TIMEOUT_MS = 5_000;

/** The village that the sidebar marks as active; null when the page does not say. */
export function readActiveVillageId(page: GamePage): Promise<string | null> {
  return page.$$eval(ACTIVE_VILLAGE, ([row]) => row?.getAttribute('data-did') ?? null).catch(() => null);
}

/** Waits for the mark: the game can fill its list a moment after the page. */
export function awaitActiveVillageId(page: GamePage, read = readActiveVillageId): Promise<string | null> {
  return pollUntil(
    () => read(page),
    (id) => id !== null,
    { timeoutMs: MARK_TIMEOUT_MS, pauseMs: LOOK_PAUSE_MS },
  );
}
