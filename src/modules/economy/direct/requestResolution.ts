/*
 * Takes a raw request through reading, resolution against the village and the making of a plan,
 * and returns either all of it or a single refusal. A lone request gives one step and a draft one
 * for each row. The upgrade of a whole village takes its steps from a summary, with a shared step
 * for the fields ahead of them where possible. Nothing is resolved before the observation of the
 * village is known to be complete.
 */
import { RESOURCE_GROUP } from '../../../game/catalog/buildAction.ts';
import { canonicalDigest } from '../../../game/catalog/canonicalJson.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { DIRECT_BUILD_PLAN_SPEC_ID_PREFIX } from '../planning/buildPlanSource.ts';
import type { BuildTemplate } from '../templates/buildTemplate.ts';
import {
  DIRECT_BUILD_REQUEST_ERROR as CODE,
  type DirectBuildRefusal,
  refusal,
  UPGRADE_ALL_ERROR,
} from './directBuildError.ts';
import {
  type DirectBuildRequest,
  type DirectBuildResolution,
  type DirectDraftItem,
  DIRECT_BUILD_REQUEST_KIND as KIND,
  type ResolvedDirectBuildRequest,
  type ResolvedDraftItem,
} from './directBuildRequest.ts';
import { type DirectVillage, refuseIncompleteObservation } from './directVillage.ts';
import { NO_SUBJECT, type ResolvedItem, resolveItem, slotStep } from './itemResolution.ts';
import { readDirectBuildRequest, refuseDraftItem } from './requestReader.ts';
import { summarizeUpgradeAll } from './upgradeAll.ts';

type Steps = readonly ResolvedItem['step'][];
type Outcome = { readonly resolved: ResolvedDirectBuildRequest; readonly steps: Steps } | DirectBuildRefusal;

const PLAN_SPEC_ID_DIGITS = 24;
/** Every village's fields can go so far. */
const COMMON_FIELD_LEVEL = 10;

/** Turns what the owner asked for into a template of its own, so that it is reviewed and approved like any other. */
export function resolveDirectBuildRequest({
  request: raw,
  ...place
}: DirectVillage & { readonly request: unknown }): DirectBuildResolution {
  const request = readDirectBuildRequest(raw);
  // The code marks a refusal. A raw request cannot smuggle one in, because the reader refuses
  // fields that its kind does not permit.
  if ('code' in request) return refuse(request);
  const outcome = resolve(place, request);
  if ('code' in outcome) return refuse(outcome);
  return { ok: true, resolved: outcome.resolved, planSpec: toPlanSpec(request, outcome.steps) };
}

function resolve(place: DirectVillage, request: DirectBuildRequest): Outcome {
  const incomplete = refuseIncompleteObservation(place);
  if (request.kind === KIND.VILLAGE_UPGRADE_ALL_TO_MAX) {
    // Same details as the usual refusal, but under the code that belongs to this kind of request.
    if (incomplete) return { ...incomplete, code: UPGRADE_ALL_ERROR.OBSERVATION_INCOMPLETE };
    return resolveUpgradeAll(place, request.includeResourceFields);
  }
  return (
    incomplete ?? (request.kind === KIND.DRAFT ? resolveDraft(place, request.items) : resolveAlone(place, request))
  );
}

function resolveAlone(place: DirectVillage, request: DirectDraftItem): Outcome {
  const item = resolveItem(place, request, 'direct-step');
  if ('code' in item) return item;
  const { group, currentLevel, targetLevel } = item.resolved;
  // Only groups need this check, as raise has refused single slots already. A lowest level of 2
  // with target 2 is refused here, whereas a draft keeps such a row.
  if (group && (currentLevel ?? 0) >= item.step.targetLevel) {
    return refusal(CODE.RESOURCE_GROUP_ALREADY_SATISFIED, { group, currentLevel, targetLevel });
  }
  return { resolved: item.resolved, steps: [item.step] };
}

/** One step for each item, in their order: a step's index names the draft's row. */
function resolveDraft(place: DirectVillage, requests: readonly DirectDraftItem[]): Outcome {
  const items: ResolvedDraftItem[] = [];
  const steps: ResolvedItem['step'][] = [];
  for (const [itemIndex, request] of requests.entries()) {
    // Step ids count from 1 and the item index from 0. Every row is judged against the same
    // village, so it does not see what earlier rows would add.
    const item = resolveItem(place, request, `draft-step-${itemIndex + 1}`);
    // One refused row refuses the whole draft; no partial plan is returned.
    if ('code' in item) return refuseDraftItem(itemIndex, item);
    items.push({ itemIndex, request, resolved: item.resolved });
    steps.push(item.step);
  }
  const physicalUpgradeCount = items.reduce((sum, { resolved }) => sum + resolved.physicalUpgradeCount, 0);
  return { resolved: { mode: 'draft', ...NO_SUBJECT, physicalUpgradeCount, items }, steps };
}

function resolveUpgradeAll(place: DirectVillage, includeResourceFields: boolean): Outcome {
  const summary = summarizeUpgradeAll(place, includeResourceFields);
  const { included, excludedCount, totalUpgradeCount: physicalUpgradeCount } = summary;
  // The summary goes along with the refusal, so the reasons for the excluded slots are not lost.
  if (included.length === 0) return refusal(UPGRADE_ALL_ERROR.NOTHING_TO_UPGRADE, { excludedCount, summary });
  const steps = included.map((slot) => slotStep(`upgrade-all-slot-${slot.slotId}`, slot));
  // The shared step must come first to have its effect. It is not added to the upgrade count,
  // which is the summary's own total.
  return {
    resolved: { mode: 'village-upgrade-all', ...NO_SUBJECT, physicalUpgradeCount, upgradeAll: summary },
    steps: includeResourceFields ? [...raiseFieldsTogether(place), ...steps] : steps,
  };
}

/** A young village whose fields went up one after the other would starve. No step when a field is in doubt. */
function raiseFieldsTogether(place: DirectVillage): Steps {
  const request = {
    kind: KIND.RESOURCE_GROUP_UPGRADE_TO_LEVEL,
    group: RESOURCE_GROUP.ALL,
    targetLevel: COMMON_FIELD_LEVEL,
  };
  // Any refusal means no shared step, not a failed request: the steps for the single slots still
  // stand.
  const item = resolveItem(place, request, 'upgrade-all-fields');
  return 'code' in item ? [] : [item.step];
}

/** A step's gold mark counts only with the template's own switch. */
function toPlanSpec(request: DirectBuildRequest, steps: Steps): BuildTemplate {
  // One marked step is enough to turn on the template's switch and the second schema version; the
  // unmarked steps stay as they are.
  const isMarked = steps.some(({ finishWithGold }) => finishWithGold);
  // The id is a digest of the request alone, so the same request has the same id in every village,
  // whatever the order of its keys.
  return {
    id: DIRECT_BUILD_PLAN_SPEC_ID_PREFIX + canonicalDigest(jsonCopy(request))?.slice(0, PLAN_SPEC_ID_DIGITS),
    name: `Direct request: ${request.kind}`,
    ...(isMarked ? { schemaVersion: 2, finishWithGold: true } : { schemaVersion: 1 }),
    tribeApplicability: 'any',
    steps,
  };
}

/**
 * Gives all failures one shape, with null in place of the request and the plan.
 */
function refuse(error: DirectBuildRefusal): DirectBuildResolution {
  return { ok: false, resolved: null, planSpec: null, error };
}
