/*
 * Ties the steps of a scout send to the controls of the rally point's pages. Typing, pressing and
 * the reading of both forms go through one shared hand, the waits and the reads after confirming
 * through the rally point's own functions. What it adds for scouts is proof of the choices made:
 * raid and mission are read back from their radios. It does not track which page is open, so the
 * order of the steps is up to the caller.
 */
import type { Config } from '../../../config/config.ts';
import { isOnPageOnce } from '../../../game/elements.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { Coordinates } from '../../../utils/worldMap.ts';
import type { ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import {
  type Departure,
  type ExpectedDeparture,
  type PostConfirmRead,
  readDeparture,
  readPostConfirm,
} from '../../rallyPoint/departure.ts';
import { eventTypeSelector, RAID_EVENT_TYPE, SEND_SELECTORS, troopInputSelector } from '../../rallyPoint/selectors.ts';
import type { SendFormRead } from '../../rallyPoint/sendForm.page.ts';
import { createSendHand } from '../../rallyPoint/sendHand.ts';
import { waitForConfirmPage, waitForSendForm } from '../../rallyPoint/sendPages.ts';
import { SCOUT_MISSION_VALUES, SCOUT_TARGET_FIELD } from './scoutProofs.ts';
import type { ScoutMission } from './scoutQueue.ts';

/** Every read, click and key of a send. What acts answers false, and touches nothing, unless its control is there once. */
export type ScoutPageAdapter = {
  waitForSendForm(): Promise<boolean>;
  readSendForm(): Promise<SendFormRead>;
  enterCoordinates(target: Coordinates): Promise<boolean>;
  enterUnitCount(unitKey: string, amount: number): Promise<boolean>;
  selectRaid(): Promise<boolean>;
  clickSend(): Promise<boolean>;
  waitForConfirmPage(): Promise<boolean>;
  readConfirmPage(): Promise<ConfirmPageRead>;
  selectScoutMission(mission: ScoutMission): Promise<boolean>;
  /** `isStillRight` is asked with the pointer on the button. */
  clickConfirmOnce(isStillRight: () => boolean): Promise<boolean>;
  readPostConfirm(): Promise<PostConfirmRead>;
  readDeparture(expected: ExpectedDeparture): Promise<Departure>;
};

export function createScoutPageAdapter(page: GamePage, timing: Config['timing']['farmScout']): ScoutPageAdapter {
  const hand = createSendHand(page, { site: 'FARM scout typing', keyDelayMs: timing.typeDelayMs });
  const isChecked = (selector: string) => page.locator(selector).first().isChecked();
  const { xInput, yInput } = SEND_SELECTORS;
  const raidRadio = eventTypeSelector(RAID_EVENT_TYPE);

  return {
    waitForSendForm: () => waitForSendForm(page, timing.sendFormTimeoutMs),
    readSendForm: hand.readForm,
    // Stops at the first field that fails: if x could not be entered, y is not typed.
    enterCoordinates: async ({ x, y }) => (await hand.enter(xInput, x)) && hand.enter(yInput, y),
    enterUnitCount: (unitKey, amount) => hand.enter(troopInputSelector(unitKey), amount),
    // A press that went through does not yet prove the choice, so the answer is the state of the
    // radio afterwards.
    selectRaid: async () => (await hand.press(raidRadio)) && isChecked(raidRadio),
    clickSend: hand.send,
    waitForConfirmPage: () => waitForConfirmPage(page, timing.confirmPageTimeoutMs),
    readConfirmPage: hand.readConfirmation,
    // Both radios must be there once before either is pressed. For 'resources' the answer is true
    // when that radio is checked and the one for 'defense' is not.
    async selectScoutMission(mission) {
      const chosen = scoutMissionRadioSelector(mission);
      const other = scoutMissionRadioSelector(mission === 'resources' ? 'defense' : 'resources');
      if (!(await isOnPageOnce(page, chosen)) || !(await isOnPageOnce(page, other))) return false;
      // A mission already chosen is not pressed again. The answer of the press is dropped, because
      // the state read next decides.
      if (!(await isChecked(chosen))) await hand.press(chosen);
      return (await isChecked(chosen)) && !(await isChecked(other));
    },
    clickConfirmOnce: hand.confirm,
    readPostConfirm: () => readPostConfirm(page, timing.postConfirmTimeoutMs),
    readDeparture: (expected) => readDeparture(page, expected),
  };
}

/** Never by name alone: a hidden field of that name stands ahead of the radios. */
function scoutMissionRadioSelector(mission: ScoutMission): string {
  // Both radios share one name, so the value is what tells the missions apart.
  const radio = `input.radio[type="radio"][name="${SCOUT_TARGET_FIELD}"][value="${SCOUT_MISSION_VALUES[mission]}"]`;
  // Bound to the options of the confirm form, so that a like radio elsewhere on the page does not
  // count.
  return `${SEND_SELECTORS.confirmForm} tbody.options ${radio}`;
}
