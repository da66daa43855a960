import type { Config } from '../../config/config.ts';
import { hostOf, httpsOrigin } from '../../game/addresses.ts';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { pageInputBlockedReason } from '../../utils/pageInputGate.ts';
import { isWithoutEffect, type ProvenClick } from '../navigation/provenClick.ts';
import { discoverLobbyWorlds, type WorldDiscovery } from './lobbyDiscovery.ts';
import { LOBBY } from './lobbyWorlds.page.ts';
import type { SelectedWorldStore } from './selectedWorld.ts';
import type { SessionFailure } from './sessionFailure.ts';
import type { WorldChoice, WorldContext } from './sessionSetup.ts';
import { decideWorld, type WorkspaceBinding } from './worldDecision.ts';

export type WorldEntryDeps = {
  config: Pick<Config, 'lobbyUrl'>;
  selectedWorldStore: SelectedWorldStore;
  /** The workspace of this device and its game world, as far as the control plane has said. */
  getWorkspaceBinding(): WorkspaceBinding | null;
  navigation: {
    /** Presses a link or button and says whether the page went somewhere. */
    clickWithProvenEffect(page: GamePage, target: Locator): Promise<ProvenClick>;
  };
};

/** With a choice, the owner has to say which world to play. */
export type EntryFailure = { reason: SessionFailure; choice?: WorldChoice };

const PRESSES = 2;
const ARRIVAL_TIMEOUT_MS = 15_000;
const RESOURCE_VIEW_PATH = '/dorf1.php';

/**
 * Leads from the signed-in lobby into the selected world, and into no other; answers null on arrival. Where the lobby
 * has no list that can be read, the world that the owner opened himself can be chosen, and is entered by its address.
 */
export function createWorldEntry({
  config,
  selectedWorldStore,
  getWorkspaceBinding,
  navigation,
}: WorldEntryDeps): (
  page: GamePage,
  options: { openedByOwner: string | null; signal?: AbortSignal | undefined },
) => Promise<EntryFailure | null> {
  return async function enterSelectedWorld(page, { openedByOwner, signal }) {
    const selected = selectedWorldStore.getSelectedWorld();
    const decision = decideWorld(selected, getWorkspaceBinding());
    const lobby = await discoverLobbyWorlds(page);
    const hasNoList = lobby.diagnosis.reason === 'world-list-container-missing';
    const discovery = hasNoList ? { ...lobby, worlds: worldAt(openedByOwner) } : lobby;
    const askOwner = (reason: SessionFailure, why: WorldContext['reason']): EntryFailure => ({
      reason,
      choice: { ...discovery, worldContext: { ...decision, reason: why } },
    });

    if (decision.decision === 'select') return askOwner('world-selection-required', decision.reason);
    const worldUrl = selectedWorldStore.getSelectedGameWorldUrl();
    const knownUrl = hasNoList || selected.wuid === hostOf(worldUrl) ? worldUrl : null;
    if (!knownUrl && !discovery.worlds.some(({ wuid }) => wuid === selected.wuid)) {
      return askOwner('selected-world-not-listed', 'selected-world-not-listed');
    }

    const isEntering = knownUrl ? await openWorld(page, knownUrl) : await pressPlayNow(page, selected.wuid, signal);
    if (!isEntering || !(await hasLeftLobby(page))) {
      // The round at a known address may have ended.
      const isOtherOffered =
        knownUrl !== null && discovery.worlds.some(({ gameWorldUrl }) => gameWorldUrl !== worldUrl);
      if (isOtherOffered) return askOwner('selected-world-not-listed', 'selected-world-not-listed');
      return { reason: pageInputBlockedReason() ?? 'world-entry-failed' };
    }

    const expectedHost = decision.boundHost?.toLowerCase() ?? hostOf(selected.gameWorldUrl);
    if (expectedHost && hostOf(page.url()) !== expectedHost) {
      // Nothing may be pressed in a world that is not ours, so the page doesn't stay there.
      await page.goto(config.lobbyUrl, { waitUntil: 'domcontentloaded' });
      return askOwner('entered-world-host-mismatch', 'entered-world-host-mismatch');
    }
    return rememberAddress(page.url());

    /** The lobby may not say where a world is: entering it does. */
    function rememberAddress(url: string): EntryFailure | null {
      if (selectedWorldStore.getSelectedGameWorldUrl()) return null;
      const gameWorldUrl = httpsOrigin(new URL(url).origin);
      const saved = selectedWorldStore.saveSelectedWorld({ ...selected, gameWorldUrl });
      return saved.success ? null : { reason: 'selected-world-not-saved' };
    }
  };

  async function pressPlayNow(page: GamePage, wuid: string | null, signal?: AbortSignal): Promise<boolean> {
    const playNow = page.locator(`${LOBBY.card}[data-wuid=${JSON.stringify(wuid)}] ${LOBBY.playNow}`);
    for (let presses = 1; ; presses += 1) {
      const press = await navigation.clickWithProvenEffect(page, playNow);
      if (!isWithoutEffect(press) || signal?.aborted) return press.effective;
      // A slow world may still come.
      if (await hasLeftLobby(page)) return true;
      if (signal?.aborted) return false;
      const worldUrl = selectedWorldStore.getSelectedGameWorldUrl();
      // The world may still know the player.
      if (presses === PRESSES && worldUrl) return openWorld(page, worldUrl);
      // Where its script has not come, a lobby hears no press: the next one, whoever makes it, finds it loaded anew.
      await page.goto(config.lobbyUrl, { waitUntil: 'domcontentloaded' }).catch(() => null);
      if (presses === PRESSES) return false;
      await discoverLobbyWorlds(page);
    }
  }

  function hasLeftLobby(page: GamePage): Promise<boolean> {
    const lobbyHost = hostOf(config.lobbyUrl);
    return page
      .waitForURL((url) => url.hostname !== lobbyHost, { waitUntil: 'domcontentloaded', timeout: ARRIVAL_TIMEOUT_MS })
      .then(
        // For a world that can't be reached the browser shows a page of its own.
        () => page.url().startsWith('https:'),
        () => false,
      );
  }
}

export function openWorld(page: GamePage, worldUrl: string): Promise<boolean> {
  return page.goto(`${worldUrl}${RESOURCE_VIEW_PATH}`, { waitUntil: 'domcontentloaded' }).then(
    () => true,
    () => false,
  );
}

/** Its host names it: the lobby's own name for it is not known. */
function worldAt(gameWorldUrl: string | null): WorldDiscovery['worlds'] {
  const host = hostOf(gameWorldUrl);
  return host ? [{ wuid: host, name: host, avatarName: null, role: null, gameWorldUrl }] : [];
}
