import type { GamePage } from '../../../utils/gamePage.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import type { BuildApprovalRecord } from '../proposals/approvalBinding.ts';
import type { SnapshotVillageConfig } from '../reading/buildingSnapshotReader.ts';
import type { BuildVisitObservation } from '../reading/visitObservation.ts';
import type { NextBuildAttempt } from '../tasks/buildAttempt.ts';
import type { BuildQueueCorrelation } from '../tasks/buildQueueCorrelation.ts';
import type { ExecutionOwnership } from './buildExecutionCapability.ts';

/** One press that is asked for, with all that authorises it. The executor trusts none of it. */
export type ExecutorInput = {
  page: GamePage;
  config: SnapshotVillageConfig;
  intendedServerHost: string;
  intendedVillageId: string;
  nextAttempt: NextBuildAttempt;
  approvalRecord: BuildApprovalRecord | null;
  /** Written down before the call. */
  attemptId: string;
  /** Its evidence must hold this very `nextAttempt`. */
  revalidation: { ok: boolean; decision: string; evidence?: unknown };
  ownership: ExecutionOwnership;
  /** Whether the owner still has the task in the queue. */
  isStillQueued(): boolean;
  visitObservation?: BuildVisitObservation | null;
  getNowIso?: (() => string) | null;
  correlatedQueueEntries?: readonly BuildQueueCorrelation[];
};

export type ExecutorNavigation = Pick<
  Navigation,
  | 'navigateToVillageView'
  | 'resolveVillageViewControl'
  | 'clickVillageViewControl'
  | 'openResourceFieldSlot'
  | 'openCityBuildingSlot'
  | 'getCurrentActiveVillageId'
>;

/** A request on its way through the executor. */
export type AttemptContext = ExecutorInput & {
  navigation: ExecutorNavigation;
  /** Asked with the pointer on the button: building or the village may be off by now, or the task removed. */
  isStillAllowed: () => boolean;
};
