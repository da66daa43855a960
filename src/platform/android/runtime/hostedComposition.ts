import type { ExecutorAuthority } from '../../../application/executorControl.ts';
import type { GameplayDecision } from '../../../application/gameplayGate.ts';
import type { GameplayPolicy, PlatformGameplayAnswer } from '../../../application/platformGameplay.ts';
import type { RuntimeState } from '../../../application/runtimeState.ts';
import type { HostServices } from '../../../composition/host.ts';
import type { Config } from '../../../config/config.ts';
import type { CommandObject } from '../../../control/commandObjectTypes.ts';

/** What the host uses of `index.ts`. */
export type HostedComposition = {
  commandObject: CommandObject;
  executorAuthority: ExecutorAuthority;
  /** Brings the secure storage, and starts what the modules do in the background. */
  configureDesktop(services: HostServices): void;
  /** Ends that again. */
  shutDown(): Promise<unknown>;
  buildSanitizedLifecycleStatus(): unknown;
  platformAccess: {
    config: Pick<Config, 'lobbyUrl' | 'username' | 'password' | 'telegram'>;
    pageCoverGuard: unknown;
    configurePlatformGameplay(policy: GameplayPolicy): PlatformGameplayAnswer<BotControls>;
    authorizeGameplayStartCommand(): GameplayDecision;
    getSelectedGameWorldUrl(): string | null;
    clearWorldSelectionRequired(): void;
    /** Asking begins and ends the shared break when that is due. */
    isOnLongBreak(): boolean;
  };
};

export type BotControls = Pick<RuntimeState, 'getLifecycleState' | 'isVillagesReady' | 'onTransition'> & {
  start(): Promise<unknown>;
  stop(): Promise<unknown>;
};

/** Loads it as a module: it composes the bot, once, and starts nothing. */
export type LoadComposition = () => Promise<HostedComposition>;
