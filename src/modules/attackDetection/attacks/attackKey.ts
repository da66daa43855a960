import { estimateArrivalAt, type IncomingAttack } from '../../../game/attackRecord.ts';
import { shownText } from '../../../game/texts.ts';

/** Two reads of one countdown differ by less; on two sides of a step they still give two keys. */
const ARRIVAL_TOLERANCE_MS = 8_000;

/** The one name of an attack, on every page, in every scan and after a restart. */
export function buildAttackKey(attack: IncomingAttack): string {
  const movementId = attack.movementId?.trim();
  if (movementId) return `${attack.targetVillageId}:${movementId}`;

  const { x, y } = attack.sourceVillageCoords;
  return [
    attack.targetVillageId,
    attack.sourceVillageId ?? 'unknown-source',
    x === null || y === null ? 'unknown-coords' : `${x}|${y}`,
    attack.movementTitle ? attack.movementTitle.trim().toLowerCase() : 'unknown-title',
    // Stored keys have a place for a link to the movement's details, which the list does not offer.
    'unknown-href',
    arrivalPart(attack),
  ].join(':');
}

function arrivalPart(attack: IncomingAttack): string {
  const arrivalAt = estimateArrivalAt(attack);
  if (arrivalAt !== null) return String(Math.round(arrivalAt / ARRIVAL_TOLERANCE_MS));
  return `raw:${shownText(attack.exactArrivalTime || attack.timerText || 'unknown-arrival')}`;
}
