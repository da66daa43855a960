import type { StorageFacts } from '../modules/storage/runtimeStorage.ts';

/** As far as the gate asks: whether other devices could play this account, and whether this one may. */
export type ExecutorStanding = { status: string; hasAuthority: boolean };

export type GameplayDecision = Readonly<{
  allowed: boolean;
  code: (typeof GAMEPLAY_AUTHORIZATION_CODE)[keyof typeof GAMEPLAY_AUTHORIZATION_CODE];
  /** How the executor stands, where that is the reason. */
  detail: string | null;
  /** A refusal withholds gameplay only. */
  userInterfaceAvailable: true;
}>;

export type GameplayFacts = {
  storageReady?: boolean;
  appReady?: boolean;
  executorAuthority?: ExecutorStanding | null;
};

export type GameplayGateDeps = {
  getStorageFacts: () => StorageFacts;
  /** Whether the program knows its own version; one that doesn't is not whole. */
  isVersionKnown: () => boolean;
  getExecutorAuthority: () => ExecutorStanding | null;
};

export const GAMEPLAY_AUTHORIZATION_CODE = {
  ALLOWED: 'gameplay-allowed',
  STORAGE_NOT_READY: 'gameplay-blocked-storage-not-ready',
  APP_NOT_READY: 'gameplay-blocked-app-not-ready',
  EXECUTOR_NOT_HELD: 'gameplay-blocked-executor-not-held',
} as const;

const NOT_COORDINATED = 'not-configured';

/** The one gate that starts, worker cycles and run-now commands ask. */
export function createGameplayGate(deps: GameplayGateDeps): () => GameplayDecision {
  return () =>
    authorizeGameplay({
      storageReady: isStorageReady(deps.getStorageFacts()),
      appReady: deps.isVersionKnown(),
      executorAuthority: deps.getExecutorAuthority(),
    });
}

/** Storage is judged first: nothing opens gameplay over a store that is half laid out. */
export function authorizeGameplay({ storageReady, appReady, executorAuthority }: GameplayFacts): GameplayDecision {
  if (storageReady !== true) return decide('STORAGE_NOT_READY');
  if (appReady !== true) return decide('APP_NOT_READY');
  if (executorAuthority && executorAuthority.status !== NOT_COORDINATED && executorAuthority.hasAuthority !== true) {
    return decide('EXECUTOR_NOT_HELD', executorAuthority.status);
  }
  return decide('ALLOWED');
}

export function isStorageReady({ skipped, evaluated, gameplayStartAllowed }: StorageFacts): boolean {
  return skipped || (evaluated && gameplayStartAllowed);
}

function decide(outcome: keyof typeof GAMEPLAY_AUTHORIZATION_CODE, detail: string | null = null): GameplayDecision {
  return Object.freeze({
    allowed: outcome === 'ALLOWED',
    code: GAMEPLAY_AUTHORIZATION_CODE[outcome],
    detail,
    userInterfaceAvailable: true,
  });
}
