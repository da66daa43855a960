import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Defence } from './defence.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

export type Market = ReturnType<typeof composeMarket>;

export type MarketSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  building: Building;
  defence: Defence;
};

/** Moves resources between the villages and places offers. */
export function composeMarket(_surroundings: MarketSurroundings) {
  return defineModule({ workers: [] });
}
