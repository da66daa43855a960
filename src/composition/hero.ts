import { defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Defence } from './defence.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

export type Hero = ReturnType<typeof composeHero>;

export type HeroSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  defence: Defence;
};

/** Sends the hero on adventures and against oases. */
export function composeHero(_surroundings: HeroSurroundings) {
  return defineModule({ workers: [] });
}
