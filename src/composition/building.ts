import { defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import { NO_BUILDING } from './notYet.ts';
import type { Villages } from './villages.ts';

export type Building = ReturnType<typeof composeBuilding>;

export type BuildingSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
};

/** Raises the villages by their approved plans. */
export function composeBuilding(_surroundings: BuildingSurroundings) {
  return defineModule({ workers: [], ...NO_BUILDING });
}
