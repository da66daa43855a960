/*
 * Turns untyped requests into checked previews, approvals and queue imports for one village, and
 * answers questions about its slots. Input is first normalised and checked, then a template is
 * loaded or a direct request resolved into one, and from there both kinds take the same path. A
 * preview's digest must come back with the approval, and the approval's record with the queue
 * call. Nothing is remembered between these calls, so the village, the library and the world are
 * read again when needed. Writing happens solely in the import.
 */
import type { InspectionPolicy } from '../../application/inspectionPolicy.ts';
import { createLogger } from '../../logging/logger.ts';
import type { ResolvedDirectBuildRequest } from '../../modules/economy/direct/directBuildRequest.ts';
import type { DirectVillage } from '../../modules/economy/direct/directVillage.ts';
import { getDirectBuildEmptySlotChooser } from '../../modules/economy/direct/emptySlotChooser.ts';
import { resolveDirectBuildRequest } from '../../modules/economy/direct/requestResolution.ts';
import { getDirectBuildSlotActionModel } from '../../modules/economy/direct/slotActionModel.ts';
import type { BotBuildTaskStore } from '../../modules/economy/store/storeTypes.ts';
import type { BuildScope } from '../../modules/economy/tasks/taskEnvelope.ts';
import type { BuildTemplateLibrary } from '../../modules/economy/templates/templateLibrary.ts';
import { type StoragePersistencePolicy, storagePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { nowIso, toIsoTime } from '../../utils/isoTime.ts';
import { asInteger, fieldsOf, isNonEmptyText, isRecord, type JsonRecord } from '../../utils/readers.ts';
import type {
  DirectApprovalAnswer,
  DirectPreviewAnswer,
  EmptySlotChooserAnswer,
  ProposalRefusal,
  QueueProposalAnswer,
  SlotActionsAnswer,
  TemplateApprovalAnswer,
  TemplatePreviewAnswer,
} from './proposalAnswers.ts';
import { createProposalRoad, type ProposalSubject, type Review, refuse } from './proposalRoad.ts';
import { loadBuildTemplateLibraryForCommand } from './templateCommands.ts';

export type BuildProposalCommandDeps = {
  library: Pick<BuildTemplateLibrary, 'loadBuildTemplates'>;
  taskStore: Pick<BotBuildTaskStore, 'loadScopedQueue' | 'importApprovedPlan'>;
  /** The village as it was last read, with what is known of the capital and the tribe. */
  readVillage: (villageId: string) => DirectVillage;
  /**
   * Asked at each use and not kept, so a change of world between approval and queuing is noticed.
   */
  getSelectedGameWorldUrl: () => string | null;
  requestBuildWake: (reason: 'task-added', scope: BuildScope) => unknown;
  inspectionPolicy: Pick<InspectionPolicy, 'isReadOnly' | 'refuseApproval' | 'refuseQueueImport'>;
  /**
   * Falls back to the shared storage policy when left out.
   */
  persistencePolicy?: Pick<StoragePersistencePolicy, 'isPersistenceBlocked' | 'refuseQueueImport'>;
};

/**
 * `villageId` is the one field that `read` has normalised; the others are still unknown and need
 * their own check.
 */
type Asked = JsonRecord & { villageId: string };
type DirectSubject = ProposalSubject & { resolved: ResolvedDirectBuildRequest };

const proposalLog = createLogger('BUILD PROPOSAL', '🏗️');
const directLog = createLogger('BUILD DIRECT', '🏗️');

/** The only road from what the owner has reviewed to the bot's tasks: preview, approve, queue. */
export function createBuildProposalCommands(deps: BuildProposalCommandDeps) {
  const { library, taskStore, readVillage, getSelectedGameWorldUrl, requestBuildWake, inspectionPolicy } = deps;
  const { persistencePolicy = storagePersistencePolicy } = deps;
  const road = createProposalRoad(deps);

  return {
    previewBuildTemplateProposalCommand(given?: unknown): TemplatePreviewAnswer {
      const asked = read(given);
      // A check gives null when it passes, so `??` moves on to the next step and stops at the
      // first refusal. With neither id given, the answer is 'template-id-required'.
      const subject = checkTemplateId(asked) ?? checkVillageId(asked) ?? loadTemplateForProposalCommand(asked);
      return 'error' in subject ? subject : road.preview(subject);
    },

    approveBuildTemplateProposalCommand(given?: unknown): TemplateApprovalAnswer {
      // Comes before the input is read, so inspection mode gives the same answer to complete and
      // incomplete requests.
      if (inspectionPolicy.isReadOnly()) return inspectionPolicy.refuseApproval();
      const asked = read(given);
      // Checks the review before the library is loaded, so a request without a digest costs no
      // file access.
      const review = checkTemplateId(asked) ?? checkVillageId(asked) ?? readReview(asked);
      if ('error' in review) return review;
      const subject = loadTemplateForProposalCommand(asked);
      const answer = 'error' in subject ? subject : road.approve(subject, review);
      if (answer.ok) proposalLog.info('Approved template proposal.');
      return answer;
    },

    getDirectBuildSlotActionsCommand(given?: unknown): SlotActionsAnswer {
      const asked = read(given);
      const refusal = checkVillageId(asked);
      if (refusal) return refusal;
      const { villageId } = asked;
      // Allowed in inspection mode, as it reads the village and changes nothing.
      return { ok: true, villageId, model: getDirectBuildSlotActionModel(readVillage(villageId)), error: null };
    },

    getDirectBuildEmptySlotChooserCommand(given?: unknown): EmptySlotChooserAnswer {
      const asked = read(given);
      const refusal = checkVillageId(asked);
      if (refusal) return refusal;
      const slotId = asInteger(asked.slotId);
      // Tests for null and not for falsiness, so slot 0 would be passed on to the chooser.
      if (slotId === null) return refuse('slot-id-required');
      return getDirectBuildEmptySlotChooser({ ...readVillage(asked.villageId), slotId });
    },

    previewDirectBuildProposalCommand(given?: unknown): DirectPreviewAnswer {
      const asked = read(given);
      const subject = checkVillageId(asked) ?? resolveDirectBuildPlanSpecForCommand(asked);
      if ('error' in subject) return subject;
      const answer = road.preview(subject);
      // The caller also gets the resolved request, to show what a relative wish such as one level
      // more came to.
      return answer.ok ? { ...answer, planSpecId: subject.template.id, resolved: subject.resolved } : answer;
    },

    approveDirectBuildProposalCommand(given?: unknown): DirectApprovalAnswer {
      if (inspectionPolicy.isReadOnly()) return inspectionPolicy.refuseApproval();
      const asked = read(given);
      const review = checkVillageId(asked) ?? readReview(asked);
      if ('error' in review) return review;
      // Resolves the request itself again and takes no resolved plan from the caller. If one level
      // more meant level 2 at the preview and means level 3 now, the digest differs and the
      // approval is refused.
      const subject = resolveDirectBuildPlanSpecForCommand(asked);
      if ('error' in subject) return subject;
      const answer = road.approve(subject, review);
      if (!answer.ok) return answer;
      directLog.info('Approved direct proposal.');
      return { ...answer, planSpecId: subject.template.id };
    },

    queueBuildTemplateProposalCommand: queueProposal,
    queueDirectBuildProposalCommand: queueProposal,
  };

  /** The store proves the record from scratch; when its files can't be used, the call fails. */
  function queueProposal(given?: unknown): QueueProposalAnswer {
    if (inspectionPolicy.isReadOnly()) return inspectionPolicy.refuseQueueImport();
    // Storage that may not be written is reported before the input is checked and before the store
    // is called.
    if (persistencePolicy.isPersistenceBlocked()) return persistencePolicy.refuseQueueImport();
    const { villageId, approvalRecord, approvalEventId } = read(given);
    if (!villageId) return { ok: false, blocker: { code: 'village-id-required' } };
    if (!isRecord(approvalRecord)) return { ok: false, blocker: { code: 'approval-record-required' } };
    if (!isNonEmptyText(approvalEventId)) return { ok: false, blocker: { code: 'approval-event-id-required' } };
    // The scope comes from the world chosen now, not from the record. A record approved for
    // another world is then refused by the store as a scope mismatch.
    const serverHost = getSelectedGameWorldUrl();
    if (!serverHost) return { ok: false, blocker: { code: 'world-not-selected' } };

    const scope = { serverHost, villageId };
    const importedAt = nowIso();
    // The store recognises a repeated import and answers with `alreadyImported` and 0 added tasks.
    const imported = taskStore.importApprovedPlan({ ...scope, approvalRecord, approvalEventId, importedAt });
    const { alreadyImported, addedTasks, taskIds, blocker } = imported;
    // Passes the store's counts on with its blocker, unlike the refusals above, which have none to
    // give.
    if (blocker) return { ok: false, alreadyImported, addedTasks, taskIds, blocker };
    proposalLog.info(
      `Queue Template ${alreadyImported ? 'already imported' : 'imported'} - ${addedTasks} task(s) added.`,
    );
    // A repeated import adds nothing and so must not wake the worker again.
    if (addedTasks > 0) requestBuildWake('task-added', scope);
    return { ok: true, alreadyImported, addedTasks, taskIds, blocker };
  }

  // Loads the library on each call, so a template that was edited or deleted after the preview is
  // seen at approval. A library that can't be loaded is kept apart from a template that isn't in
  // it.
  function loadTemplateForProposalCommand({ templateId, villageId }: Asked): ProposalSubject | ProposalRefusal {
    const loaded = loadBuildTemplateLibraryForCommand(library);
    if (!loaded.success) return refuse('template-library-load-failed', { code: loaded.code, message: loaded.message });
    const template = loaded.templates.find(({ id }) => id === templateId);
    return template ? { template, villageId, place: readVillage(villageId) } : refuse('template-not-found');
  }

  function resolveDirectBuildPlanSpecForCommand({ request, villageId }: Asked): DirectSubject | ProposalRefusal {
    // The same reading is used for resolving the request and for the proposal after it, so both
    // steps work on one state of the village.
    const place = readVillage(villageId);
    const resolution = resolveDirectBuildRequest({ ...place, request });
    if (!resolution.ok) return { ok: false, error: resolution.error };
    const { planSpec: template, resolved } = resolution;
    // The plan spec takes the place of a saved template from here on. `draft` lets a later refusal
    // point to the row concerned.
    return { template, villageId, place, resolved, draft: resolved.mode === 'draft' };
  }
}

function read(given: unknown): Asked {
  const asked = fieldsOf(given);
  // A missing or null id becomes '', which `checkVillageId` refuses; the number 7 becomes '7'.
  // Without the `??`, undefined would turn into the text 'undefined' and pass.
  return { ...asked, villageId: String(asked.villageId ?? '') };
}

function checkTemplateId({ templateId }: Asked): ProposalRefusal | null {
  return isNonEmptyText(templateId) ? null : refuse('template-id-required');
}

function checkVillageId({ villageId }: Asked): ProposalRefusal | null {
  return villageId ? null : refuse('village-id-required');
}

function readReview({ reviewedProposalDigest, approvedAt }: Asked): Review | ProposalRefusal {
  if (!isNonEmptyText(reviewedProposalDigest)) return refuse('reviewed-digest-required');
  // The conversion serves as a test here; the time is passed on as it was given.
  if (!isNonEmptyText(approvedAt) || !toIsoTime(approvedAt)) return refuse('approved-at-required');
  return { reviewedProposalDigest, approvedAt };
}
