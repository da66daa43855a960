/*
 * Turns the steps of a simulator run into clicks, key strokes, waits and reads on the game page.
 * Reads count the matching elements first and ask for a control's state only when it is there
 * exactly once, so the caller can judge the form's shape itself. Typing is built on the
 * single-match click and goes ahead only after a focus check. Reading the form and sending it
 * share one form object, so a form has to be read through this adapter before it is sent.
 */
import { waitForElement } from '../../../../game/elements.ts';
import { formSentBy } from '../../../../game/forms.ts';
import type { GamePage } from '../../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../../utils/hand/click.ts';
import { clearAndType } from '../../../../utils/hand/typing.ts';
import type { OpenRallyPoint, RallyPointOpening } from '../../../navigation/rallyPoint.ts';
import type { SoldierKey } from '../../../rallyPoint/selectors.ts';
import {
  type CombatSimulatorEvidence,
  readCombatSimulatorEvidenceInPage,
} from '../../heroPage/parsers/simulatorHero.page.ts';
import { startReadBudget } from '../../timing/readBudget.ts';
import { readSimulatorResultEvidenceInPage, type SimulatorResultEvidence } from '../result/simulatorResult.page.ts';
import type { SimulatorTiming } from '../simulatorTiming.ts';
import { isFocusedInPage, readSimulatorFormInPage, type SimulatorFormReading } from './simulatorForm.page.ts';
import { SIMULATOR_SELECTORS as SELECTORS, type UnitSide, unitInputSelector } from './simulatorSelectors.ts';

/** Reads and touches the combat simulator, and proves nothing. Waits answer false; all else throws what fails. */
export type SimulatorPageAdapter = {
  openSimulatorTab(): Promise<RallyPointOpening>;
  waitForSimulatorForm(): Promise<boolean>;
  clickCombatSubTab(): Promise<void>;
  readSimulatorForm(): Promise<SimulatorFormReading>;
  clickRaidRadio(): Promise<void>;
  /** False, and no click, unless there is exactly one such icon. */
  clickDefenderNature(): Promise<boolean>;
  clickHeroCheckbox(): Promise<void>;
  /** False, and no key, unless that very field took the focus. */
  clearAttackerUnit(unitKey: SoldierKey): Promise<boolean>;
  typeDefenderUnit(unitKey: SoldierKey, amount: number): Promise<boolean>;
  waitForHeroAttributes(): Promise<boolean>;
  /** Sends what was last read, or fails with `FORM_CHANGED`. */
  clickSimulateOnce(): Promise<void>;
  waitForResult(): Promise<boolean>;
  readResultEvidence(): Promise<SimulatorResultEvidence>;
  readHeroEvidence(): Promise<CombatSimulatorEvidence>;
};

