/*
 * Draws the status card, the live lists and the journal of the market screen. Each exported
 * function looks up its elements once and returns a draw function, to be called with every new
 * status or moment. The wording comes from the describe functions, which turn status data into
 * texts or list rows, and createList draws those rows. The elements must therefore exist before
 * the create functions are called, and the draw functions keep using the same ones.
 */
import type { MarketStatus } from '../../../../src/modules/market/marketStatusTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setClassName, setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { formatClock, NOT_AVAILABLE } from '../../../parts/format.ts';
import { switchWord } from '../../../parts/moduleSwitch.ts';
import { createRows } from '../../../parts/rows.ts';
import { describeJournalEntry } from './journalLines.ts';
import type { Fact, ListRow } from './listRow.ts';
import { describeModes, describeOffersVillage } from './offerLines.ts';
import {
  type Circumstances,
  describeCycleResult,
  describeExecution,
  describeJournalProblem,
  describeMarketState,
} from './stateLines.ts';
import { describeDelivery, describePlannedSend, describeStarvation } from './transferLines.ts';
import type { Moment } from './words.ts';

export function createStatusCard(): (status: MarketStatus, circumstances: Circumstances) => void {
  const enabled = byId('marketStatusEnabled');
  const mode = byId('marketStatusMode');
  const next = byId('marketStatusNext');
  const running = byId('marketStatusRunning');
  const lastCycle = byId('marketStatusLastCycle');
  const lastResult = byId('marketStatusLastResult');
  const execution = byId('marketStatusExecution');
  const offersMode = byId('marketStatusOffersMode');

  return (status, circumstances) => {
    const { lastCycleAt, executionAllowed } = status;
    // Computed once for both texts and both live highlights, so a text and its highlight can't
    // disagree. Deliveries count as live only while the market is enabled.
    const modes = describeModes(status);
    const { nowMs, inspectionActive } = circumstances;
    setText(enabled, switchWord(status.enabled));
    setText(mode, modes.deliveries.text);
    setText(next, describeMarketState(status, circumstances));
    setText(running, translate(status.running ? 'common.yes' : 'common.no'));
    // Compared with null, so only a cycle that never ran reads as never; a time of 0 would still
    // be formatted.
    setText(lastCycle, lastCycleAt === null ? translate('market.status.never') : formatClock(lastCycleAt, nowMs));
    setText(lastResult, describeCycleResult(status.lastResult));
    setText(execution, describeExecution(executionAllowed, inspectionActive));
    setText(offersMode, modes.offers.text);
    mode.classList.toggle('market-live-hint', modes.deliveries.isLive);
    offersMode.classList.toggle('market-live-hint', modes.offers.isLive);
    execution.classList.toggle('is-danger', !executionAllowed);
  };
}

/** The lists whose times count down. */
export function createLiveLists(): (status: MarketStatus, moment: Moment, alertHours: number | null) => void {
  const drawDeliveries = createList('marketDeliveries', 'market-delivery');
  const drawPlanned = createList('marketPlannedSends', 'market-planned-row');
  const drawStarvation = createList('marketStarvation', 'market-starvation-row');
  const drawOffers = createList('marketOffersStatus', 'market-offers-village');
  // These are the same elements that createList finds by adding Empty to the list id. createList
  // shows or hides them, while the draw function below chooses their words.
  const noDeliveries = byId('marketDeliveriesEmpty');
  const noStarvation = byId('marketStarvationEmpty');
  const noOffers = byId('marketOffersStatusEmpty');

  return (status, moment, alertHours) => {
    const { activeDeliveries, plannedSends, starvation, starvationKnown, offers, journal } = status;
    drawDeliveries(activeDeliveries.map((delivery) => describeDelivery(delivery, moment)));
    drawPlanned(plannedSends.map((send) => describePlannedSend(send, moment)));
    drawStarvation(starvation.map((row) => describeStarvation(row, moment, alertHours)));
    drawOffers(offers.villages.map((read) => describeOffersVillage(read, moment)));
    // An empty list proves nothing if its source is unknown, so the note then says not available.
    // For deliveries that source is the journal, for starvation the starvationKnown flag.
    setText(noDeliveries, journal.ok ? translate('market.deliveries.empty') : NOT_AVAILABLE);
    setText(noStarvation, starvationKnown ? translate('market.starvation.empty') : NOT_AVAILABLE);
    setText(noOffers, translate(offers.mode === 'off' ? 'market.offers.status.off' : 'market.offers.status.empty'));
  };
}

export function createJournalCard(): (status: MarketStatus, moment: Moment) => void {
  const drawEntries = createList('marketJournal', 'market-journal-row');
  const error = byId('marketJournalError');
  const count = byId('marketJournalTotal');

  return ({ journal }, moment) => {
    const { total, entries } = journal;
    const shown = entries.length;
    const rows = entries.map((entry) => describeJournalEntry(entry, moment));
    const problem = describeJournalProblem(journal);
    // With a problem the list counts as unknown, so its empty note stays hidden and only the
    // problem is told.
    drawEntries(rows, !problem);
    // A world that isn't selected gets the tone 'empty' and so the class tl-empty, not the look of
    // an error. Without a problem the class falls back to tl-error and the text is null.
    setClassName(error, `tl-${problem?.tone ?? 'error'}`);
    showText(error, problem?.text ?? null);
    // The total appears only when entries were left out: 50 shown of 120 gives the line, 50 of 50
    // does not.
    showText(count, total > shown ? translate('market.journal.total', { shown, total }) : null);
  };
}

/** A list that isn't known is not called empty. */
function createList(id: string, className: string): (rows: readonly ListRow[], isKnown?: boolean) => void {
  // Every list needs a second element whose id is its own plus Empty, as in marketJournal and
  // marketJournalEmpty.
  const empty = byId(`${id}Empty`);
  const drawRows = createRows<ListRow>(byId(id), {
    createRow() {
      const element = make('li');
      // Each row owns a nested set of rows for its facts, so redrawing one row leaves the facts of
      // the others alone.
      const drawFacts = createRows<Fact>(element, { createRow: createFact });
      return {
        element,
        draw({ mark, status, villageId, facts }) {
          // The whole class is written anew, so a mark from an earlier draw goes away with it. The
          // attributes below get an explicit null for the same reason.
          setClassName(element, `market-row ${className}${mark ? ` market-row--${mark}` : ''}`);
          setAttribute(element, 'data-status', status ?? null);
          setAttribute(element, 'data-village-id', villageId ?? null);
          // The describe functions leave null in place of a fact they don't have; this is where
          // those gaps are removed before drawing.
          drawFacts(facts.filter((one) => one !== null));
        },
      };
    },
  });
  // The empty note shows only for a list that is both known and without rows. Callers that leave
  // isKnown out vouch for the list or, as the live lists do, change the words of the note.
  return (rows, isKnown = true) => {
    drawRows(rows);
    setHidden(empty, rows.length > 0 || !isKnown);
  };
}

/**
 * The span takes nothing from a fact when it is made; class, text and title are all set in draw,
 * so it can show a fact of another kind next time.
 */
function createFact() {
  const element = make('span');
  return {
    element,
    draw({ className, text, title }: Fact) {
      setClassName(element, className);
      setText(element, text);
      setTitle(element, title);
    },
  };
}
