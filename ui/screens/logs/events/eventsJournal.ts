/*
 * Shows the activity journal as a list that can be filtered by module and village. Events come
 * from a full load and from snapshots, and new events, filters, scrolling and visibility lead to
 * one draw function, which shows the first rowCount matching events. While the owner has scrolled
 * down, matching new events raise both newCount and rowCount; jumping to the newest resets both. A
 * hidden journal still takes events in but draws nothing, so becoming visible has to draw.
 */
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../../i18n/translate.ts';
import { createChoices } from '../../../parts/choices.ts';
import { showText } from '../../../parts/draw.ts';
import { buttonById, byId, selectById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { pageStorage } from '../../../parts/pageStorage.ts';
import { createRows } from '../../../parts/rows.ts';
import { whenChanged } from '../../../parts/whenChanged.ts';
import type { Page } from '../../../shell/page.ts';
import { createEventRow, type ShownEvent, type Wording } from './eventRow.ts';
import { listVillageOptions, nameDays } from './eventTexts.ts';
import { createJournal } from './journal.ts';
import { type JournalEvent, MODULES } from './journalEvent.ts';
import { createFilterChoice, type JournalFilters, matchesFilters } from './journalFilters.ts';

/** What the bot did and saw, for its owner to read. */
export type EventsJournal = {
  /** Redraws only for other villages or another language. */
  render(status: StatusSnapshot | null): void;
  /** The owner chose the screen; it opens when another one was shown before. */
  enter(options: { isOpening: boolean }): void;
  setVisible(isVisible: boolean): void;
  /** For the next look only; a module that the journal hasn't leaves the filters as they are. */
  openWithModule(module: unknown): void;
};

/**
 * Scrolled by 8 pixels still counts as being at the top, by 9 no longer.
 */
const TOP_THRESHOLD_PX = 8;
/** Rows are made as the owner reads on, this many at a time. */
const ROWS_AT_ONCE = 100;
/**
 * More rows are made when less than this is left below the visible part, before the reader meets
 * the end.
 */
const READ_ON_PX = 800;

export function startEventsJournal({ commands, activity }: Page): EventsJournal {
  const list = byId('eventsJournalList');
  const empty = byId('eventsJournalEmpty');
  const newButton = buttonById('eventsJournalNewButton');
  const moduleFilter = selectById('eventsJournalModuleFilter');
  const villageFilter = selectById('eventsJournalVillageFilter');
  const drawModules = createChoices(moduleFilter);
  const drawVillages = createChoices(villageFilter);
  // Shared by the rows, so an event opened once is open again when its row is made anew.
  const expanded = new Set<string>();
  const drawRows = createRows<ShownEvent>(list, {
    keyOf: ({ event }) => event.id,
    createRow: (shown) => createEventRow(shown, expanded),
  });

  const journal = createJournal({ getActivityJournal: commands.getActivityJournal, onLoaded: draw });
  const filters = createFilterChoice(pageStorage());
  /** Another one for other villages or another language: every text is then written anew. */
  let wording: Wording = { villages: [] };
  let isVisible = false;
  /** How many came in above what the owner reads. */
  let newCount = 0;
  let rowCount = ROWS_AT_ONCE;

  const reword = whenChanged((villages: Wording['villages']) => {
    // A new object each time, because the rows compare it by identity and skip their texts while
    // it is the same.
    wording = { villages };
    draw();
  });

  activity.onChange((snapshot) => {
    // Runs before the check for visibility, so that a hidden journal misses nothing. Events that
    // the filters hide are not counted as new.
    const added = journal.applySnapshot(snapshot).filter((event) => matchesFilters(event, filters.current()));
    if (added.length === 0 || !isVisible) return;
    if (isAwayFromTop(list)) {
      newCount += added.length;
      // Makes room for what came in above: with 100 rows and 3 new events the limit becomes 103.
      // At 100 the last three rows would vanish below the reader.
      rowCount += added.length;
    } else {
      // At the top the rows gained by reading on are dropped again.
      rowCount = ROWS_AT_ONCE;
    }
    draw();
  });
  moduleFilter.addEventListener('change', () => setFilters({ module: moduleFilter.value }));
  villageFilter.addEventListener('change', () => setFilters({ villageId: villageFilter.value }));
  newButton.addEventListener('click', jumpToNewest);
  list.addEventListener('scroll', () => {
    // Scrolling up by hand does the same for the count as pressing the button.
    if (newCount > 0 && !isAwayFromTop(list)) {
      newCount = 0;
      drawNewButton();
    }
    const isNearEnd = list.scrollHeight - list.scrollTop - list.clientHeight < READ_ON_PX;
    // A list shorter than its limit has run out of matching events: 57 rows of 100 means that a
    // higher limit would bring nothing.
    if (isNearEnd && list.childElementCount === rowCount) {
      rowCount += ROWS_AT_ONCE;
      draw();
    }
  });

  return {
    render(status) {
      // Reduced to id and name, so other changes in a village's status don't make the rows write
      // their texts anew.
      reword((status?.villages ?? []).map(({ id, name }) => ({ id, name })));
    },
    enter({ isOpening }) {
      filters.enter({ isOpening });
      if (!isOpening) return;
      // The load isn't waited for; it draws through onLoaded when it is done.
      if (!journal.isLoaded()) letGo(journal.load());
      jumpToNewest();
    },
    setVisible(next) {
      isVisible = next;
      draw();
    },
    openWithModule(module) {
      if (filters.lookAt(module)) jumpToNewest();
    },
  };

  function setFilters(patch: Partial<Record<keyof JournalFilters, string>>): void {
    filters.change(patch);
    jumpToNewest();
  }

  function jumpToNewest(): void {
    newCount = 0;
    rowCount = ROWS_AT_ONCE;
    list.scrollTop = 0;
    draw();
  }

  /** Nothing is done for a journal that nobody sees. */
  function draw(): void {
    if (!isVisible) return;
    drawFilters();
    drawNewButton();
    drawList();
  }

  function drawFilters(): void {
    const { module, villageId } = filters.current();
    drawModules(
      [
        { value: '', label: translate('events.filter.allModules') },
        ...MODULES.map((value) => ({ value, label: translate(`events.module.${value}`) })),
      ],
      module,
    );
    drawVillages(
      [
        { value: '', label: translate('events.filter.allVillages') },
        ...listVillageOptions(wording.villages, journal.events(), villageId).map(({ id, name }) => ({
          value: id,
          label: name,
        })),
      ],
      villageId,
    );
  }

  function drawNewButton(): void {
    showText(newButton, newCount > 0 ? translate('events.newCount', { count: newCount }) : null);
  }

  function drawList(): void {
    const events = firstMatching(journal.events(), filters.current(), rowCount);
    // Loading is said just while nothing was read and nothing came in. If the filters hide what
    // there is, the list is called empty.
    const isKnown = journal.isLoaded() || journal.events().length > 0;
    showText(empty, events.length > 0 ? null : translate(isKnown ? 'events.empty' : 'events.loading'));
    // Taken from the filtered events, so a date stands over the first one shown of its day.
    const days = nameDays(events);
    keepReaderInPlace(list, () =>
      drawRows(events.map((event, index) => ({ event, day: days[index] ?? null, wording }))),
    );
  }
}

function isAwayFromTop(container: Element): boolean {
  return container.scrollTop > TOP_THRESHOLD_PX;
}

/** What comes in above must not push away what the owner reads; at the top he wants to see it. */
function keepReaderInPlace(list: Element, change: () => void): void {
  // The bottom edge is measured because the row can lose its day heading, and with it some height,
  // when a newer event of the same day comes above it.
  const first = isAwayFromTop(list) ? list.firstElementChild : null;
  const before = first?.getBoundingClientRect().bottom ?? 0;
  change();
  // If the edge moves from 40 to 100, the list scrolls 60 further and the text stays put. A row
  // that is gone after the change gives nothing to measure by.
  if (first?.isConnected) list.scrollTop += Math.max(0, first.getBoundingClientRect().bottom - before);
}

function firstMatching(events: readonly JournalEvent[], filters: JournalFilters, count: number): JournalEvent[] {
  const matching: JournalEvent[] = [];
  for (const event of events) {
    // Checked before the next event is looked at, so a long journal isn't searched beyond what is
    // shown.
    if (matching.length === count) break;
    if (matchesFilters(event, filters)) matching.push(event);
  }
  return matching;
}
