/*
 * Tells the user that the bot plays in a neighbouring tab, and warns that its clicks take keyboard
 * focus, so typing elsewhere may land in the game.
 */
import type { gameWindow as english } from '../en/gameWindow.ts';

export const gameWindow: Record<keyof typeof english, string> = {
  'gameWindow.title': 'Ваш бот грає в сусідній вкладці',
  'gameWindow.watch': 'Щоб подивитися, виберіть вкладку гри вгорі цього вікна.',
  'gameWindow.keyboard':
    'Поки ви дивитеся, кожне його натискання забирає клавіатуру: те, що ви тим часом пишете в будь-якій програмі, може потрапити в гру. Перш ніж писати, поверніться на цю вкладку.',
};
