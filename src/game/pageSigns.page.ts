/** What a page shows of the game session. */
export type PageSigns = {
  /** The signed-in lobby's list of the account's avatars. */
  accountAvatars: boolean;
  passwordField: boolean;
  /** The frame around every page of a game world. */
  gameFrame: boolean;
};

export function readPageSigns(gameHeader: string): PageSigns {
  const shows = (selector: string) => document.querySelector(selector) !== null;
  return {
    accountAvatars: shows('#accountAvatars'),
    passwordField: shows('input[name="password"]'),
    gameFrame: shows(gameHeader),
  };
}
