import { isRecord } from '../utils/readers.ts';

export type StartDecision = { ok: boolean; code?: string | null; log?: string };

/** Decides whether a start may go on. It can take its time, and asks meanwhile whether the start still stands. */
export type AuthorizeStart = (options: { shouldAbort: () => boolean }) => Promise<StartDecision>;

/** What may be played where the bot runs. */
export type GameplayPolicy = {
  authorizeStart: AuthorizeStart;
  isWorkerAllowed(name: string): boolean;
  isLiveStatusIntervalPaused(): boolean;
};

/** The policy in force, and the way in for a host that brings its own. */
export type PlatformGameplay = GameplayPolicy & {
  /** Takes the host's policy, once, and hands it the controls of the bot in return. */
  configure<Controls extends object>(policy: unknown, controls: Controls): PlatformGameplayAnswer<Controls>;
};

export type PlatformGameplayAnswer<Controls> = Readonly<
  | ({ ok: true; code: null } & Controls)
  | {
      ok: false;
      code:
        | 'platform-gameplay-not-platform-runtime'
        | 'platform-gameplay-already-configured'
        | 'platform-gameplay-policy-invalid';
    }
>;

export type PlatformGameplayDeps = {
  /** Whether a host shows the game, instead of a browser of ours. */
  isPlatformRuntime: boolean;
  /** Decides on starts where no host does. */
  authorizeStart: AuthorizeStart;
};

type HostPolicy = Pick<GameplayPolicy, 'authorizeStart' | 'isWorkerAllowed'> & {
  isLiveStatusIntervalPaused?: (() => boolean) | null;
};

export function createPlatformGameplay({ isPlatformRuntime, authorizeStart }: PlatformGameplayDeps): PlatformGameplay {
  const withoutHost: HostPolicy = isPlatformRuntime
    ? {
        authorizeStart: async () => ({ ok: false, code: 'platform-gameplay-policy-missing' }),
        isWorkerAllowed: () => false,
      }
    : { authorizeStart, isWorkerAllowed: () => true };
  let hostPolicy: HostPolicy | null = null;
  const policy = () => hostPolicy ?? withoutHost;

  return {
    authorizeStart: (options) => policy().authorizeStart(options),
    isWorkerAllowed: (name) => policy().isWorkerAllowed(name),
    isLiveStatusIntervalPaused: () => policy().isLiveStatusIntervalPaused?.() ?? false,
    configure(offered, controls) {
      if (!isPlatformRuntime) return Object.freeze({ ok: false, code: 'platform-gameplay-not-platform-runtime' });
      if (hostPolicy) return Object.freeze({ ok: false, code: 'platform-gameplay-already-configured' });
      if (!isHostPolicy(offered)) return Object.freeze({ ok: false, code: 'platform-gameplay-policy-invalid' });
      hostPolicy = offered;
      return Object.freeze({ ok: true, code: null, ...controls });
    },
  };
}

function isHostPolicy(raw: unknown): raw is HostPolicy {
  if (!isRecord(raw)) return false;
  const { authorizeStart, isWorkerAllowed, isLiveStatusIntervalPaused = null } = raw;
  return (
    typeof authorizeStart === 'function' &&
    typeof isWorkerAllowed === 'function' &&
    (isLiveStatusIntervalPaused === null || typeof isLiveStatusIntervalPaused === 'function')
  );
}
