// Belongs to the single-barracks plan, which only tests call.

import { parseAmount } from '../../../game/texts.ts';
import { clamp } from '../../../utils/numbers.ts';
import { normalizeUnitId } from '../page/selectors.ts';

export type TrainingDecision =
  | { action: 'train'; unitId: string; amount: number; queueTime: number }
  | { action: 'skip'; reason: 'Queue full' | 'Not enough resources'; queueTime: number };

export type TrainingChoice = OrderSize & {
  queueTimeSeconds: number;
  maxTrainingQueueTime: number;
  unitId: string | number;
};

/** A mode that nobody knows counts as "fixed". */
type OrderSize = { trainMax: number; batchSize: number; amountMode?: string; amountPercent?: number };

/** The simple rule: it knows nothing of room, reservations or crop. */
export function decideTrainingAction(choice: TrainingChoice): TrainingDecision {
  const queueTime = choice.queueTimeSeconds;
  if (queueTime > choice.maxTrainingQueueTime) return { action: 'skip', reason: 'Queue full', queueTime };
  if (choice.trainMax <= 0) return { action: 'skip', reason: 'Not enough resources', queueTime };
  return { action: 'train', unitId: normalizeUnitId(choice.unitId), amount: calculateOrderAmount(choice), queueTime };
}

/** Hours, minutes and seconds, or the last two, or seconds alone; anything else is 0. */
export function parseDurationToSeconds(text: string | null): number {
  const pieces = (text ?? '').split(':');
  return pieces.length > 3 ? 0 : pieces.reduce((total, piece) => total * 60 + (parseAmount(piece) ?? 0), 0);
}

function calculateOrderAmount({ amountMode, batchSize, amountPercent, trainMax }: OrderSize): number {
  if (amountMode === 'maxAvailable') return trainMax;
  if (amountMode !== 'percentage') return Math.min(batchSize, trainMax);
  return amountPercent ? clamp(Math.floor((trainMax * amountPercent) / 100), 1, trainMax) : 0;
}
