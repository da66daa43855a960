/*
 * Finds and drops the known attacks that have no estimated arrival. The caller decides which are
 * gone, and each drop is made in the registry and in the scan's copy alike.
 */
import type { AttackRegistry } from '../attacks/attackRegistry.ts';
import type { Registry, RegistryEntry } from '../attacks/registryEntry.ts';
import { log } from '../log.ts';

/** Attacks whose countdown could not be read. No clock tells when they have landed, only the game's pages. */
export type UndatedAttacks = {
  isAnyOn(villageId: string): boolean;
  forget(isGone: (entry: RegistryEntry) => boolean): void;
};

export function createUndatedAttacks(registry: AttackRegistry, known: Registry): UndatedAttacks {
  // Computed at each call, because `known` gains and loses entries during a scan.
  const list = () => Object.values(known).filter(({ estimatedArrivalAt }) => estimatedArrivalAt === null);

  return {
    isAnyOn: (villageId) => list().some(({ targetVillageDid }) => targetVillageDid === villageId),
    forget(isGone) {
      // The filter yields a separate array first, so deleting from `known` does not disturb the
      // loop.
      for (const { attackKey } of list().filter(isGone)) {
        registry.removeAttackFromRegistry(attackKey);
        delete known[attackKey];
        log.info(`Attack ${attackKey}, whose arrival was unknown, is no longer shown; dropped.`);
      }
    },
  };
}