export function createSimulatorPageAdapter(
  page: GamePage,
  { timings, openRallyPoint }: { timings: SimulatorTiming; openRallyPoint: OpenRallyPoint },
): SimulatorPageAdapter {
  const timeout = timings.adapterReadTimeoutMs;
  // One set of limits for the clicks of this adapter, the final send included.
  const click = { timeout, deadlineMs: timings.adapterClickDeadlineMs };
  // Kept for the adapter's whole life: read and send must use this same object, because the send
  // is held against what was last read through it.
  const form = formSentBy(page, SELECTORS.simulateButton);
  // Takes the first of several matches without complaint, so a caller that needs a unique element
  // has to count first.
  const first = (selector: string) => page.locator(selector).first();
  const count = (selector: string) => page.locator(selector).count();

  async function press(selector: string): Promise<void> {
    await humanMouseClick(page, first(selector), click);
  }

  // A count answers at once instead of waiting, so an element that has not appeared yet gives
  // false just like a doubled one.
  async function clickOnly(selector: string): Promise<boolean> {
    if ((await count(selector)) !== 1) return false;
    await press(selector);
    return true;
  }

  // Replaces the content of one unit field. It returns false before any key is pressed when the
  // field is missing, doubled or unfocused; a failure while clicking or typing is thrown instead.
  async function retype(side: UnitSide, unitKey: SoldierKey, amount: number): Promise<boolean> {
    const field = unitInputSelector(side, unitKey);
    // The order matters: the click is what gives the field its focus, and the check then proves
    // that the keys will land there and not in another field.
    if (!(await clickOnly(field)) || !(await first(field).evaluate(isFocusedInPage, undefined, { timeout }))) {
      return false;
    }
    await clearAndType(page, String(amount), { site: 'HERO simulator typing', keyDelayMs: timings.typeDelayMs });
    return true;
  }

  // Works in two rounds, counts and then states, with the budget started before the first round.
  // Within a round the calls run side by side.
  async function readSimulatorForm(): Promise<SimulatorFormReading> {
    const leftMs = startReadBudget(timeout);
    // A function rather than a fixed object, so that the time left is asked for at each read and
    // not once at the start.
    const left = () => ({ timeout: leftMs() });
    const { root, raidRadio, heroCheckbox, simulateButton } = SELECTORS;
    // Counted first because asking for the state of an absent control would wait for it until the
    // timeout and then throw, instead of giving a reading that shows the control as missing.
    const [rootCount, raidRadioCount, heroCheckboxCount, simulateButtonCount] = await Promise.all([
      count(root),
      count(raidRadio),
      count(heroCheckbox),
      count(simulateButton),
    ]);
    const [content, raidChecked, heroChecked, heroEnabled, simulateEnabled] = await Promise.all([
      rootCount === 1 ? first(root).evaluate(readSimulatorFormInPage, SELECTORS, left()) : null,
      raidRadioCount === 1 ? first(raidRadio).isChecked(left()) : null,
      heroCheckboxCount === 1 ? first(heroCheckbox).isChecked(left()) : null,
      heroCheckboxCount === 1 ? first(heroCheckbox).isEnabled(left()) : null,
      simulateButtonCount === 1 ? first(simulateButton).isEnabled(left()) : null,
    ]);
    return {
      rootCount,
      content,
      raidRadioCount,
      raidChecked,
      heroCheckboxCount,
      heroChecked,
      heroEnabled,
      simulateButtonCount,
      simulateEnabled,
    };
  }

  /** The button is also off while there is no result at all: only with both tables it says that the run is over. */
  async function waitForResult(): Promise<boolean> {
    // One deadline covers all three waits. With a limit of 10000 ms and a first table that takes
    // 4000 ms, the other two waits share the remaining 6000 ms. The lower bound of 1 keeps a
    // used-up limit from turning into zero or less; in Playwright's waits a timeout of 0 means no
    // limit at all.
    const endsAt = performance.now() + timings.simulatorResultTimeoutMs;
    for (const selector of [SELECTORS.resultAttack, SELECTORS.resultDefence, SELECTORS.simulateDisabled]) {
      if (!(await waitForElement(page, selector, Math.max(1, Math.floor(endsAt - performance.now()))))) return false;
    }
    return true;
  }

  return {
    openSimulatorTab: () => openRallyPoint(page, { tab: 'simulator' }),
    waitForSimulatorForm: () => waitForElement(page, SELECTORS.form, timings.simulatorPageTimeoutMs),
    clickCombatSubTab: () => press(SELECTORS.combatSubTab),
    // Wrapped in the shared form object so that this reading becomes the one a later send is held
    // to; calling the inner function directly would skip that.
    readSimulatorForm: () => form.read(readSimulatorForm),
    clickRaidRadio: () => press(SELECTORS.raidRadio),
    // Goes through the counting click, unlike the plain presses around it, so its caller has to
    // look at the answer.
    clickDefenderNature: () => clickOnly(SELECTORS.defenderNature),
    clickHeroCheckbox: () => press(SELECTORS.heroCheckbox),
    // Clearing means typing "0" over the old amount, not leaving the field empty.
    clearAttackerUnit: (unitKey) => retype('attacker', unitKey, 0),
    typeDefenderUnit: (unitKey, amount) => retype('defender', unitKey, amount),
    waitForHeroAttributes: () => waitForElement(page, SELECTORS.heroHealth, timings.simulatorInputTimeoutMs),
    clickSimulateOnce: () => form.send(click),
    waitForResult,
    readResultEvidence: () => page.evaluate(readSimulatorResultEvidenceInPage, SELECTORS),
    // Runs on the root element and waits for it within the read timeout, whereas the result
    // evidence above is read from the page as a whole.
    readHeroEvidence: () => first(SELECTORS.root).evaluate(readCombatSimulatorEvidenceInPage, SELECTORS, { timeout }),
  };
}
