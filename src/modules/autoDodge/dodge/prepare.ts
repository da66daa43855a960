/*
 * Brings the page to the attacked village's rally point and reads the troops that are at home. The
 * way leads into the game, to the village, to the overview and finally to the incoming list, which
 * may call the dodge off. A login demanded on the way interrupts the pass; after signing in it
 * starts over from the beginning. Once the wait for departure is over, revalidate checks the same
 * page again and repeats the whole way only if it no longer fits.
 */
import { isOnPage } from '../../../game/elements.ts';
import { awaitActiveVillageId } from '../../../game/frame.ts';
import { PAGE_STATES } from '../../../game/pageState.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { verifyActiveVillageIsExpected } from '../../attackDetection/page/villageReaders.ts';
import { clickWithProvenEffect } from '../../navigation/provenClick.ts';
import { RALLY_POINT_TAB_SELECTORS } from '../../navigation/rallyPoint.ts';
import { isAnySoldierHome, type OwnVillageTroops, scrapeOwnVillageTroops } from '../../rallyPoint/ownTroops.ts';
import { OWN_TROOPS_ROW, SEND_SELECTORS } from '../../rallyPoint/selectors.ts';
import { dodgeLog } from '../log.ts';
import { readMovementCount, verifyAttackStillListed } from './attackListing.ts';
import { type Ending, type LoginStep, tooLate } from './dodgeResult.ts';
import { type DodgeRun, latenessOf, openOverview } from './dodgeRun.ts';
import { needsLogin, runLoginInLock } from './inLockLogin.ts';

/** The page shows the attacked village's overview, on which these troops were read. */
export type Ready = { troops: OwnVillageTroops; readAt: number };

/**
 * A pass ends with troops, with the end of the dodge, or with a login to be made before another
 * pass.
 */
type Pass = Ready | Ending | { loginFor: LoginStep };

/**
 * An Ending carries its troops as ownTroops, so the key troops is found on Ready alone.
 */
export const isReady = (answer: Ready | Ending): answer is Ready => 'troops' in answer;

/** Finds to the attacked village's rally point; after a login the way begins anew. */
export async function prepare(run: DodgeRun): Promise<Ready | Ending> {
  const pass = await runPass(run);
  // This can go round more than once, but not without end: each round spends a login attempt, and
  // when none is left runLoginInLock returns an Ending.
  return 'loginFor' in pass ? logInAndPrepare(run, pass.loginFor) : pass;
}

/** After a wait: troops that came home meanwhile must leave too, and the page may be another. */
export async function revalidate(run: DodgeRun): Promise<Ready | Ending> {
  const { page, attack } = run;
  // The login is checked first, since the later checks mean little on a page that asks for one.
  if (await needsLogin(run)) return logInAndPrepare(run, 'auth');
  if (await isInLobby(run)) return prepare(run);
  if ((await findOverviewGap(page)) || !(await verifyActiveVillageIsExpected(page, attack.targetVillageDid))) {
    dodgeLog.info('The page changed during the wait; preparing the Rally Point again.');
    return prepare(run);
  }
  const shown = await readTroops(run);
  // A page that shows nobody at home may just be old, so it is loaded again before that is
  // believed. If soldiers are shown, the reload is spared.
  const read = isReady(shown) && !isAnySoldierHome(shown.troops) ? await reloadTroops(run) : shown;
  // A failed read does not end the dodge here; the way is made once more, and that result counts.
  return isReady(read) ? read : prepare(run);
}

/** Only a page loaded since shows that the owner signed out or opened another village on another device. */
export async function isLedAway(run: DodgeRun): Promise<boolean> {
  if (await needsLogin(run)) return true;
  const villageId = await awaitActiveVillageId(run.page);
  // A village id that cannot be read is no proof that someone led the page away.
  return villageId !== null && villageId !== run.attack.targetVillageDid;
}

/** An open page may not show who came home since it was loaded. */
async function reloadTroops(run: DodgeRun): Promise<Ready | Ending> {
  await clickWithProvenEffect(run.page, run.page.locator(RALLY_POINT_TAB_SELECTORS.overview));
  return readTroops(run);
}

async function logInAndPrepare(run: DodgeRun, step: LoginStep): Promise<Ready | Ending> {
  // Null from the login means that the dodge can go on, from the start since the page may have
  // changed.
  return (await runLoginInLock(run, step)) ?? prepare(run);
}

