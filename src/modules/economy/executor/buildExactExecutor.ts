/*
 * Carries out one build attempt, from authorization to the submission of the order, and turns each
 * refusal on the way into a result. The page is observed first, then slot and queue are judged
 * from that observation, and then the slot's page is opened. The same context, now with target,
 * gid and observation, goes on to one of two submit functions, for a new building or for an
 * upgrade. The order matters: a submit function relies on the slot's page being open and on the
 * earlier checks having passed.
 */
import { BUILD_ACTION_TYPE } from '../../../game/catalog/buildAction.ts';
import { getBuildingCatalogEntryByKey } from '../../../game/catalog/buildingCatalog.ts';
import { BUILD_UI_NAVIGATION_CODE, navigationFailure } from '../../navigation/navigationResult.ts';
import { resolveAttemptView } from '../decide/observationViews.ts';
import { establishAttemptObservation } from './attemptObservation.ts';
import { validateAuthorizationAndInputs } from './authorization.ts';
import { executeConstructOnChoicePage } from './constructSubmission.ts';
import { BUILD_EXACT_EXECUTOR_CODE as CODE } from './executorCodes.ts';
import type { AttemptContext, ExecutorInput, ExecutorNavigation } from './executorInput.ts';
import {
  type ExecutorRefusal,
  type ExecutorResult,
  isRefusal,
  notAttempted,
  refusal,
  type TargetDescriptor,
} from './executorResult.ts';
import { refuseSlotForAttempt, refuseSlotQueueForAttempt } from './slotChecks.ts';
import { submitUpgrade } from './upgradeSubmission.ts';

/** The only code that presses a build button: at most once a call, never another target, never again. */
export type BuildExactExecutor = {
  /** Called under the build worker's page lock. Whatever fails on the page before the press is "not-attempted". */
  attemptExactBuildAction(input: ExecutorInput): Promise<ExecutorResult>;
};

export function createBuildExactExecutor(
  navigation: ExecutorNavigation,
  isStillAllowed: (villageId: string) => boolean,
): BuildExactExecutor {
  return {
    async attemptExactBuildAction(input) {
      // Comes first, so that an unauthorized call ends before anything is observed or opened.
      const unauthorized = validateAuthorizationAndInputs(input);
      if (unauthorized) return notAttempted(unauthorized);
      return executeAttempt({
        ...input,
        navigation,
        // A function, not a value, so that each later call asks anew. The village must still be
        // allowed and the entry must still be queued; either one turning false stops a press that
        // is already prepared.
        isStillAllowed: () => isStillAllowed(input.intendedVillageId) && input.isStillQueued(),
      });
    },
  };
}

async function executeAttempt(context: AttemptContext): Promise<ExecutorResult> {
  const { nextAttempt } = context;
  const observation = await establishAttemptObservation(context, resolveAttemptView(nextAttempt));
  if (isRefusal(observation)) return notAttempted(observation);

  // Refusals from here on name the target; the earlier ones for authorization and observation go
  // without it.
  const target = buildTargetDescriptor(context);
  // The slot is judged before its queue, and the queue check runs when the slot check has no
  // objection. Both use the observation already made, so a wrong slot costs no navigation.
  const wrongSlot =
    refuseSlotForAttempt(observation.reconciled, nextAttempt) ??
    refuseSlotQueueForAttempt(observation.actualQueue, nextAttempt);
  if (wrongSlot) return notAttempted(wrongSlot, target);

  const { type, buildingKey } = nextAttempt;
  // The gid is settled before the slot is opened, because the opening checks the page against it
  // and the submission finds the building by it. The comparison is with undefined, so no number is
  // mistaken for a missing entry.
  const gid = getBuildingCatalogEntryByKey(buildingKey)?.gid;
  if (gid === undefined) return notAttempted(refusal(CODE.BUILDING_KEY_CATALOG_UNKNOWN, { buildingKey }), target);
  const unopened = await openSlot(context, gid);
  if (unopened) return notAttempted(unopened, target);

  const submit = type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING ? executeConstructOnChoicePage : submitUpgrade;
  return submit({ ...context, target, gid, observation });
}

/**
 * Null means that the slot's page is open; anything else is the refusal to return.
 */
async function openSlot(context: AttemptContext, expectedGid: number): Promise<ExecutorRefusal | null> {
  const { page, navigation, nextAttempt, intendedVillageId: expectedVillageId } = context;
  const { type, slotId } = nextAttempt;
  // A slot for a new building must prove empty, as there is no building yet to recognize. For an
  // upgrade the page must show the expected gid instead.
  const expected = type === BUILD_ACTION_TYPE.CONSTRUCT_BUILDING ? { expectEmpty: true } : { expectedGid };
  const opening =
    resolveAttemptView(nextAttempt) === 'resource'
      ? openField(context, expectedGid)
      : navigation.openCityBuildingSlot(page, { slotId, expectedVillageId, ...expected });
  // A navigation that throws becomes a refusal with the slot alone, while one that fails in an
  // orderly way also hands on its code and details.
  const opened = await opening.catch(() => null);
  if (!opened) return refusal(CODE.NAVIGATION_FAILED, { slotId });
  return opened.ok ? null : refusal(CODE.NAVIGATION_FAILED, { slotId, reason: opened.code, details: opened.details });
}

/** Every village has this field, so its page must also prove whose it is: stock and button would be another's. */
async function openField({ page, navigation, nextAttempt, intendedVillageId }: AttemptContext, expectedGid: number) {
  // The level the attempt starts from is expected too, so a field that has changed its level since
  // is not taken for the same one.
  const { slotId, currentLevel: expectedLevel } = nextAttempt;
  const opened = await navigation.openResourceFieldSlot(page, { slotId, expectedGid, expectedLevel });
  if (!opened.ok) return opened;
  // Read after the field is open, so that the answer belongs to the page the submission will use.
  // Any value other than the intended id, including none at all, ends as a mismatch.
  const observedVillageId = await navigation.getCurrentActiveVillageId(page);
  if (observedVillageId === intendedVillageId) return opened;
  const details = { slotId, expectedVillageId: intendedVillageId, observedVillageId };
  return navigationFailure(BUILD_UI_NAVIGATION_CODE.VILLAGE_IDENTITY_MISMATCH, details);
}

function buildTargetDescriptor({
  intendedServerHost,
  intendedVillageId,
  nextAttempt,
}: ExecutorInput): TargetDescriptor {
  // The key queuedTargetLevel is left out altogether when the attempt has none, so the descriptor
  // never holds it as undefined.
  const { type, slotId, buildingKey, currentLevel, queuedTargetLevel, attemptedTargetLevel } = nextAttempt;
  return {
    intendedServerHost,
    intendedVillageId,
    type,
    slotId,
    buildingKey,
    currentLevel,
    ...(queuedTargetLevel !== undefined && { queuedTargetLevel }),
    attemptedTargetLevel,
  };
}
