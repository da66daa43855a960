/*
 * Decides the fate of attacks whose cancel window has passed: each is kept as fixed, dropped as
 * cancelled, or left pending after a failed attempt. The evidence comes from the caller, either
 * directly or as a list that was read. A drop changes the registry and the scan's own copy
 * together, and then tells the listener.
 */
import type { IncomingAttack } from '../../../game/attackRecord.ts';
import { type CancelWindowRecheck, listPendingCancelWindowRechecks, type Registry } from '../attacks/registryEntry.ts';
import { log } from '../log.ts';
import type { IncomingPagesRead } from './incomingPages.ts';
import { callBack } from './registration.ts';
import type { ScanDeps } from './scanTypes.ts';

/** Settles whether attacks are still on their way. Only proof drops one; in doubt it stays. */
export type Rechecks = {
  /** Those that were due when the scan began. */
  readonly due: readonly CancelWindowRecheck[];
  markFixed(recheck: CancelWindowRecheck, villageName: string, detail: string): void;
  dropAsCancelled(recheck: CancelWindowRecheck, villageName: string): void;
  resolveFromList(recheck: CancelWindowRecheck, villageName: string, list: ReadList): void;
  countFailedAttempt(recheck: CancelWindowRecheck, villageName: string): void;
};

/**
 * The box count stands beside the rows because only their agreement shows that the list is whole.
 */
export type ReadList = Pick<IncomingPagesRead, 'attacks' | 'seenAttacks' | 'complete'> & {
  movementCount: number | null;
};

export function createRechecks(
  { registry, onAttackCancelled }: Pick<ScanDeps, 'registry' | 'onAttackCancelled'>,
  known: Registry,
  now: number,
): Rechecks {
  return {
    due: listPendingCancelWindowRechecks(known, now).filter(({ dueAt }) => dueAt <= now),
    markFixed,
    dropAsCancelled,
    resolveFromList(recheck, villageName, list) {
      // A reason means doubt or proof of presence, and both keep the attack; only null leads to a
      // drop.
      const whyKept = findReasonToKeep(recheck.movementId, list);
      if (whyKept) markFixed(recheck, villageName, whyKept);
      else dropAsCancelled(recheck, villageName);
    },
    countFailedAttempt({ attackKey }, villageName) {
      const { recorded, attempts, capped } = registry.recordCancelWindowRecheckFailure(attackKey);
      // If the registry recorded no failure, there is no attempt to report.
      if (!recorded) return;
      const outcome = capped
        ? `failed ${attempts} times; giving up and keeping the attack`
        : `not completed (attempt ${attempts}); it stays pending`;
      log.warn(`Village: ${villageName}: cancel-window re-check of ${attackKey} ${outcome}.`);
    },
  };

  function markFixed({ attackKey }: CancelWindowRecheck, villageName: string, detail: string): void {
    registry.markCancelWindowChecked(attackKey);
    log.info(`Village: ${villageName}: attack ${attackKey} fixed (${detail}).`);
  }

  function dropAsCancelled({ attackKey }: CancelWindowRecheck, villageName: string): void {
    // The registry goes first: if that call throws, `known` still holds the attack and no
    // cancellation is announced.
    registry.removeAttackFromRegistry(attackKey);
    delete known[attackKey];
    log.info(
      `Village: ${villageName}: attack ${attackKey} is no longer listed after its cancel window; treated as cancelled and dropped.`,
    );
    callBack('onAttackCancelled', () => onAttackCancelled(attackKey));
  }
}

/** Whether the list holds every attack on the village, so that one that it lacks is gone. */
export function isConclusive({ attacks, complete, movementCount }: ReadList): boolean {
  // Needs a walk to the end, as many rows as the movements box states, and no movement id twice.
  // Ids 7, 8, 8 against a count of 3 fail, since the repeat may stand in for a missing attack. A
  // null count never matches.
  const ids = movementIdsOf(attacks);
  return complete && attacks.length === movementCount && new Set(ids).size === ids.length;
}

function findReasonToKeep(movementId: string | null, list: ReadList): string | null {
  // A missing id becomes an empty text, which matches no row because blank ids are left out of the
  // lists. Such an attack is therefore kept.
  const id = movementId?.trim() ?? '';
  if (movementIdsOf(list.attacks).includes(id)) return 'still listed after its cancel window';
  // An attack met only in the first walk may have moved rather than gone, so it is kept even if
  // the last walk looks conclusive.
  if (movementIdsOf(list.seenAttacks).includes(id)) return 'seen only before the restart; kept';
  return id !== '' && isConclusive(list) ? null : 'Rally Point list not conclusive; kept';
}

function movementIdsOf(attacks: IncomingAttack[]): string[] {
  return attacks.flatMap(({ movementId }) => movementId?.trim() || []);
}
