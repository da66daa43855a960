import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import { NO_MILITARY } from './notYet.ts';
import type { Villages } from './villages.ts';

export type Military = ReturnType<typeof composeMilitary>;

export type MilitarySurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  building: Building;
};

/** Trains troops. */
export function composeMilitary(_surroundings: MilitarySurroundings) {
  return defineModule({ workers: [], ...NO_MILITARY });
}
