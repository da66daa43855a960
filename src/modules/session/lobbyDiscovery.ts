import { isDeepStrictEqual } from 'node:util';
import { httpsOrigin } from '../../game/addresses.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { LOBBY, type LobbyCard, type LobbyList, readLobbyList } from './lobbyWorlds.page.ts';

/** A world that the account plays on, as its card in the lobby shows it. */
export type LobbyWorld = Omit<LobbyCard, 'wuid' | 'canPlay'> & { wuid: string };

type DiscoveryReason =
  'ok' | 'world-list-empty' | 'world-list-container-missing' | 'world-list-not-settled' | ReadFault;

type DiscoveryDiagnosis = {
  reason: DiscoveryReason;
  /** Whether the list had finished loading. */
  settled: boolean;
  containerPresent: boolean;
  rawCardCount: number;
  /** Cards that name their world and lead into it. */
  matchedCount: number;
  url: string;
};

export type WorldDiscovery = { worlds: LobbyWorld[]; diagnosis: DiscoveryDiagnosis };

type ReadFault = 'discovery-page-unavailable' | 'discovery-context-destroyed' | 'discovery-evaluation-failed';

const SETTLE = { timeoutMs: 10_000, pauseMs: [400, 600] } as const;

/** Reads the worlds that the signed-in lobby lists, once it has finished loading them and keeps still. */
export async function discoverLobbyWorlds(page: GamePage): Promise<WorldDiscovery> {
  let last: LobbyList | ReadFault | null = null;
  const hasSettled = (read: LobbyList | ReadFault) => {
    const isStill = isDeepStrictEqual(read, last);
    last = read;
    return isStill && isConclusive(read);
  };
  const read = await pollUntil(() => readList(page), hasSettled, SETTLE);
  const { isLoading = true, containerPresent = false, cards = [] } = typeof read === 'string' ? {} : read;
  const worlds = cards.flatMap(({ wuid, canPlay, gameWorldUrl, ...shown }) =>
    wuid && canPlay ? [{ wuid, ...shown, gameWorldUrl: httpsOrigin(gameWorldUrl) }] : [],
  );
  return {
    worlds,
    diagnosis: {
      reason: typeof read === 'string' ? read : reasonOf(read),
      settled: !isLoading,
      containerPresent,
      rawCardCount: cards.length,
      matchedCount: worlds.length,
      url: withoutQuery(page.url()),
    },
  };
}

async function readList(page: GamePage): Promise<LobbyList | ReadFault> {
  if (page.isClosed()) return 'discovery-page-unavailable';
  try {
    return await page.evaluate(readLobbyList, LOBBY);
  } catch (error) {
    if (page.isClosed()) return 'discovery-page-unavailable';
    const hasLeft = /context was destroyed|navigat/i.test(safeErrorMessage(error) ?? '');
    return hasLeft ? 'discovery-context-destroyed' : 'discovery-evaluation-failed';
  }
}

/** A lobby that only loads itself anew is worth another look. */
function isConclusive(read: LobbyList | ReadFault): boolean {
  return typeof read === 'string' ? read !== 'discovery-context-destroyed' : !read.isLoading;
}

function reasonOf({ isLoading, containerPresent, cards }: LobbyList): DiscoveryReason {
  if (isLoading) return 'world-list-not-settled';
  if (!containerPresent) return 'world-list-container-missing';
  return cards.length === 0 ? 'world-list-empty' : 'ok';
}

/** The query may hold what signs somebody in. */
function withoutQuery(url: string): string {
  return url.replace(/[?#].*$/, '');
}
