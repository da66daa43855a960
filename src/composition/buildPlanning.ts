/*
 * Connects the owner's build templates and direct requests with the queue that the build worker
 * works through. A template library feeds the template commands, the starter seed, the proposals
 * and the section for settings files, so all four see the same templates. Proposals combine that
 * library with a village's reconciled state and use building's own task store and wake. Building
 * must therefore be composed before this module. The starter seed is not tried during composition
 * but when the host arrives.
 */
import { createBuildProposalCommands } from '../control/build/proposalCommands.ts';
import { createSeedStarterBuildTemplatesCommand } from '../control/build/starterSeedCommand.ts';
import { createBuildTemplateCommands } from '../control/build/templateCommands.ts';
import { createTemplateFileCommands } from '../control/build/templateFileCommands.ts';
import { resolveVillageTribe } from '../game/catalog/slotDomain.ts';
import { createStarterSeedRecord } from '../modules/economy/templates/starterSeedRecord.ts';
import { createBuildTemplateLibrary } from '../modules/economy/templates/templateLibrary.ts';
import { createBuildExecutionVillageContext } from '../modules/economy/village/buildVillageContext.ts';
import { createBuildTemplatesSection } from '../modules/settingsTransfer/portable/templatesSection.ts';
import { BUILD_ROOT } from '../modules/storage/dataRoots.ts';
import { defineModule } from './botModule.ts';
import type { Building } from './building.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Villages } from './villages.ts';

/**
 * Building is needed here as a finished record: its task store, tribe, reconciled state and wake
 * are all used below.
 */
export type BuildPlanningSurroundings = {
  foundation: Foundation;
  controls: Controls;
  villages: Villages;
  building: Building;
};

/** How the owner says what to build: templates and direct requests, reviewed, approved and queued. */
export function composeBuildPlanning({ foundation, controls, villages, building }: BuildPlanningSurroundings) {
  // Sharing is known from two places, the operational state here and the settings gate on the next
  // line; the starter seed asks both.
  const { sharedOperationalState: sharedControl } = controls;
  const { shared } = controls.settingsGates;
  // The resolver is handed on uncalled, so composing this module does not yet fix a folder.
  // Library and seed record get the same one and so stay together.
  const folder = BUILD_ROOT.resolveActiveRoot;
  const library = createBuildTemplateLibrary({ folder });
  const templates = createBuildTemplateCommands({ library, shared });
  const seedStarterBuildTemplatesCommand = createSeedStarterBuildTemplatesCommand({
    library,
    seedRecord: createStarterSeedRecord({ folder }),
    // One true answer is enough to count as shared. With shared mode off and shared control
    // inactive but still pending, the result is true, because an undecided state must not pass for
    // an unshared one.
    isWorkspaceShared: () =>
      shared.isSharedModeActive() || sharedControl.isSharedControlActive() || sharedControl.isPending(),
  });
  // The task store is the very one that the build orchestrator reads, so no second queue has to be
  // kept in step.
  const proposals = createBuildProposalCommands({
    library,
    taskStore: building.taskStore,
    // State and context are gathered afresh for each request, so a proposal is judged by the
    // village as it is known at that moment.
    readVillage(villageId) {
      const reconciledState = building.getReconciledState(villageId);
      const { village, tribe } = createBuildExecutionVillageContext({
        villages: villages.listVillages(),
        villageId,
        tribeId: building.getTribeId(),
      });
      // A village without reconciled state is resolved from an empty slot list and the tribe of
      // its context. The state itself stays null in the answer, so the proposals can tell unknown
      // from empty.
      return { reconciledState, village, tribe: resolveVillageTribe(reconciledState?.slots ?? [], tribe) };
    },
    getSelectedGameWorldUrl: foundation.getSelectedGameWorldUrl,
    requestBuildWake: building.requestBuildWake,
    inspectionPolicy: foundation.inspectionPolicy,
  });

  return defineModule({
    operations: {
      getBuildTemplateCatalog: templates.getBuildTemplateBuildingCatalogCommand,
      getBuildTemplates: templates.getBuildTemplatesCommand,
      createBuildTemplate: templates.createBuildTemplateCommand,
      duplicateBuildTemplate: templates.duplicateBuildTemplateCommand,
      deleteBuildTemplate: templates.deleteBuildTemplateCommand,
      saveBuildTemplate: templates.saveBuildTemplateCommand,
      restoreDefaultBuildTemplate: templates.restoreDefaultBuildTemplateCommand,
      reorderBuildTemplateSteps: templates.reorderBuildTemplateStepsCommand,
      ...createTemplateFileCommands({ commands: templates, dialogs: foundation.host }),
      previewBuildTemplateProposal: proposals.previewBuildTemplateProposalCommand,
      approveBuildTemplateProposal: proposals.approveBuildTemplateProposalCommand,
      queueBuildTemplateProposal: proposals.queueBuildTemplateProposalCommand,
      getDirectBuildSlotActions: proposals.getDirectBuildSlotActionsCommand,
      getDirectBuildEmptySlotChooser: proposals.getDirectBuildEmptySlotChooserCommand,
      previewDirectBuildProposal: proposals.previewDirectBuildProposalCommand,
      approveDirectBuildProposal: proposals.approveDirectBuildProposalCommand,
      queueDirectBuildProposal: proposals.queueDirectBuildProposalCommand,
    },
    portableSection: createBuildTemplatesSection(library),
    // The first try comes at once, the later ones with each notice from the shared state. The
    // command therefore has to bear being run many times.
    onHostArrived() {
      seedStarterBuildTemplatesCommand();
      // The seed waits for as long as the account is shared, or might be.
      sharedControl.subscribe(seedStarterBuildTemplatesCommand);
    },
  });
}
