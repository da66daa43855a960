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

export function readLobbyList(): LobbyList {
  const account = document.querySelector('#accountAvatars');
  const list = account?.querySelector('.worldList');
  const textOf = (card: Element, selector: string) => card.querySelector(selector)?.textContent?.trim() || null;
  return {
    openedAt: performance.timeOrigin,
    isLoading: account ? account.getAttribute('data-state') === 'loading' : document.readyState !== 'complete',
    containerPresent: Boolean(list),
    cards: [...(list?.querySelectorAll('.worldCard') ?? [])].map((card) => ({
      wuid: card.getAttribute('data-wuid')?.trim() || null,
      name: textOf(card, '.worldName'),
      avatarName: textOf(card, '.avatarName'),
      role: textOf(card, '.avatarRole'),
      gameWorldUrl: card.getAttribute('data-world-url'),
      canPlay: card.querySelector('button.playNow') !== null,
    })),
  };
}
