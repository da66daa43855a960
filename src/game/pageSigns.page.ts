import { FRAME } from './frame.ts';

/** What a page shows of the game session. */
export type PageSigns = {
  /** The signed-in lobby's list of the account's avatars. */
  accountAvatars: boolean;
  passwordField: boolean;
  /** The frame around every page of a game world. */
  gameFrame: boolean;
};

export const PAGE_SIGNS: Readonly<Record<keyof PageSigns, string>> = {
  accountAvatars: '#accountAvatars',
  passwordField: 'input[name="password"]',
  gameFrame: FRAME.header,
};

export function readPageSigns(signs: typeof PAGE_SIGNS): PageSigns {
  const shows = (selector: string) => document.querySelector(selector) !== null;
  return {
    accountAvatars: shows(signs.accountAvatars),
    passwordField: shows(signs.passwordField),
    gameFrame: shows(signs.gameFrame),
  };
}
