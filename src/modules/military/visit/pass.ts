import type { VillageRecord } from '../../../config/village.ts';
import type { TrainingPageRead } from '../../dataHub/publishers/reads.ts';
import type { GameTelemetryHooks } from '../../gameTelemetry/gameTelemetryHooks.ts';
import type { NextBuildCosts } from '../../resourcePlanning/nextBuildCosts.ts';
import type { AccountTribeStore } from '../../villages/accountTribe.ts';
import type { MilitaryMode } from '../../villages/villageMilitary.ts';
import type { TrainingPageSide } from '../page/pageSide.ts';
import type { MilitaryConfig, VisitCrop } from '../plan/observationPlan.ts';
import type { ShareReservation } from '../plan/reservation.ts';
import type { BuildingStateStore } from '../state/buildingStateStore.ts';

/** Who takes part in every pass. Those that only listen never throw. */
export type PassDeps = {
  config: MilitaryConfig;
  states: BuildingStateStore;
  getIsMilitaryEnabled(): boolean;
  getIsBuildEnabled(): boolean;
  getNextBuildCost: NextBuildCosts['getNextBuildCost'];
  recordAccountTribe: AccountTribeStore['recordAccountTribe'];
  usage: Pick<GameTelemetryHooks, 'reportUsage' | 'reportMilitaryOrderConfirmed' | 'reportTrainingPageObservation'>;
  onTrainingPageRead(read: TrainingPageRead): void;
};

/** One pass through the due buildings of the village that the page shows. */
export type Pass = PassDeps & {
  page: TrainingPageSide;
  village: VillageRecord;
  mode: MilitaryMode;
  /** Grows by the upkeep of every order that was pressed, or would have been. */
  crop: VisitCrop;
  reservation: ShareReservation;
  /** The last gate, asked with the pointer on the button. */
  mayPress(): boolean;
};
