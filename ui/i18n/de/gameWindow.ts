/*
 * Explains in German that the bot plays in a neighbouring tab, how to watch it, and why typing
 * meanwhile is risky.
 */
import type { gameWindow as english } from '../en/gameWindow.ts';

/**
 * The keyboard warning covers typing in other programs too, because the bot's clicks take the
 * keyboard focus while the game tab is being watched.
 */
export const gameWindow: Record<keyof typeof english, string> = {
  'gameWindow.title': 'Dein Bot spielt im Tab nebenan',
  'gameWindow.watch': 'Zum Zuschauen wähle oben in diesem Fenster den Tab des Spiels.',
  'gameWindow.keyboard':
    'Solange du zuschaust, nimmt sich jeder seiner Klicks die Tastatur: Was du dabei in irgendeinem Programm tippst, kann im Spiel landen. Komm hierher zurück, bevor du tippst.',
};
