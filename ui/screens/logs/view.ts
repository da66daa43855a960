/*
 * Joins the events journal and the technical log into one screen with two tabs. Whether a part is
 * visible follows from two things, the screen being shown and its tab being selected, and is
 * worked out anew whenever either changes.
 */
import { buttonById } from '../../parts/elements.ts';
import { createTabs } from '../../parts/tabs.ts';
import type { Page, Screen } from '../../shell/page.ts';
import { startEventsJournal } from './events/eventsJournal.ts';
import { startTechnicalLog } from './technical/technicalLog.ts';

export function startLogs(page: Page): Screen {
  const journal = startEventsJournal(page);
  const log = startTechnicalLog(page);
  const lastAction = buttonById('topLastAction');
  let isShown = false;

  const tabs = createTabs<'events' | 'technical'>({
    buttons: { events: 'logsTabEvents', technical: 'logsTabTechnical' },
    first: 'events',
    onSelect: (name) => {
      showCurrent();
      // This has to follow showCurrent, since the log draws nothing while it counts as hidden.
      if (name === 'technical') log.scrollToEnd();
    },
  });

  /** Tells what the top bar shows, of the module that it names. */
  lastAction.addEventListener('click', () => {
    tabs.select('events');
    journal.openWithModule(lastAction.dataset.module);
    page.navigation.show('logs');
  });

  return {
    render: journal.render,
    enter() {
      // Read before isShown is set, so entering again without leaving doesn't count as opening.
      journal.enter({ isOpening: !isShown });
      isShown = true;
      showCurrent();
    },
    leave() {
      isShown = false;
      showCurrent();
    },
  };

  function showCurrent(): void {
    journal.setVisible(isShown && tabs.current() === 'events');
    log.setVisible(isShown && tabs.current() === 'technical');
  }
}
