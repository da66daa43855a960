/*
 * Turkish notice telling the user that the bot plays in a neighbouring tab and how to watch it.
 */
import type { gameWindow as english } from '../en/gameWindow.ts';

/**
 * The keyboard text is a warning, not a hint: keep both the cause, that a bot click takes the
 * keyboard, and the remedy, returning to this tab before typing.
 */
export const gameWindow: Record<keyof typeof english, string> = {
  'gameWindow.title': 'Botunuz yandaki sekmede oynuyor',
  'gameWindow.watch': 'İzlemek için bu pencerenin üstündeki oyun sekmesini seçin.',
  'gameWindow.keyboard':
    'Siz izlerken botun her tıklaması klavyeyi alır: o sırada herhangi bir programda yazdıklarınız oyuna gidebilir. Yazmadan önce bu sekmeye dönün.',
};
