/*
 * Builds a complete attack for tests; the changes are spread last and so win over the defaults,
 * while detectedAt follows the clock, faked or not, at the call.
 */
import type { IncomingAttack } from '../../../game/attackRecord.ts';

/** An attack on village 1, read now, that lands in an hour. */
export function attackWith(changes: Partial<IncomingAttack> = {}): IncomingAttack {
  return {
    movementId: '987',
    sourceVillageId: '770',
    sourceVillageName: 'Raven Hollow',
    sourceVillageCoords: { x: -12, y: 34 },
    targetVillageId: '451',
    targetVillageDid: '1',
    targetVillageName: 'Home',
    movementTitle: 'Attack on Home',
    secondsUntilArrival: 3_600,
    timerText: '1:00:00',
    exactArrivalTime: '14:05:09',
    detectedAt: Date.now(),
    ...changes,
  };
}
