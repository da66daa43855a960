/*
 * Defines the phases an updater can be in and turns an untyped decision into a state with fixed
 * fields. normalizeUpdateDecision first builds a not-evaluated state from the context. It returns
 * that state as it is when the decision is no record or names no known phase; otherwise it reads
 * the decision and borrows only the channel and the running version from it.
 */
import { asText, isRecord, oneOf } from '../../utils/readers.ts';

/**
 * Derived from the values of UPDATER_PHASE, so a phase added there widens this type, and the
 * transition table in updateState.ts stops compiling until it has a row for it.
 */
export type UpdaterPhase = (typeof UPDATER_PHASE)[keyof typeof UPDATER_PHASE];

export type UpdateContext = { currentVersion?: string | null; channel?: string | null };

/** What an updater answers, as the release reads it. Without an updater the flags are null: nobody has said no. */
export type UpdaterBoundaryState = Readonly<{
  status: (typeof UPDATER_EVALUATION_STATUS)[keyof typeof UPDATER_EVALUATION_STATUS];
  channel: string | null;
  phase: UpdaterPhase;
  currentVersion: string | null;
  latestVersion: string | null;
  updateAvailable: boolean | null;
  downloading: boolean | null;
  ready: boolean | null;
  failed: boolean | null;
  code: string | null;
}>;

const UPDATER_EVALUATION_STATUS = { EVALUATED: 'evaluated', NOT_EVALUATED: 'not-evaluated' } as const;

const UPDATER_PHASE = {
  IDLE: 'idle',
  CHECKING: 'checking',
  UP_TO_DATE: 'up-to-date',
  AVAILABLE: 'available',
  DOWNLOADING: 'downloading',
  READY: 'ready',
  INSTALLING: 'installing',
  FAILED: 'failed',
  CONFIGURATION_ERROR: 'configuration-error',
  DISABLED: 'disabled',
} as const;

const UPDATER_PHASE_VALUES: readonly UpdaterPhase[] = Object.values(UPDATER_PHASE);
const UPDATER_NOT_IMPLEMENTED_CODE = 'updater-not-implemented';

/** Each field in words, for people. */
export const UPDATER_STATE_SHAPE: Readonly<Record<keyof UpdaterBoundaryState, string>> = {
  status: 'Whether an updater has answered.',
  channel: 'The release channel, if known.',
  phase: 'What the updater is doing.',
  currentVersion: 'The running version, if known.',
  latestVersion: 'The newest release, if known.',
  updateAvailable: 'Whether a newer release is known; none without an updater.',
  downloading: 'Whether it is being downloaded; none without an updater.',
  ready: 'Whether it waits to be installed; none without an updater.',
  failed: 'Whether the last step failed; none without an updater.',
  code: 'Why the updater stands where it does, if it says so.',
};

const asPhase = oneOf(UPDATER_PHASE_VALUES);

function createNotEvaluatedUpdateState(context: UpdateContext = {}): UpdaterBoundaryState {
  // The phase has to hold something, so it says 'idle' here; the status is what tells this apart
  // from an updater that really is idle.
  return {
    status: UPDATER_EVALUATION_STATUS.NOT_EVALUATED,
    channel: context.channel ?? null,
    phase: UPDATER_PHASE.IDLE,
    currentVersion: context.currentVersion ?? null,
    latestVersion: null,
    updateAvailable: null,
    downloading: null,
    ready: null,
    failed: null,
    code: UPDATER_NOT_IMPLEMENTED_CODE,
  };
}

export function normalizeUpdateDecision(decision: unknown, context: UpdateContext = {}): UpdaterBoundaryState {
  const known = createNotEvaluatedUpdateState(context);
  const phase = isRecord(decision) ? asPhase(decision.phase) : null;
  // The record is checked a second time because the phase alone doesn't tell the compiler that the
  // decision can be read below.
  if (!isRecord(decision) || !phase) return known;
  // The three flags follow from the phase alone, so { phase: 'ready', ready: false } still gives
  // ready true. updateAvailable has to be exactly true; the text 'true' or a 1 counts as false.
  // latestVersion and code have no fallback in the context.
  return {
    status: UPDATER_EVALUATION_STATUS.EVALUATED,
    channel: asText(decision.channel) ?? known.channel,
    phase,
    currentVersion: asText(decision.currentVersion) ?? known.currentVersion,
    latestVersion: asText(decision.latestVersion),
    updateAvailable: decision.updateAvailable === true,
    downloading: phase === UPDATER_PHASE.DOWNLOADING,
    ready: phase === UPDATER_PHASE.READY,
    failed: phase === UPDATER_PHASE.FAILED,
    code: asText(decision.code),
  };
}
