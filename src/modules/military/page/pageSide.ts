import type { TrainingBuildingType } from '../../../config/village.ts';
import { formSentBy } from '../../../game/forms.ts';
import { NAVIGATION_LOAD_TIMEOUT_MS } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import type { BuildingNavigation } from '../../navigation/openBuilding.ts';
import { POLL_DELAY_MS } from '../../navigation/quickLink.ts';
import {
  openTrainingBuildingForActiveVillage,
  type TrainingOpenOptions,
  type TrainingRoute,
} from './openTrainingBuilding.ts';
import {
  type AmountEntryResult,
  armTrainingSubmissionWatch,
  enterAndVerifyTrainingAmount,
  moveCursorToTrainButton,
  pressAndReleaseTrainButton,
  type SubmissionWatch,
} from './orderEntry.ts';
import { TRAIN_BUTTON_SELECTOR } from './selectors.ts';
import { readTrainingPage, type TrainingPageObservation } from './trainingPage.ts';

/** All that a visit does on the game page, within one hold of it. */
export type TrainingPageSide = {
  url(): string;
  open(building: { type: TrainingBuildingType }, options: TrainingOpenOptions): Promise<Opening>;
  read(): Promise<TrainingPageObservation>;
  /** For a page that a late answer may replace while it is read; null when it can't be read or is another village's. */
  readAfterPress(villageId: string): Promise<TrainingPageObservation | null>;
  enterAmount(order: { unitId: string; amount: number }): Promise<AmountEntryResult>;
  moveToTrainButton(): Promise<boolean>;
  /** Whether nobody has changed the form since the amount was entered. */
  isAsEntered(): Promise<boolean>;
  pressTrainButton(): Promise<boolean>;
  armWatch(timeoutMs?: number): SubmissionWatch;
};

export type PageSideNavigation = BuildingNavigation & Pick<Navigation, 'ensureSafePage'>;

type Opening = { success: true; via: TrainingRoute } | { success: false; reason: string };

const READ_AGAIN = { timeoutMs: 5_000, pauseMs: POLL_DELAY_MS };

export function createTrainingPageSide(page: GamePage, navigation: PageSideNavigation): TrainingPageSide {
  const form = formSentBy(page, TRAIN_BUTTON_SELECTOR);

  return {
    url: () => page.url(),
    async open(building, options) {
      // A slow game takes longer than the few seconds that an opening is usually given.
      const patient = { arrivalTimeoutMs: NAVIGATION_LOAD_TIMEOUT_MS, ...options };
      const opened = await openTrainingBuildingForActiveVillage(page, navigation, building, patient);
      if (!opened.success) return opened;
      const safe = await navigation.ensureSafePage(page);
      return safe.success ? opened : safe;
    },
    read: () => readTrainingPage(page),
    async readAfterPress(villageId) {
      const { timeoutMs } = READ_AGAIN;
      if (!(await navigation.verifyActiveVillage(page, villageId, { timeoutMs }))) return null;
      return pollUntil(() => readTrainingPage(page).catch(() => null), Boolean, READ_AGAIN);
    },
    enterAmount: (order) => enterAndVerifyTrainingAmount(page, form, order),
    moveToTrainButton: () => moveCursorToTrainButton(page),
    isAsEntered: form.isAsRead,
    pressTrainButton: () => pressAndReleaseTrainButton(page),
    armWatch: (timeoutMs) => armTrainingSubmissionWatch(page, timeoutMs),
  };
}
