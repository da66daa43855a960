/*
 * Takes the page from the rally point through the Send troops form to the confirmation page. The
 * steps run in a fixed order: open the tab, fill the troops, fill the coordinates, choose Raid,
 * read everything back, press Continue. Expected failures travel as texts, and the first one ends
 * the run. What has been achieved so far gathers in one shared object that goes into each answer,
 * so a failed run still tells how far it came. The reading back and the press go through the same
 * form object, which lets the press notice a change in between.
 */
import { isOnPage } from '../../../game/elements.ts';
import { FORM_CHANGED, formSentBy, type GameForm, isFormChanged } from '../../../game/forms.ts';
import { LOOK_PAUSE_MS, waitForDocument } from '../../../game/waitForAddress.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { typeIntoField } from '../../../utils/hand/typing.ts';
import { assertPageInputAllowed } from '../../../utils/pageInputGate.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { getNavigationTracker } from '../../navigation/navigationTracker.ts';
import { RALLY_POINT_TAB_SELECTORS } from '../../navigation/rallyPoint.ts';
import { isAnySoldierHome, type ReadTroops } from '../../rallyPoint/ownTroops.ts';
import { RAID_EVENT_TYPE, SEND_CONTROLS, type TroopCounts } from '../../rallyPoint/selectors.ts';
import { type Coordinates, NO_TROOPS_TO_SEND } from '../jobs/dodgeJob.ts';
import { FORM_CONTROLS, lookAtForm, numberIn } from './formControls.ts';
import { selectAvailableTroopCounts, type TroopSelection } from './troopSelection.ts';

/**
 * The three matches are kept apart so that a failure shows which part was wrong. When the form
 * can't be read all of them are false and the reason says why.
 */
type SendFormVerification = {
  verified: boolean;
  troopsMatch: boolean;
  coordsMatch: boolean;
  raidSelected: boolean;
  /** Why the form could not be read. */
  reason: string | null;
};

export type SendFormPreparation = {
  success: boolean;
  reason: string | null;
  filledTroops: TroopCounts;
  totalFilled: number;
  targetCoords: Coordinates;
  verification: SendFormVerification | null;
  clickedContinue: boolean;
  troopSelection: TroopSelection | null;
};

/** A dry run stops before Continue. */
export type RaidToPrepare = { troops: ReadTroops; target: Coordinates; isDryRun: boolean };

/** Each step answers what stopped it, or null. */
type Failure = Promise<string | null>;

const FORM_TIMEOUT_MS = 5_000;
const CONFIRM_PAGE_TIMEOUT_MS = 10_000;
const FILL_SITE = 'AUTODODGE coordinate fill';

/** From the rally point to the confirmation page of a raid with every soldier. Only the press on Continue throws. */
export async function prepareSendTroopsRaid(
  page: GamePage,
  { troops, target, isDryRun }: RaidToPrepare,
): Promise<SendFormPreparation> {
  // Filled in as the steps succeed; its values are what a later failure reports.
  const done: Omit<SendFormPreparation, 'success' | 'reason'> = {
    filledTroops: {},
    totalFilled: 0,
    targetCoords: target,
    verification: null,
    clickedContinue: false,
    troopSelection: null,
  };
  // Copies the fields at the moment of the call, so it has to be called after the updates that the
  // answer should hold. A null reason means success.
  const end = (reason: string | null) => ({ success: reason === null, reason, ...done });

  // Asked before the page is touched. This exact reason is what classifyExecutionResult turns into
  // a skip; the text for zero filled troops below differs, and so counts as a failure.
  if (!isAnySoldierHome(troops)) return end(NO_TROOPS_TO_SEND);
  const notOpened = await openSendTroopsTab(page).catch(saying('Unable to open Send troops tab'));
  if (notOpened) return end(notOpened);

  done.troopSelection = await selectAvailableTroopCounts(page);
  done.filledTroops = done.troopSelection.verifiedValues;
  done.totalFilled = done.troopSelection.totalSelected;
  if (done.totalFilled === 0) return end('No troops could be filled (all zero, disabled, or inputs missing)');

  // The second step runs only when the first answers null, since ?? passes a failure text straight
  // on.
  const notFilled =
    (await fillDestinationCoordinates(page, target).catch(saying('Unable to fill destination coordinates'))) ??
    (await selectRaidMovementType(page).catch(saying('Unable to select Raid movement type')));
  if (notFilled) return end(notFilled);

  const form = formSentBy(page, FORM_CONTROLS.continue);
  // Stores its result as a side effect, so the answer carries the latest reading, also after a
  // second check.
  const isRight = async () => {
    done.verification = await verifySendTroopsForm(page, form, done.filledTroops, target);
    return done.verification.verified;
  };
  if (!(await isRight())) return end('Form verification failed after filling');
  // A dry run succeeds here with a verified form and clickedContinue still false.
  if (isDryRun) return end(null);

  if (!(await isOnPage(page, FORM_CONTROLS.continue))) return end('Continue button (#ok) not found');
  // What the game itself adds to its form, as the target's name, must keep nobody at home; the next page is checked too.
  const { navigations } = getNavigationTracker(page);
  // Taken before the press, because a count taken afterwards could already include the page that
  // the press loads.
  const navigationsBefore = navigations();
  // A press refused for a changed form is tried once more, but only after the new state has been
  // verified. If that check fails, or the form changes again, the run ends with FORM_CHANGED.
  done.clickedContinue = (await pressContinue(form)) || ((await isRight()) && (await pressContinue(form)));
  if (!done.clickedContinue) return end(FORM_CHANGED);
  if (!(await isConfirmPageNext(page, () => navigations() > navigationsBefore))) {
    return end('Confirmation form did not appear after clicking Continue');
  }
  await waitForDocument(page);
  return end(null);
}

