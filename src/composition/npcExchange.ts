import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

export type NpcExchange = ReturnType<typeof composeNpcExchange>;

export type NpcExchangeSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  building: Building;
};

/** Trades the capital's resources with the game's merchant. */
export function composeNpcExchange(_surroundings: NpcExchangeSurroundings) {
  return defineModule({ workers: [] });
}
