/*
 * Judges each startup input and derives from the outcomes whether play may start. An input ends as
 * ok, as blocked with a code, or as not evaluated, and the lists of blockers and of inputs not
 * evaluated are read off those outcomes in one fixed order. Nothing is looked up here, so the
 * caller gathers the facts first. An input that was not evaluated does not block.
 */
import type { StorageFacts } from '../../modules/storage/runtimeStorage.ts';
import type { AppIdentity } from './appIdentity.ts';

export type StartupInput = (typeof INPUT_EVALUATION_ORDER)[number];

export type StartupDecision = {
  ready: boolean;
  gameplayStartAllowed: boolean;
  /**
   * The type admits only true: blockers hold back play, not the interface.
   */
  userInterfaceAvailable: true;
  blockers: readonly { input: StartupInput; code: string }[];
  notEvaluated: readonly StartupInput[];
  inputs: Readonly<Record<StartupInput, InputOutcome>>;
};

export type StartupFacts = {
  identity: Pick<AppIdentity, 'versionStatus' | 'channelStatus'>;
  /**
   * Null means that nobody looked, which gives 'not-evaluated' instead of a blocker; the same
   * holds for persistence.
   */
  configuration: { valid: boolean } | null;
  persistence: PersistenceCheck | null;
  /** What the host knows of whether this runtime can play at all. */
  runtimeSupport: { supported: boolean; code?: string } | null;
};

export type PersistenceCheck = { initialized: boolean; code: string | null; storage: StorageFacts | null };

type InputOutcome = { status: 'ok' | 'not-evaluated'; code: null } | { status: 'blocked'; code: string };

/**
 * The order decides more than the listing, since evaluateReleaseReadiness takes its state from the
 * first blocker. StartupInput is derived from this list, so a new name also needs an outcome in
 * inputs and a row in STATE_BY_FIRST_BLOCKER.
 */
const INPUT_EVALUATION_ORDER = ['runtime', 'version', 'channel', 'configuration', 'persistence'] as const;

const STARTUP_BLOCKER_CODE = {
  REQUIRED_CONFIGURATION_MISSING: 'required-configuration-missing',
  RELEASE_CHANNEL_INVALID: 'release-channel-invalid',
  APP_VERSION_UNRESOLVED: 'app-version-unresolved',
  PERSISTENCE_INITIALIZATION_FAILED: 'persistence-initialization-failed',
  RUNTIME_UNSUPPORTED: 'runtime-unsupported',
} as const;

/**
 * A status without a row here does not block the start.
 */
const STORAGE_STATUS_BLOCKER_CODE: Readonly<Record<string, string>> = {
  'migration-required': 'storage-migration-required',
  'migration-failed': 'storage-migration-failed',
  'storage-conflict': 'storage-conflict',
  'storage-invalid': 'storage-invalid',
};

const OK: InputOutcome = { status: 'ok', code: null };
const NOT_EVALUATED: InputOutcome = { status: 'not-evaluated', code: null };

export function evaluateStartupReadiness({
  identity,
  configuration,
  persistence,
  runtimeSupport,
}: StartupFacts): StartupDecision {
  // Only supported: false blocks the runtime, so null facts pass as ok. An empty code from the
  // host is replaced by the general one.
  const inputs = {
    runtime: demand(
      runtimeSupport?.supported !== false,
      runtimeSupport?.code || STARTUP_BLOCKER_CODE.RUNTIME_UNSUPPORTED,
    ),
    version: demand(identity.versionStatus.valid, STARTUP_BLOCKER_CODE.APP_VERSION_UNRESOLVED),
    channel: demand(identity.channelStatus.valid, STARTUP_BLOCKER_CODE.RELEASE_CHANNEL_INVALID),
    configuration: configuration
      ? demand(configuration.valid, STARTUP_BLOCKER_CODE.REQUIRED_CONFIGURATION_MISSING)
      : NOT_EVALUATED,
    persistence: persistence ? judgePersistence(persistence) : NOT_EVALUATED,
  };
  // Returning an empty array drops an input without a code and keeps the order of the others. An
  // invalid version and an invalid channel thus give two entries, version first.
  const blockers = INPUT_EVALUATION_ORDER.flatMap((input) => {
    const { code } = inputs[input];
    return code === null ? [] : { input, code };
  });
  const notEvaluated = INPUT_EVALUATION_ORDER.filter((input) => inputs[input].status === 'not-evaluated');
  const ready = blockers.length === 0;
  return { ready, gameplayStartAllowed: ready, userInterfaceAvailable: true, blockers, notEvaluated, inputs };
}

function judgePersistence({ initialized, storage }: PersistenceCheck): InputOutcome {
  // Comes before the storage status, so a start without its folders reports only this code,
  // whatever the storage facts say.
  if (!initialized) return demand(false, STARTUP_BLOCKER_CODE.PERSISTENCE_INITIALIZATION_FAILED);
  // The status counts only when storage was evaluated: then 'migration-required' gives
  // 'storage-migration-required', while null facts end as OK.
  const code = storage?.evaluated ? STORAGE_STATUS_BLOCKER_CODE[storage.status ?? ''] : undefined;
  return code ? demand(false, code) : OK;
}

/**
 * The code matters only when the demand fails. OK is one shared object, so outcomes must not be
 * changed in place.
 */
function demand(holds: boolean, code: string): InputOutcome {
  return holds ? OK : { status: 'blocked', code };
}