/** A refused form comes back on a new page, and then no other follows. */
async function isConfirmPageNext(page: GamePage, hasNavigated: () => boolean): Promise<boolean> {
  const look = async () => {
    // Read before the two looks: when it is true, both of them were at the new page, and a
    // Continue button left over from the old page can't be taken for a refusal.
    const isNewPage = hasNavigated();
    if (await isOnPage(page, SEND_CONTROLS.confirmForm)) return 'confirmation';
    return isNewPage && (await isOnPage(page, FORM_CONTROLS.continue)) ? 'form' : null;
  };
  // Null keeps the poll going, while 'form' ends it at once, so a refused form doesn't use up the
  // ten seconds.
  const shown = await pollUntil(look, Boolean, { timeoutMs: CONFIRM_PAGE_TIMEOUT_MS, pauseMs: LOOK_PAUSE_MS });
  return shown === 'confirmation';
}

async function openSendTroopsTab(page: GamePage): Failure {
  const tab = RALLY_POINT_TAB_SELECTORS['send-troops'];
  if (!(await isOnPage(page, tab))) return 'Send troops tab link not found';
  await humanMouseClick(page, page.locator(tab));
  // A rejected wait becomes false here, so that the step answers with its own text instead of
  // throwing.
  const hasForm = page.waitForSelector(FORM_CONTROLS.troops, { timeout: FORM_TIMEOUT_MS }).then(
    () => true,
    () => false,
  );
  if (!(await hasForm)) return `Send troops form (${FORM_CONTROLS.troops}) did not appear after opening the tab`;
  await waitForDocument(page);
  return null;
}

async function fillDestinationCoordinates(page: GamePage, target: Coordinates): Failure {
  if (!((await isOnPage(page, FORM_CONTROLS.x)) && (await isOnPage(page, FORM_CONTROLS.y)))) {
    return `Destination coordinate inputs (${FORM_CONTROLS.x}/${FORM_CONTROLS.y}) not found`;
  }
  // Written one after the other, since both fields belong to the same page.
  for (const axis of ['x', 'y'] as const) {
    const field = FORM_CONTROLS[axis];
    const text = String(target[axis]);
    // Asked again for each axis, so that input stopped while x is written doesn't go on to y.
    assertPageInputAllowed(FILL_SITE);
    // Seconds count here; only a page that can't set a field is typed into.
    if (page.fill) await page.fill(field, text, { timeout: FORM_TIMEOUT_MS });
    else await typeIntoField(page, page.locator(field), text, { site: FILL_SITE });
  }
  return null;
}

async function selectRaidMovementType(page: GamePage): Failure {
  if (!(await isOnPage(page, FORM_CONTROLS.raid))) return 'Raid movement type radio (eventType=4) not found';
  const radio = page.locator(FORM_CONTROLS.raid).first();
  await humanMouseClick(page, radio);
  // Reads the radio back, because a click that went through doesn't prove that it was selected.
  return (await radio.isChecked({ timeout: FORM_TIMEOUT_MS }))
    ? null
    : 'Raid radio did not become checked after clicking';
}

/** False, and nothing is pressed, when the form has changed since it was read. */
async function pressContinue(form: GameForm): Promise<boolean> {
  try {
    await form.send();
    return true;
  } catch (error) {
    // Only a changed form is an answer that the caller can act on. Other errors go up, since the
    // press may already have had an effect.
    if (isFormChanged(error)) return false;
    throw error;
  }
}

async function verifySendTroopsForm(
  page: GamePage,
  form: GameForm,
  filled: TroopCounts,
  target: Coordinates,
): Promise<SendFormVerification> {
  try {
    const { values, eventTypeChecked } = await form.read(() => lookAtForm(page));
    // Compares only the types that were filled. An empty record would pass, but the caller has
    // already ended when the total is 0. An empty field reads as null and equals no count.
    const troopsMatch = Object.entries(filled).every(([key, count]) => numberIn(values.troops[key]) === count);
    const coordsMatch = numberIn(values.x) === target.x && numberIn(values.y) === target.y;
    const raidSelected = eventTypeChecked[RAID_EVENT_TYPE] === true;
    return {
      verified: troopsMatch && coordsMatch && raidSelected,
      troopsMatch,
      coordsMatch,
      raidSelected,
      reason: null,
    };
  } catch (error) {
    const reason = safeErrorMessage(error);
    return { verified: false, troopsMatch: false, coordsMatch: false, raidSelected: false, reason };
  }
}

/**
 * Builds a catch handler that turns an error into the text of the failed step, such as "Unable to
 * open Send troops tab: …".
 */
const saying = (what: string) => (error: unknown) => `${what}: ${safeErrorMessage(error)}`;
