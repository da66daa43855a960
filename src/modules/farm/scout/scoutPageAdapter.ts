import type { Config } from '../../../config/config.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { type ClickOptions, humanMouseClick } from '../../../utils/hand/click.ts';
import { typeIntoField } from '../../../utils/hand/typing.ts';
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
import { readConfirmPage, readSendForm, waitForConfirmPage, waitForSendForm } from '../../rallyPoint/sendPages.ts';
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
  const { xInput, yInput, okButton, confirmButton } = SEND_SELECTORS;
  const first = (selector: string) => page.locator(selector).first();
  const isUnique = async (selector: string) => (await page.locator(selector).count()) === 1;
  const isChecked = (selector: string) => first(selector).isChecked();
  const raidRadio = eventTypeSelector(RAID_EVENT_TYPE);

  return {
    waitForSendForm: () => waitForSendForm(page, timing.sendFormTimeoutMs),
    readSendForm: () => readSendForm(page),
    enterCoordinates: async ({ x, y }) => (await enter(xInput, x)) && enter(yInput, y),
    enterUnitCount: (unitKey, amount) => enter(troopInputSelector(unitKey), amount),
    selectRaid: async () => (await press(raidRadio)) && isChecked(raidRadio),
    clickSend: () => press(okButton),
    waitForConfirmPage: () => waitForConfirmPage(page, timing.confirmPageTimeoutMs),
    readConfirmPage: () => readConfirmPage(page),
    async selectScoutMission(mission) {
      const chosen = scoutMissionRadioSelector(mission);
      const other = scoutMissionRadioSelector(mission === 'resources' ? 'defense' : 'resources');
      if (!(await isUnique(chosen)) || !(await isUnique(other))) return false;
      if (!(await isChecked(chosen))) await humanMouseClick(page, first(chosen));
      return (await isChecked(chosen)) && !(await isChecked(other));
    },
    clickConfirmOnce: (isStillRight) => press(confirmButton, { isStillRight: async () => isStillRight() }),
    readPostConfirm: () => readPostConfirm(page, timing.postConfirmTimeoutMs),
    readDeparture: (expected) => readDeparture(page, expected),
  };

  async function press(selector: string, options?: ClickOptions): Promise<boolean> {
    if (!(await isUnique(selector))) return false;
    await humanMouseClick(page, first(selector), options);
    return true;
  }

  async function enter(selector: string, value: number): Promise<boolean> {
    if (!(await isUnique(selector))) return false;
    const typing = { site: 'FARM scout typing', keyDelayMs: timing.typeDelayMs };
    await typeIntoField(page, first(selector), String(value), typing);
    return true;
  }
}

/** Never by name alone: a hidden field of that name stands ahead of the radios. */
function scoutMissionRadioSelector(mission: ScoutMission): string {
  const radio = `input.radio[type="radio"][name="${SCOUT_TARGET_FIELD}"][value="${SCOUT_MISSION_VALUES[mission]}"]`;
  return `${SEND_SELECTORS.confirmForm} tbody.options ${radio}`;
}
