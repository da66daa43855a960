/*
 * Gathers the few functions and objects through which a host that shows the game can steer and
 * watch the bot. It creates no state of its own: start, stop and the lifecycle come from the bot
 * and the foundation, and a gameplay policy is passed on together with them.
 */
import type { GameplayPolicy } from '../application/platformGameplay.ts';
import type { Bot } from './bot.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';

export type PlatformAccessSurroundings = { foundation: Foundation; game: Game; bot: Bot };

/** What a host that shows the game itself needs beside the command object. */
export function composePlatformAccess({ foundation, game, bot }: PlatformAccessSurroundings) {
  const { start, stop } = bot.botApplication;
  const { getLifecycleState, isVillagesReady, onTransition } = foundation.runtimeState;
  const controls = { start, stop, getLifecycleState, isVillagesReady, onTransition };

  return {
    config: foundation.config,
    pageCoverGuard: game.pageCoverGuard,
    // The host brings only the policy; the lifecycle controls are added here, so it can't supply
    // others.
    configurePlatformGameplay: (policy: GameplayPolicy) => game.platformGameplay.configure(policy, controls),
    authorizeGameplayStartCommand: foundation.authorizeGameplay,
    getSelectedGameWorldUrl: foundation.getSelectedGameWorldUrl,
    clearWorldSelectionRequired: game.session.clearWorldSelectionRequired,
    // Called without a module, so it asks about long breaks in general rather than one module's.
    isOnLongBreak: () => foundation.longBreaks.isOnLongBreak(),
  };
}
