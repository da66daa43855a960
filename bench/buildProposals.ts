/*
 * Times the way of a whole-village template from preview through approval to the queue, with a
 * template library and a task store that work in a temporary folder. What one step returns for a
 * run is kept in an array and becomes the input of the same run in the next step, so the rows have
 * to be measured in the order in which they stand. The last row stands apart: it previews a direct
 * request for a village whose buildings are already there. Console output is silenced meanwhile,
 * and the folder is removed even after a failure.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInspectionPolicy } from '../src/application/inspectionPolicy.ts';
import { createBuildProposalCommands } from '../src/control/build/proposalCommands.ts';
import { wholeVillage, wholeVillageBuildings } from '../src/modules/economy/proposals/wholeVillage.fixture.ts';
import { createBotBuildTaskStore } from '../src/modules/economy/store/botBuildTaskStore.ts';
import { createBuildTemplateLibrary } from '../src/modules/economy/templates/templateLibrary.ts';
import { newVillage } from '../src/modules/economy/village/newVillage.fixture.ts';
import { createStoragePersistencePolicy } from '../src/modules/storage/persistencePolicy.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const RUNS = 10;
const approvedAt = '2026-01-01T00:00:00.000Z';

/** The owner waits for each of the three steps, and so does the whole bot. */
export async function bench(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-build-proposals-'));
  const { log } = console;
  console.log = () => {};
  try {
    // Measuring is synchronous, so the finally block runs only after the last row. If it ever
    // became asynchronous, it would need an await here, or the folder would vanish under the
    // stores.
    return measure(folder);
  } finally {
    console.log = log;
    rmSync(folder, { recursive: true });
  }
}

function measure(folder: string): BenchRow[] {
  const { template } = wholeVillage('roman', true);
  const library = createBuildTemplateLibrary({ folder: () => folder });
  library.saveBuildTemplates([template]);
  const founded = newVillage({ 39: ['rallyPoint', 1] });
  const buildings = wholeVillageBuildings('roman', true).filter((key) => key !== 'rallyPoint');
  // The buildings take slots from 19 upwards in list order. The spread comes after the null, so
  // the building with index 7 lands on slot 26 and replaces it.
  const laidOut = newVillage({
    26: null,
    ...Object.fromEntries(buildings.map((key, index) => [19 + index, [key, 1]])),
  });
  const commands = createBuildProposalCommands({
    library,
    taskStore: createBotBuildTaskStore({ tasksRootDir: join(folder, 'tasks') }),
    readVillage: (id) => ({
      reconciledState: id === 'laid-out' ? laidOut : founded,
      village: { isCapital: true },
      tribe: 'roman',
    }),
    getSelectedGameWorldUrl: () => 'https://ts1.example.com',
    requestBuildWake: () => {},
    inspectionPolicy: createInspectionPolicy({ isInspectionModeActive: () => false }),
    persistencePolicy: createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: 'ready' })),
  });

  // Each run number has its own village id, so no run queues into a village that another has
  // filled. With RUNS at 10, the numbers 0 to 19 find a request.
  const asked = Array.from({ length: 2 * RUNS }, (_, number) => ({
    templateId: template.id,
    villageId: `${number}`,
    approvedAt,
  }));
  const reviews: object[] = [];
  const approvals: object[] = [];
  const upgradeAll = {
    villageId: 'laid-out',
    request: { kind: 'village-upgrade-all-to-max', includeResourceFields: true },
  };
  const row = (name: string, run: (number: number) => { ok: boolean }): BenchRow => {
    const value = medianMs((number) => {
      // Without this, the time of a refusal would pass for the time of the work.
      if (!run(number).ok) throw new Error(`Refused: ${name}`);
    }, RUNS);
    return { name, value, unit: 'ms', limit: 100 };
  };
  return [
    row('whole village previewed', (number) => {
      const preview = commands.previewBuildTemplateProposalCommand(asked[number]);
      // Results are found again by run number: reviews[3] has to come from asked[3], which holds
      // as long as the numbers count up from 0.
      reviews.push({ ...asked[number], reviewedProposalDigest: preview.digest });
      return preview;
    }),
    row('whole village approved', (number) => {
      const approval = commands.approveBuildTemplateProposalCommand(reviews[number]);
      approvals.push({ ...asked[number], ...approval, approvalEventId: 'event' });
      return approval;
    }),
    row('whole village imported', (number) => commands.queueBuildTemplateProposalCommand(approvals[number])),
    row('whole village previewed, "upgrade all"', () => commands.previewDirectBuildProposalCommand(upgradeAll)),
  ];
}
