import { PAGE_SIGNS } from '../../game/pageSigns.page.ts';

export type LobbyCard = {
  wuid: string | null;
  name: string | null;
  avatarName: string | null;
  role: string | null;
  gameWorldUrl: string | null;
  /** Whether it has the button that leads into the world. */
  canPlay: boolean;
};

export type LobbyList = {
  /** Tells this document from the next one. */
  openedAt: number;
  isLoading: boolean;
  containerPresent: boolean;
  cards: LobbyCard[];
};

export const LOBBY = { account: PAGE_SIGNS.accountAvatars, card: '.worldCard', playNow: 'button.playNow' } as const;

export function readLobbyList(lobby: typeof LOBBY): LobbyList {
  const account = document.querySelector(lobby.account);
  const list = account?.querySelector('.worldList');
  const textOf = (card: Element, selector: string) => card.querySelector(selector)?.textContent?.trim() || null;
  return {
    openedAt: performance.timeOrigin,
    isLoading: account ? account.getAttribute('data-state') === 'loading' : document.readyState !== 'complete',
    containerPresent: Boolean(list),
    cards: [...(list?.querySelectorAll(lobby.card) ?? [])].map((card) => ({
      wuid: card.getAttribute('data-wuid')?.trim() || null,
      name: textOf(card, '.worldName'),
      avatarName: textOf(card, '.avatarName'),
      role: textOf(card, '.avatarRole'),
      gameWorldUrl: card.getAttribute('data-world-url'),
      canPlay: card.querySelector(lobby.playNow) !== null,
    })),
  };
}
