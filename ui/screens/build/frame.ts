import type { BuildStatus } from '../../../src/control/build/buildStatusTypes.ts';
import type { ReconciledBuildState } from '../../../src/modules/economy/village/reconciledBuildState.ts';
import type { Page } from '../../shell/page.ts';

/** What every section of the Build screen works with. Each answer is that of the moment it is asked. */
export type BuildFrame = {
  page: Page;
  /** The village that the screen shows. */
  villageId(): string | null;
  /** Null before the first status. */
  build(): BuildStatus | null;
  /** Of the village shown; null while nobody has read it. */
  reconciledState(): ReconciledBuildState | null;
  /** Draws the whole screen from the last status. */
  redraw(): void;
  openSlotMap(): void;
  /** Takes away the failure under "Reload snapshot". */
  forgetRefreshFailure(): void;
};