async function runPass(run: DodgeRun): Promise<Pass> {
  const { page, navigation, attack, spent } = run;
  const begunAt = Date.now();
  const notInGame = await enterGame(run);
  // Added whether or not the game was reached, so that a slow way in is not counted as work on the
  // village.
  spent.loginMs += Date.now() - begunAt;
  if (notInGame) return notInGame;

  const switched = await navigation.switchVillage(page, attack.targetVillageDid);
  if (!switched.success) return failedAt('switch-village', switched.reason);
  // The switch may succeed and still leave a page that asks for a login.
  if (await needsLogin(run)) return { loginFor: 'auth-after-switch' };

  const movementCount = await readMovementCount(page);
  const opened = await openOverview(run);
  if (!opened.success) return failedAt('rally-point-navigation', opened.reason);
  const gap = await findOverviewGap(page);
  if (gap) return { step: 'rally-point-own-troops', reason: gap };
  const read = await readTroops(run);
  if (!isReady(read)) return read;

  // The count is taken before the rally point opens; if that page had no movements box, the one
  // open now is tried. Without a count, an attack missing from the list cannot be taken as gone.
  if (await isStillComing(run, movementCount ?? (await readMovementCount(page)))) return read;
  // An attack that has landed has left the list, too.
  const ending: Ending =
    latenessOf(run) === 'too-late'
      ? tooLate('late-after-prepare')
      : { step: 'attack-not-listed', reason: 'attack-not-listed' };
  // The troops are known by now and go along, although nothing is sent.
  return { ...ending, ownTroops: read.troops };
}

/**
 * Null means that the game is open and the pass can go on.
 */
async function enterGame(run: DodgeRun): Promise<Pass | null> {
  const { page, session, navigation } = run;
  if (!(await session.leaveOtherWorld(page))) return { step: 'session-lost', reason: 'Another game world is open' };
  if (await needsLogin(run)) return { loginFor: 'auth' };
  const safe = await navigation.ensureSafePage(page, { isUrgent: true });
  // Other failures of ensureSafePage do not stop the pass; the checks that follow decide.
  if (!safe.success && safe.reason === 'AUTH_REQUIRED') return { loginFor: 'auth' };
  if (!(await isInLobby(run))) return null;

  const entry = await session.ensureAuthenticatedGameWorld(page, { runLoginFlow: session.runLoginFlow });
  if (!entry.success)
    return { step: 'session-lost', reason: `Game session lost and recovery failed (${entry.reason})` };
  // The recovery may have used up the time left, so lateness is looked at again before going on.
  return latenessOf(run) === 'too-late' ? tooLate('late-after-recovery') : null;
}

async function isStillComing(run: DodgeRun, movementCount: number | null): Promise<boolean> {
  const { movementId, targetVillageName, targetVillageDid } = run.attack;
  const listing = await verifyAttackStillListed(run.page, run.attack, movementCount);
  // Hands on the fresh arrival, by which the job can correct its landing time.
  if (listing.status === 'listed') run.onAttackListed(listing.arrival);
  else if (listing.status === 'inconclusive') {
    dodgeLog.info(`Incoming list not conclusive (${listing.reason}); the dodge goes ahead.`);
  } else {
    const village = `village ${targetVillageName || targetVillageDid} (complete list of ${listing.listedCount})`;
    dodgeLog.info(`Attack ${movementId} is no longer listed as incoming for ${village}; nothing is sent.`);
  }
  // Doubt counts as still coming: sending troops needlessly costs less than leaving them to an
  // attack.
  return listing.status !== 'absent';
}

async function readTroops({ page, attack }: DodgeRun): Promise<Ready | Ending> {
  const { troops, reason } = await scrapeOwnVillageTroops(page, { villageName: attack.targetVillageName });
  return troops ? { troops, readAt: Date.now() } : { step: 'scrape-troops', reason };
}

/**
 * Null when the overview and its row of own troops are both there, otherwise the reason for the
 * log and the result.
 */
async function findOverviewGap(page: GamePage): Promise<string | null> {
  const { overview } = SEND_SELECTORS;
  if (!(await isOnPage(page, overview))) return `Rally Point Overview context (${overview}) not confirmed`;
  if (await isOnPage(page, OWN_TROOPS_ROW)) return null;
  return `Own village troops (${OWN_TROOPS_ROW}) not found on Rally Point Overview`;
}

async function isInLobby({ page, session }: DodgeRun): Promise<boolean> {
  return (await session.classifyPage(page)).state === PAGE_STATES.LOBBY_AUTHENTICATED;
}

/**
 * A lost login can be mended and leads to another pass; other reasons end the dodge at this step.
 */
const failedAt = (step: LoginStep, reason: string): Pass =>
  reason === 'AUTH_REQUIRED' ? { loginFor: step } : { step, reason };
