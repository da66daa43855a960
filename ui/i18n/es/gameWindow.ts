/*
 * Tells the user in Spanish that the bot plays in a neighbouring tab and how to watch it.
 */
import type { gameWindow as english } from '../en/gameWindow.ts';

/**
 * The keyboard text warns that typing in another program can end up in the game while its tab is
 * being watched.
 */
export const gameWindow: Record<keyof typeof english, string> = {
  'gameWindow.title': 'Tu bot juega en la pestaña de al lado',
  'gameWindow.watch': 'Para mirar, elige la pestaña del juego en la parte de arriba de esta ventana.',
  'gameWindow.keyboard':
    'Mientras miras, cada una de sus pulsaciones se queda con el teclado: lo que escribas entonces en cualquier programa puede acabar en el juego. Vuelve a esta pestaña antes de escribir.',
};
