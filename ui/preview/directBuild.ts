/*
 * Answers the direct-build commands by running the planner modules on the villages and the
 * reconciled build state of a status snapshot. placeOf turns a village id into the planner's
 * input, resolveDirectBuildRequest turns a request into a plan, and the road previews or approves
 * that plan. Preview and approval share one road. The one value kept here is the entry count of
 * the latest successful approval, which the queue command reports.
 */
import { createProposalRoad } from '../../src/control/build/proposalRoad.ts';
import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { DirectVillage } from '../../src/modules/economy/direct/directVillage.ts';
import { getDirectBuildEmptySlotChooser } from '../../src/modules/economy/direct/emptySlotChooser.ts';
import { resolveDirectBuildRequest } from '../../src/modules/economy/direct/requestResolution.ts';
import { getDirectBuildSlotActionModel } from '../../src/modules/economy/direct/slotActionModel.ts';

/** The real planner over the made-up villages. */
export function createPreviewPlanner({ build, villages }: StatusSnapshot) {
  // The task store answers that no queue exists, at revision 0, so planning starts without queued
  // tasks.
  const road = createProposalRoad({
    getSelectedGameWorldUrl: () => 'https://ts4.example.travian.com',
    taskStore: { loadScopedQueue: () => ({ state: 'missing', envelope: null, revision: 0 }) },
  });
  // An unknown village id gives null for both state and village instead of throwing.
  const placeOf = (villageId: string): DirectVillage => ({
    reconciledState: build.reconciledStateByVillageId[villageId] ?? null,
    village: villages.find(({ id }) => id === villageId) ?? null,
    tribe: 'gaul',
  });
  return { road, placeOf };
}

/** Nothing is stored: what is queued is only counted. */
export function directBuildCommands(status: StatusSnapshot) {
  const { road, placeOf } = createPreviewPlanner(status);
  let addedTasks = 0;

  return {
    getDirectBuildSlotActions: ({ villageId }) => ({
      ok: true,
      villageId,
      model: getDirectBuildSlotActionModel(placeOf(villageId)),
      error: null,
    }),
    getDirectBuildEmptySlotChooser: ({ villageId, slotId }) =>
      getDirectBuildEmptySlotChooser({ ...placeOf(villageId), slotId }),
    // A request that can't be resolved is returned as it is, before the road is asked.
    previewDirectBuildProposal({ villageId, request }) {
      const place = placeOf(villageId);
      const asked = resolveDirectBuildRequest({ ...place, request });
      if (!asked.ok) return asked;
      const answer = road.preview({ villageId, place, template: asked.planSpec });
      return answer.ok ? { ...answer, planSpecId: asked.planSpec.id, resolved: asked.resolved } : answer;
    },
    // The request is resolved anew here, not remembered from the preview. Whatever else the caller
    // sends is gathered in review and handed to the road.
    approveDirectBuildProposal({ villageId, request, ...review }) {
      const place = placeOf(villageId);
      const asked = resolveDirectBuildRequest({ ...place, request });
      if (!asked.ok) return asked;
      const answer = road.approve({ villageId, place, template: asked.planSpec }, review);
      if (!answer.ok) return answer;
      // Reached only after a successful approval, so a refused one leaves the earlier count in
      // place.
      addedTasks = answer.plan.entries.length;
      return { ...answer, planSpecId: asked.planSpec.id };
    },
    // Reports 0 until something was approved, and the same count again when called twice.
    queueDirectBuildProposal: () => ({ ok: true, blocker: null, alreadyImported: false, addedTasks, taskIds: [] }),
  } satisfies CommandTargets;
}
