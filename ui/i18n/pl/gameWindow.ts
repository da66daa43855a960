/*
 * Holds the Polish notice that the bot plays in a neighbouring tab, including the warning that its
 * clicks take over the keyboard.
 */
import type { gameWindow as english } from '../en/gameWindow.ts';

/**
 * The keyboard text must keep its advice to return to this tab before typing, since keystrokes
 * could otherwise land in the game.
 */
export const gameWindow: Record<keyof typeof english, string> = {
  'gameWindow.title': 'Twój bot gra w karcie obok',
  'gameWindow.watch': 'Aby popatrzeć, wybierz kartę gry u góry tego okna.',
  'gameWindow.keyboard':
    'Gdy patrzysz, każde jego kliknięcie przejmuje klawiaturę: to, co wtedy piszesz w dowolnym programie, może trafić do gry. Zanim zaczniesz pisać, wróć do tej karty.',
};
