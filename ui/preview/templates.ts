/*
 * Answers the build template commands from a list held in memory, using the library and planner
 * functions of the real modules. The list starts as LIBRARY; create, duplicate, delete, save and
 * restore pass their result through one helper, which swaps the list on success, so the next
 * command sees the change. Proposals go to the planner made from the given status. Approving one
 * notes how many tasks it would add, and queueing reports that number, so approval has to come
 * first for the count to mean anything.
 */
import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { getBuildingCatalog } from '../../src/game/catalog/buildingCatalog.ts';
import type { BuildTemplate } from '../../src/modules/economy/templates/buildTemplate.ts';
import {
  createBuildTemplateInLibrary,
  deleteBuildTemplateFromLibrary,
  duplicateBuildTemplateInLibrary,
  type LibraryChange,
  replaceBuildTemplateInLibrary,
  type TemplateList,
} from '../../src/modules/economy/templates/libraryOperations.ts';
import { reorderBuildTemplateSteps } from '../../src/modules/economy/templates/stepOrder.ts';
import { createPreviewPlanner } from './directBuild.ts';

/**
 * Makes a building step whose id comes from key and level, such as "warehouse-12". Two steps with
 * the same key and level in one template would therefore share an id. `as const` keeps `type` and
 * `mode` as literals, which the step types need.
 */
const building = (buildingKey: string, targetLevel: number) =>
  ({
    id: `${buildingKey}-${targetLevel}`,
    type: 'building',
    buildingKey,
    slotPreference: { mode: 'auto' },
    targetLevel,
  }) as const;

/**
 * Mixes the step kinds: resource groups with and without a count, a note, and buildings in
 * automatic or fixed slots. Overrides such as `slotPreference` must stand after the spread of
 * `building(...)`, or its defaults would win.
 */
const GROWTH: BuildTemplate = {
  id: 'growth',
  name: 'Second month',
  schemaVersion: 3,
  tribeApplicability: 'any',
  finishWithGold: true,
  steps: [
    { id: 'fields-8', type: 'resource-group', group: 'all', targetLevel: 8 },
    { ...building('mainBuilding', 20), finishWithGold: true },
    { id: 'crop-12', type: 'resource-group', group: 'crop', targetLevel: 12, count: 2 },
    { id: 'wall', type: 'note', textKey: 'buildTemplates.starterNote.wall' },
    { ...building('townHall', 5), slotPreference: { mode: 'fixed', slotId: 27 } },
    ...[building('marketplace', 20), building('stable', 10), building('tradeOffice', 3), building('barracks', 15)],
    ...[building('academy', 15), building('smithy', 10), building('residence', 15), building('embassy', 3)],
  ],
};

/**
 * Three sizes of template: a long one, one with a single step and one with no steps at all.
 */
const LIBRARY: TemplateList = [
  GROWTH,
  {
    id: 'stores',
    name: 'Storage for settlers',
    schemaVersion: 1,
    tribeApplicability: 'any',
    steps: [building('warehouse', 12)],
  },
  { id: 'empty', name: 'Defence village', schemaVersion: 1, tribeApplicability: 'gaul', steps: [] },
];

/** A library that lives as long as the page, changed and planned by the real rules. No file is read or written. */
export function templateCommands(status: StatusSnapshot) {
  const { road, placeOf } = createPreviewPlanner(status);
  // Only this variable is reassigned, so a second call of templateCommands starts from LIBRARY
  // again.
  let templates = LIBRARY;
  let addedTasks = 0;

  // Turns a library change into a command answer. A refused change leaves the list as it was and
  // is reported as "blocked", whatever the library's own reason; an accepted one replaces the
  // whole list before the answer is built, so the answer carries the new list.
  function store<Stored>(change: LibraryChange<Stored>) {
    if (!change.ok) return { success: false, reason: 'blocked' } as const;
    templates = change.templates;
    return { success: true, templates, template: change.template } as const;
  }

  // Looks the template up in the current list, so edits made on the page are planned too. An
  // unknown id falls back to GROWTH rather than failing.
  function subjectOf({ templateId, villageId }: { templateId: string; villageId: string }) {
    return { template: templates.find(({ id }) => id === templateId) ?? GROWTH, villageId, place: placeOf(villageId) };
  }

  return {
    getBuildTemplateCatalog: () => ({
      success: true,
      catalog: getBuildingCatalog().map(({ key, gid }) => ({ key, gid })),
    }),
    getBuildTemplates: () => ({ success: true, templates }),
    createBuildTemplate: (template) => store(createBuildTemplateInLibrary(templates, template)),
    duplicateBuildTemplate: (id, options) => store(duplicateBuildTemplateInLibrary(templates, id, options)),
    deleteBuildTemplate: (id) => store(deleteBuildTemplateFromLibrary(templates, id)),
    saveBuildTemplate: (id, template) => store(replaceBuildTemplateInLibrary(templates, id, template)),
    exportBuildTemplate: (id) => ({ success: true, fileName: `taloven-build-template-${id}.json` }),
    importBuildTemplate: () => ({ success: false, code: 'build-template-file-wrong-format' }),
    // A fresh id on each restore keeps the copy from clashing with the "growth" template that may
    // still be in the list.
    restoreDefaultBuildTemplate: () =>
      store(createBuildTemplateInLibrary(templates, { ...GROWTH, id: crypto.randomUUID() })),
    // Works on the steps the caller passes in and stores nothing; the new order reaches the list
    // only through saveBuildTemplate.
    reorderBuildTemplateSteps(steps, stepId, operation) {
      const order = reorderBuildTemplateSteps(steps, stepId, operation);
      return order.ok ? { ...order, success: true } : { success: false, reason: 'blocked' };
    },
    previewBuildTemplateProposal: (asked) => road.preview(subjectOf(asked)),
    approveBuildTemplateProposal(asked) {
      const answer = road.approve(subjectOf(asked), asked);
      // A refused approval leaves the count of the previous one in place; before the first
      // approval it is 0.
      if (answer.ok) addedTasks = answer.plan.entries.length;
      return answer;
    },
    queueBuildTemplateProposal: () => ({ ok: true, blocker: null, alreadyImported: false, addedTasks, taskIds: [] }),
  } satisfies CommandTargets;
}
