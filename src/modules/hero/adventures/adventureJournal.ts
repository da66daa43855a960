/*
 * Turns the end of an adventure step into what is stored and logged. One outcome word leads to
 * both the task code and, where the step counts as a run, the run outcome. The helpers take the
 * store from the caller and keep nothing themselves.
 */
import { heroLog } from '../heroLog.ts';
import type { AdventureState, AdventureTaskRecord, ExploreTarget, StartedAdventure } from '../state/adventureState.ts';
import { ADVENTURE_RUN_OUTCOME, type AdventureRun } from '../state/runRecords.ts';
import { ADVENTURE_TASK_CODE, type AdventureTaskInputs } from './adventureTaskTypes.ts';

/** An adventure that was chosen, and when. */
export type AdventureStep = { at: string; target: ExploreTarget };

type Store = AdventureTaskInputs['store'];
type TaskOutcome = AdventureTaskRecord['outcome'];

/**
 * The type check demands a code for each outcome, so a new outcome without one does not compile.
 */
export const TASK_CODE_BY_OUTCOME = {
  skipped: ADVENTURE_TASK_CODE.SKIPPED,
  'dry-run': ADVENTURE_TASK_CODE.DRY_RUN,
  'not-pressed': ADVENTURE_TASK_CODE.NOT_PRESSED,
  started: ADVENTURE_TASK_CODE.STARTED,
  'not-started': ADVENTURE_TASK_CODE.NOT_STARTED,
  unknown: ADVENTURE_TASK_CODE.UNKNOWN,
} as const satisfies Record<TaskOutcome, string>;

/**
 * Skipped and not pressed are left out, so the compiler refuses to append a run for them.
 */
const RUN_OUTCOME_BY_OUTCOME = {
  'dry-run': ADVENTURE_RUN_OUTCOME.DRY_RUN,
  started: ADVENTURE_RUN_OUTCOME.STARTED,
  'not-started': ADVENTURE_RUN_OUTCOME.NOT_STARTED,
  unknown: ADVENTURE_RUN_OUTCOME.UNKNOWN,
} as const;

/** Replaces the named keys of the state as it is now; answers whether that is stored. */
export function updateAdventures(store: Store, changes: Partial<AdventureState>): boolean {
  // Read anew right before writing, so that keys changed since the caller's own read are kept. If
  // the read fails, nothing is written. A named key is replaced whole, not merged deeper.
  const stored = store.readAdventures();
  return stored.ok && store.writeAdventures({ ...stored.state, ...changes }).ok;
}

export function taskRecord(
  { at, target }: { at: string; target?: ExploreTarget },
  outcome: TaskOutcome,
  reasons: string[],
): AdventureTaskRecord {
  // A step that ended before a choice has no target, and its number is null.
  return { at, outcome, code: TASK_CODE_BY_OUTCOME[outcome], reasons, number: target?.number ?? null };
}

export function appendAdventureRun(
  store: Store,
  { at, target: { number, place, danger, durationSeconds } }: AdventureStep,
  ending: keyof typeof RUN_OUTCOME_BY_OUTCOME,
  facts: Partial<Pick<AdventureRun, 'blockers' | 'reasonCode'>> & { started?: StartedAdventure | null },
): void {
  const outcome = RUN_OUTCOME_BY_OUTCOME[ending];
  // The id comes from the outcome, the time of the step and the number, so the same step with the
  // same ending gets the same id again.
  const { ok } = store.appendRun({
    id: `${outcome}-${Date.parse(at)}-${number}`,
    kind: 'adventure',
    outcome,
    at,
    number,
    place,
    danger,
    durationSeconds,
    arrivalAt: facts.started?.arrivalAt ?? null,
    arrivalClock: facts.started?.arrivalClock ?? null,
    blockers: facts.blockers ?? [],
    reasonCode: facts.reasonCode ?? null,
  });
  // A failed append is only logged and the caller is not told, so the step goes on without its run
  // record.
  if (!ok) heroLog.info(`adventure run not stored: ${ADVENTURE_TASK_CODE.STATE_WRITE_FAILED}`);
}

/**
 * Takes the duration as the target's own text, while a stored run keeps the seconds.
 */
export function describeTarget({ number, place, danger, durationText }: ExploreTarget): string {
  return `#${number} ${place} ${danger} ${durationText}`;
}
