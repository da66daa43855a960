/*
 * Brings the engine to a Travian page before the bot's first step, and leaves a page that is
 * already usable where it is. `ensureGamePage` reads the location, tests that the page answers,
 * checks the entry address and a pending stop, and only then navigates. The navigation races
 * against a poll of `shouldAbort`. Failures to open carry one common code, and their `reason`
 * tells them apart.
 */
import { createLogger } from '../../../logging/logger.ts';
import { CodedError, errorCode, safeErrorMessage } from '../../../utils/errors.ts';
import { wait } from '../../../utils/wait.ts';
import type { GeckoPage } from '../page/geckoPage.ts';
import { PAGE_ERROR_CODE } from '../page/pageErrors.ts';

export type GamePageLocation = { onGamePage: boolean; href: string | null };

export type GamePageEntry = {
  page: Pick<GeckoPage, 'url' | 'readBridgeLocation' | 'goto' | 'evaluate' | 'failedAddress'>;
  /** The lobby, never a world: the session chooses that afterwards, behind its own checks. */
  entryUrl: string;
  shouldAbort(): boolean;
};

const GAME_DOMAIN = 'travian.com';
const GAME_PAGE_ENTRY_TIMEOUT_MS = 45_000;
/**
 * Bounds how long a stop goes unnoticed during the navigation.
 */
const STOP_POLL_MS = 200;
const GAME_PAGE_NOT_OPENED_CODE = 'android-game-page-not-opened';
const STOPPED = 'stopped';

const log = createLogger('ANDROID', '🌐');

class GamePageEntryError extends CodedError {
  override name = 'GamePageEntryError';
  readonly reason: string;

  constructor(reason: string) {
    super(GAME_PAGE_NOT_OPENED_CODE, `the game page did not open (${reason}); the bot did not start`);
    this.reason = reason;
  }
}

export async function readGamePageLocation(
  page: Pick<GeckoPage, 'url' | 'readBridgeLocation'>,
): Promise<GamePageLocation> {
  // The address already known is enough when it is a game page; the bridge is asked only
  // otherwise, and that call can reject.
  if (isTravianPageUrl(page.url())) return { onGamePage: true, href: page.url() };
  const { href } = await page.readBridgeLocation();
  return { onGamePage: href !== null && isTravianPageUrl(href), href };
}

/** The engine starts on a blank page, where there is no bridge and nothing can be read. */
export async function ensureGamePage(
  entry: GamePageEntry,
): Promise<{ navigated: false } | { navigated: true; target: string }> {
  // A location that can't be read counts as no game page, so the entry goes on to navigate.
  const location = await readGamePageLocation(entry.page).catch(() => null);
  if (location?.onGamePage && (await isUsable(entry.page))) return { navigated: false };
  if (!isTravianPageUrl(entry.entryUrl)) {
    log.error('No lobby or game world URL to open; the bot did not start.');
    throw new GamePageEntryError('no-entry-url');
  }
  // Last chance to stop before the page is touched; `open` looks for a stop only after its first
  // wait.
  if (entry.shouldAbort()) throw stopped();

  // Only the origin goes into the log, not the path or query of the address.
  const { origin } = new URL(entry.entryUrl);
  log.info(`The page is blank / not a Travian page; opening ${origin} before the first step.`);
  const failure = await open(entry);
  if (failure === STOPPED) throw stopped();
  if (failure) {
    log.error(`Could not open ${origin} (${failure}); the bot did not start.`);
    throw new GamePageEntryError(failure);
  }
  log.info(`Game page open (${origin}); page bridge connected.`);
  return { navigated: true, target: entry.entryUrl };
}

/** The engine's error page keeps the game's address. It is loaded anew, unless it was there before this process. */
async function isUsable(page: GamePageEntry['page']): Promise<boolean> {
  if (page.failedAddress?.()) return true;
  try {
    // The await belongs inside the try: a promise returned as it is would reject past the catch.
    return await page.evaluate(() => true);
  } catch (error) {
    // A closed page can't be helped by navigating, so this error goes to the caller instead of
    // counting as unusable.
    if (errorCode(error) === PAGE_ERROR_CODE.CLOSED) throw error;
    return false;
  }
}

/** Answers why the page did not open, or null. A stop ends the wait, not the navigation. */
async function open({ page, entryUrl, shouldAbort }: GamePageEntry): Promise<string | null> {
  const race = new AbortController();
  // Turns failure into a value and so never rejects. When a stop wins the race, a navigation that
  // fails later leaves no unhandled rejection.
  const arrival = page.goto(entryUrl, { waitUntil: 'domcontentloaded', timeout: GAME_PAGE_ENTRY_TIMEOUT_MS }).then(
    () => null,
    (error) => errorCode(error) ?? (safeErrorMessage(error) || 'navigation-failed'),
  );
  // Aborting ends the poll once the race is decided; otherwise it would go on after the page has
  // opened.
  return Promise.race([arrival, untilStopped()]).finally(() => race.abort());

  async function untilStopped(): Promise<string> {
    // Waits first and asks afterwards, so a stop at 300 ms is noticed at about 400 ms.
    do await wait(STOP_POLL_MS, STOP_POLL_MS, race);
    while (!race.signal.aborted && !shouldAbort());
    return STOPPED;
  }
}

function stopped(): GamePageEntryError {
  log.info('Start stopped while the game page was opening.', '🛑');
  return new GamePageEntryError(STOPPED);
}

function isTravianPageUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, hostname } = new URL(url);
  // The leading dots make the match end at a label: `travian.com` and its subdomains pass,
  // `nottravian.com` does not. Plain HTTP is refused as well.
  return protocol === 'https:' && `.${hostname}`.endsWith(`.${GAME_DOMAIN}`);
}
