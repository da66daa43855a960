import type { TrainingBuildingType } from '../../../config/village.ts';
import type { OrderSignal } from '../page/orderVerification.ts';
import type { FillLimit } from './fillPlan.ts';
import type { BatchOutlook } from './smallestBatch.ts';

/** How the visit of one training building ended, with as much as it got to know. Queues are in seconds. */
export type TrainingBuildingResult = Partial<BatchOutlook> & {
  action: 'skipped' | 'dry-run' | 'trained' | 'failed';
  buildingType: TrainingBuildingType;
  buildingId: string;
  unitId: string;
  /** Null when it trained. */
  reason: string | null;
  amount?: number;
  queueTime?: number | null;
  observedAtMs?: number;
  trainMax?: number | null;
  limitedBy?: FillLimit | null;
  /** Absent where no press was due. */
  clickDispatched?: boolean;
  verified?: OrderSignal;
  attempts?: number;
  queueAfterSeconds?: number | null;
  observedAfterAtMs?: number;
  /** After an order that was not confirmed; null when that could not be saved. */
  paused?: boolean | null;
  /** The building could not be opened, and the page may be anywhere. */
  stopProcessing?: boolean;
};
