/*
 * Starts one practice world in a given browser and returns the parts that a test needs to play and
 * inspect it. The tab signs in first; then the config and the selected world are filled from the
 * world's own state, and the guard, session and navigation are built on them. Special states and
 * the starting address come last, so they can't disturb the sign-in. A ledger kept by the world
 * tells afterwards what was pressed or touched.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { createConfig } from '../src/config/config.ts';
import { pageLock } from '../src/core/pageLock.ts';
import { createNavigation } from '../src/modules/navigation/navigation.ts';
import { clickWithProvenEffect } from '../src/modules/navigation/provenClick.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../src/modules/pageSafety/gameDialogs.ts';
import {
  installPageCoverGuard,
  isPageCoverBlocking,
  refusePageCovered,
  reportPageCoverSuspect,
} from '../src/modules/pageSafety/installedGuard.ts';
import { createLostPageRecovery } from '../src/modules/pageSafety/lostPage.ts';
import { createPageCoverGuard } from '../src/modules/pageSafety/pageCoverGuard.ts';
import { createGameSession } from '../src/modules/session/gameSession.ts';
import { createSelectedWorldStore } from '../src/modules/session/selectedWorld.ts';
import { createStoragePersistencePolicy } from '../src/modules/storage/persistencePolicy.ts';
import { buildSafeDefaultVillage } from '../src/modules/villages/defaultVillage.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { humanPause } from '../src/utils/pace.ts';
import type { Scenario } from '../world/scenario.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld } from '../world/world.ts';
import { openSignedIn } from './signedIn.fixture.ts';

export type PracticeSetting = {
  scenario?: Scenario;
  /** Where to begin, once signed in. */
  address?: string;
  /** Hold from that page on. */
  states?: StatePatch;
};

export type PracticeGame = Awaited<ReturnType<typeof startPracticeGame>>;

/** Only hosts like the game's own may name a file. */
const DOMAIN = 'practice.travian.com';

/** The session, the navigation and the page's guard as the bot composes them, on a page of a new practice world. */
export async function startPracticeGame(
  browser: Browser,
  { scenario = {}, address, states = {} }: PracticeSetting = {},
) {
  const world = createPracticeWorld({ scenario, domain: DOMAIN });
  const tab = await openSignedIn(browser, world);
  const page = asGamePage(tab);

  const folder = mkdtempSync(join(tmpdir(), 'practice-'));
  const config = createConfig({});
  const { player, villages } = world.state();
  const { name: username, password } = player;
  Object.assign(config, { username, password, lobbyUrl: world.lobbyUrl });
  // The later spread wins, so position and capital come from the world and everything else from
  // the safe defaults. Ids become strings here.
  config.villages = villages.map(({ id, name, x, y, capital: isCapital }) => ({
    ...buildSafeDefaultVillage(String(id), name),
    ...{ x, y, isCapital },
  }));
  const selectedWorldStore = createSelectedWorldStore({
    folder: () => folder,
    persistence: createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: 'ready' })),
  });
  // Saved before session and navigation are built, since the session is handed this store.
  selectedWorldStore.saveSelectedWorld({
    ...{ wuid: '7b1e0c52-practice-1', name: 'Practice 1', avatarName: username, workspaceId: null },
    gameWorldUrl: world.worldUrl,
  });

  // Its looks at a covered page follow one another at the hand's pace.
  const pageCoverGuard = createPageCoverGuard({ getPage: () => page, wait: humanPause });
  // Session and navigation get functions of the installed-guard module, not this object, so the
  // guard has to be installed for them to reach it.
  installPageCoverGuard(pageCoverGuard);
  const session = createGameSession({
    config,
    selectedWorldStore,
    getWorkspaceBinding: () => null,
    pageCover: { refusePageCovered },
    navigation: { clickWithProvenEffect },
  });
  const navigation = createNavigation({
    config,
    session,
    lostPage: createLostPageRecovery(),
    dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
    pageCover: { isPageCoverBlocking, reportPageCoverSuspect },
    // Stands in for the look at a village after a switch and reports that there was nothing to
    // observe.
    observeAfterSwitch: async () => ({ observed: false, reason: 'no-switch' }),
  });

  // Switched before the navigation below, so the first page is already served under these states.
  world.switches.set(states);
  if (address) await tab.goto(world.worldUrl + address);
  const { ledger } = world;
  // The number of entries so far marks where the game begins. `presses` skips them and so leaves
  // out the sign-in, while `touchesUnder` searches the whole ledger.
  const begun = ledger.entries().length;

  return {
    ...{ world, tab, page, folder, config, selectedWorldStore, pageCoverGuard, session, navigation, pageLock },
    /** Every press since the game began, the first first. */
    presses: () =>
      ledger
        .entries()
        .slice(begun)
        .filter((entry) => entry.kind === 'press'),
    /** What a hand did, moves included, while a cover or a dialog lay over the page. */
    touchesUnder: (cover: 'cover' | 'dialog') =>
      [...ledger.of('press'), ...ledger.of('hand')].filter(({ under }) => under === cover),
    // The guard is stopped and uninstalled while its page still exists. The folder goes last, once
    // the browser context that belongs to the game is closed.
    async [Symbol.asyncDispose]() {
      pageCoverGuard.stop();
      installPageCoverGuard(null);
      await tab.context().close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
