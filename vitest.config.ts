import { basename } from 'node:path';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** They begin first, or one of them would end the run alone. */
const LONGEST_ROADS =
  'errorPages hero autoDodge farming training building simulation heroMap attackDetection forms npcExchange session heroSend settingsForms market android buildScreen rig screens'
    .split(' ')
    .map((name) => `${name}.test.ts`);

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const place = ({ moduleId }: TestSpecification) =>
      [...LONGEST_ROADS, basename(moduleId)].indexOf(basename(moduleId));
    return (await super.sort(files)).sort((one, other) => place(one) - place(other));
  }
}

/** The day's counters begin anew at midnight, which may not fall into a run: it takes place where it is morning. */
const hoursFromMorning = ((new Date().getUTCHours() + 4) % 24) - 12;
process.env.TZ = `Etc/GMT${hoursFromMorning < 0 ? '' : '+'}${hoursFromMorning}`;

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{src,ui,ui_android,page,desktop,world,scripts,simulation}/**/*.test.ts'],
          testTimeout: 30_000,
          globalSetup: 'test/temporaryFolder.ts',
        },
      },
      {
        test: {
          name: 'roads',
          include: ['test/**/*.test.ts'],
          testTimeout: 360_000,
          hookTimeout: 180_000,
          // A page on a busy machine takes its time.
          expect: { poll: { timeout: 60_000 } },
          globalSetup: ['test/temporaryFolder.ts', 'test/rig/buildOnce.ts'],
          maxWorkers: 8,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
