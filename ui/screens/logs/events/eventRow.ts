import { translate } from '../../../i18n/translate.ts';
import { describeActivityText, resolveActivityVillage } from '../../../parts/activityText.ts';
import { setAttribute, setText, setTitle, showText } from '../../../parts/draw.ts';
import { make, makeButton } from '../../../parts/elements.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import { describeEventDetails, type EventDetail, formatEventClock, type Villages } from './eventTexts.ts';
import type { JournalEvent } from './journalEvent.ts';

export type ShownEvent = {
  event: JournalEvent;
  /** Over the first event of each day. */
  day: string | null;
  wording: Wording;
};

/** What the texts of all rows depend on; they stay as they are for as long as it is the same one. */
export type Wording = { villages: Villages };

/** One line of the journal, which opens to tell everything. The open ones are remembered by their ids. */
export function createEventRow({ event }: ShownEvent, expanded: Set<string>): Row<ShownEvent> {
  const day = make('span', 'tl-journal-day');
  const clock = make('span', 'tl-journal-clock', formatEventClock(event.at));
  const module = make('span', 'tl-journal-module');
  const text = make('span', 'tl-journal-text');
  const village = make('span', 'tl-journal-village');
  const toggle = makeButton('tl-journal-toggle', clock, module, text, village);
  const element = make('li', `tl-journal-event is-${toneOf(event)}`, day, toggle);
  element.dataset.id = event.id;
  element.dataset.module = event.module;

  let wording: Wording | null = null;
  let drawDetails: ((details: readonly EventDetail[]) => void) | null = null;

  toggle.addEventListener('click', () => {
    if (!expanded.delete(event.id)) expanded.add(event.id);
    drawOpen();
  });

  return {
    element,
    draw(next) {
      showText(day, next.day);
      if (next.wording === wording) return;
      wording = next.wording;
      setText(module, translate(`events.module.${event.module}`));
      setText(text, describeActivityText(event));
      showText(village, resolveActivityVillage(event, wording.villages));
      drawOpen();
    },
  };

  function drawOpen(): void {
    const isOpen = expanded.has(event.id);
    setAttribute(toggle, 'aria-expanded', String(isOpen));
    if (!isOpen) {
      toggle.nextElementSibling?.remove();
      drawDetails = null;
      return;
    }
    if (!drawDetails) {
      const block = make('dl', 'tl-journal-details');
      drawDetails = createRows(block, { keyOf: ({ key }) => key, createRow: createDetailRow });
      toggle.after(block);
    }
    drawDetails(describeEventDetails(event, wording?.villages ?? []));
  }
}

/** A dodge is kept as a warning, since somebody attacks; that it went well is none. */
function toneOf({ module, kind, severity }: JournalEvent): JournalEvent['severity'] {
  return module === 'autoDodge' && kind === 'troopsDodged' ? 'success' : severity;
}

function createDetailRow(): Row<EventDetail> {
  const term = make('dt');
  const value = make('dd');
  return {
    element: make('div', '', term, value),
    draw(detail) {
      setText(term, detail.label);
      setText(value, detail.value);
      setTitle(value, detail.title ?? '');
    },
  };
}
