import type { IncomingAttackRecord } from '../../game/attackRecord.ts';
import type { AttackRegistry } from './attacks/attackRegistry.ts';
import type { ActiveAttack } from './attacks/registryEntry.ts';
import { callBack } from './scan/registration.ts';

/** How attacks reach the dodge. */
export type DodgeOffers = {
  offerNewAttack(attack: IncomingAttackRecord): void;
  /**
   * For the end of a scan, and for new settings: offers the stored attacks that are still on their way and never got a
   * job, since the process died in between, or the village's target was set only after the alarm.
   */
  offerUnservedAttacks(): void;
};

export type DodgeOffersDeps = {
  registry: Pick<AttackRegistry, 'getActiveAttacksFromRegistry'>;
  scheduleAutoDodgeJob(attack: IncomingAttackRecord): unknown;
  /** Whether a dodge could be planned for the attack, and none ever was. */
  lacksDodgeJob(attack: { attackKey: string; targetVillageDid: string }): boolean;
  onAttackDetected(attack: IncomingAttackRecord): void;
};

export function createDodgeOffers(deps: DodgeOffersDeps): DodgeOffers {
  const offeredInThisScan = new Set<string>();

  return {
    offerNewAttack(attack) {
      offeredInThisScan.add(attack.attackKey);
      try {
        deps.scheduleAutoDodgeJob(attack);
      } finally {
        deps.onAttackDetected(attack);
      }
    },
    offerUnservedAttacks() {
      const now = Date.now();
      callBack('onNewAttack', () => {
        for (const stored of deps.registry.getActiveAttacksFromRegistry(now)) {
          const attack = offeredInThisScan.has(stored.attackKey) ? null : stillComing(stored, now);
          if (attack && deps.lacksDodgeJob(attack)) deps.scheduleAutoDodgeJob(attack);
        }
      });
      offeredInThisScan.clear();
    },
  };
}

/** The attack as the rally point would show it now, less what the registry does not keep. */
function stillComing(stored: ActiveAttack, now: number): IncomingAttackRecord | null {
  const { estimatedArrivalAt, targetVillageDid, targetVillageCoords, ...attack } = stored;
  if (estimatedArrivalAt === null || estimatedArrivalAt <= now || targetVillageDid === null) return null;
  const secondsUntilArrival = Math.ceil((estimatedArrivalAt - now) / 1_000);
  return {
    ...attack,
    targetVillageDid,
    targetVillageId: attack.targetVillageId ?? targetVillageDid,
    ...(targetVillageCoords && { targetVillageCoords }),
    sourceVillageId: null,
    sourceVillageName: null,
    sourceVillageCoords: attack.sourceVillageCoords ?? { x: null, y: null },
    movementTitle: null,
    timerText: '',
    secondsUntilArrival,
    detectedAt: estimatedArrivalAt - secondsUntilArrival * 1_000,
  };
}
