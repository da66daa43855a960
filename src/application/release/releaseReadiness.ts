/*
 * Merges the startup decision, the updater's state and the storage facts into one readiness
 * record, and makes the public variant that lacks the outcomes of the single inputs. Whether play
 * may start is taken over from the startup decision unchanged. An updater that was not evaluated
 * is listed as such but blocks nothing.
 */
import type { StorageFacts } from '../../modules/storage/runtimeStorage.ts';
import type { UpdaterBoundaryState } from '../../modules/updater/updaterContract.ts';
import type { StartupDecision, StartupInput } from './startupReadiness.ts';

export type ReleaseReadiness = ReturnType<typeof evaluateReleaseReadiness>;

export type PublicReadiness = Omit<ReleaseReadiness, 'inputs'>;

type ReadinessFacts = { startupDecision: StartupDecision; update: UpdaterBoundaryState; storage: StorageFacts | null };

/**
 * The satisfies clause makes the compiler demand a row for each StartupInput, while as const keeps
 * the states as literal types.
 */
const STATE_BY_FIRST_BLOCKER = {
  runtime: 'unsupported-runtime',
  version: 'configuration-required',
  channel: 'configuration-required',
  configuration: 'configuration-required',
  persistence: 'startup-blocked',
} as const satisfies Record<StartupInput, string>;

export function evaluateReleaseReadiness({ startupDecision, update, storage }: ReadinessFacts) {
  const { gameplayStartAllowed, userInterfaceAvailable, blockers, notEvaluated, inputs } = startupDecision;
  // Blockers arrive in evaluation order and the first one names the state: with channel and
  // persistence both blocked it is 'configuration-required', not 'startup-blocked'. An empty list
  // leaves first undefined, which gives 'ready'.
  const [first] = blockers;
  return {
    state: first ? STATE_BY_FIRST_BLOCKER[first.input] : ('ready' as const),
    gameplayStartAllowed,
    userInterfaceAvailable,
    blockers,
    notEvaluated: [...notEvaluated, ...(update.status === 'evaluated' ? [] : ['update'])],
    inputs,
    update: { status: update.status, phase: update.phase, code: update.code },
    storage: projectStorage(storage ?? {}),
  };
}

export function toPublicReadinessProjection({ inputs: _, ...readiness }: ReleaseReadiness): PublicReadiness {
  return readiness;
}

/** Names each field that it keeps, so that no place on the disk ever gets out. */
function projectStorage(facts: Partial<StorageFacts>) {
  // Comparing with true turns an absent fact into false, and the spreads copy the lists, so the
  // answer shares none with the facts. Null storage arrives as {} and gives the same shape.
  return {
    evaluated: facts.evaluated === true,
    status: facts.status ?? null,
    layoutVersion: facts.layoutVersion ?? null,
    migrationPerformed: facts.migrationPerformed === true,
    migratedCategories: [...(facts.migratedCategories ?? [])],
    legacyDetected: facts.legacyDetected === true,
    conflict: facts.conflict === true,
    profileMigrationRequired: facts.profileMigrationRequired === true,
    overrideDecision: facts.overrideDecision ?? null,
    rootSource: facts.rootSource ?? null,
    packaged: facts.packaged === true,
    categories: [...(facts.categories ?? [])],
  };
}
