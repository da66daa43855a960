/*
 * Decides whether a farm list can be started now and through which button. One read in the page
 * describes both the header's and the footer's start button; the resolution picks one from it and
 * fetches its handle, and the activity state is built from that. Failures come back as outcomes,
 * with the raw read beside them to show what the decision rested on.
 */
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle } from '../../../utils/gamePage.ts';
import type {
  FarmListActivityState,
  FarmListStartButtons,
  FarmListStartOutcome,
  StartButtonDescription,
} from '../farmListPage.ts';
import { findInFarmList } from './farmLists.ts';
import { FARM_LIST_WRAPPER_SELECTOR, FOOTER_START_BUTTON_SELECTOR, HEADER_START_BUTTON_SELECTOR } from './selectors.ts';
import { readStartButtonsInPage } from './startButtons.page.ts';

type StartButtonResolution = {
  handle: ElementHandle | null;
  source: 'header' | 'footer' | null;
  rawState: FarmListStartButtons;
  outcome: Exclude<FarmListStartOutcome, 'container-missing'>;
};

/**
 * The keys match those of the raw state, so one name finds both a button's selector and its
 * description.
 */
const SOURCES = { header: HEADER_START_BUTTON_SELECTOR, footer: FOOTER_START_BUTTON_SELECTOR } as const;

const MISSING_BUTTON: StartButtonDescription = {
  exists: false,
  connected: false,
  text: null,
  className: null,
  disabledProperty: null,
  disabledAttr: null,
  ariaDisabled: null,
  enabled: false,
};

/** What stands for a list that is not on the page. */
export const MISSING_RAW_STATE: FarmListStartButtons = {
  readSuccess: false,
  error: null,
  wrapperConnected: false,
  header: MISSING_BUTTON,
  footer: MISSING_BUTTON,
};

async function readFarmListStartButtonRawState(container: ElementHandle): Promise<FarmListStartButtons> {
  try {
    const wrapper = FARM_LIST_WRAPPER_SELECTOR;
    return {
      readSuccess: true,
      error: null,
      ...(await container.evaluate(readStartButtonsInPage, { wrapper, ...SOURCES })),
    };
  } catch (error) {
    // The buttons look missing here as well, so only readSuccess and the error tell a failed read
    // from a list without buttons.
    return { ...MISSING_RAW_STATE, error: safeErrorMessage(error) };
  }
}

/** The header's start button stands for the list wherever it exists; only without one the footer's does. */
async function resolveFarmListStartButton(container: ElementHandle): Promise<StartButtonResolution> {
  const rawState = await readFarmListStartButtonRawState(container);
  const without = (outcome: StartButtonResolution['outcome']) => ({ handle: null, source: null, rawState, outcome });
  if (!rawState.readSuccess) return without('button-state-read-failed');
  if (!rawState.wrapperConnected) return without('stale-wrapper');
  // Existence decides, not the enabled state: a disabled header button beside an enabled footer
  // one still gives 'button-confirmed-disabled'.
  const source = (['header', 'footer'] as const).find((each) => rawState[each].exists);
  if (!source) return without('start-button-missing');
  try {
    const handle = await findInFarmList(container, SOURCES[source]);
    // The page can change between the raw read and this lookup, so a button that was just
    // described may be gone.
    if (!handle) return without('start-button-missing');
    const outcome = rawState[source].enabled ? 'startable' : 'button-confirmed-disabled';
    return { handle, source, rawState, outcome };
  } catch {
    return without('button-state-read-failed');
  }
}

/**
 * Everything but 'startable' counts as disabled, failed reads included, so the reason must be
 * looked at to know why. A confirmed disabled button still comes with its handle.
 */
export async function getFarmListActivityState(container: ElementHandle | null): Promise<FarmListActivityState> {
  const { handle, source, rawState, outcome } = container
    ? await resolveFarmListStartButton(container)
    : { handle: null, source: null, rawState: MISSING_RAW_STATE, outcome: 'container-missing' as const };
  const startable = outcome === 'startable';
  return {
    exists: rawState.header.exists || rawState.footer.exists,
    disabled: !startable,
    startable,
    buttonText: startable && source ? rawState[source].text : null,
    reason: startable ? null : outcome === 'button-confirmed-disabled' ? 'start-button-disabled' : outcome,
    outcome,
    buttonHandle: handle,
    buttonSource: source,
    rawState,
  };
}
