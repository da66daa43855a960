/*
 * Draws the protection card, the dodge card and the lists of incoming attacks and upcoming dodges.
 * Setup finds the elements once and returns a function that takes a status and a moment; that
 * function has the status projected into texts, tones and rows and writes them to the page.
 * Nothing of the status is kept between calls, so calling again with a later moment is what moves
 * the countdowns.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { describeDodgeGap } from '../../parts/attackState.ts';
import { setHidden, setText, setTone, showText, type Tone } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { formatClockCountdown, NOT_AVAILABLE } from '../../parts/format.ts';
import { createModuleSwitch } from '../../parts/moduleSwitch.ts';
import { createRows } from '../../parts/rows.ts';
import type { Page } from '../../shell/page.ts';
import {
  type DefenceStatus,
  type ListRow,
  projectDodgeCard,
  projectIncomingRows,
  projectProtectionCard,
  projectUpcomingDodgeRows,
  type Value,
} from './statusModel.ts';

const element = (name: string) => byId(`attackProtection${name}`);

/** The two cards and the two lists; answers what draws them as of a moment. */
export function startStatusCards(page: Page, isDetectionUnsaved: () => boolean) {
  const drawSwitch = createModuleSwitch(page, {
    id: 'attackProtectionAutoDodgeToggle',
    name: 'attackProtection.autoDodge.title',
    command: 'autoDodge.toggle',
  });
  const drawIncoming = createList('Incoming', 'attackProtection.list.arrival', 'danger');
  const drawUpcoming = createList('Upcoming', 'attackProtection.list.sendIn', 'default');

  return (status: DefenceStatus, nowMs: number) => {
    const protection = projectProtectionCard(status, nowMs);
    // Projected before the dodge card, which needs the rows to tell 'active' from 'scheduled' and
    // to find a time when no nearest job is given.
    const upcoming = projectUpcomingDodgeRows(status);
    const dodge = projectDodgeCard(status, upcoming);
    const unsaved = isDetectionUnsaved() ? ` · ${translate('settings.unsaved')}` : '';
    const timer = (at: number | null): Value => ({
      text: formatClockCountdown(at, nowMs),
      tone: at === null ? 'muted' : 'default',
    });

    for (const card of ['Card', 'IncomingCard']) element(card).classList.toggle('is-alert', protection.isAlert);
    element('Card').classList.toggle('is-on', status.attackDetection.enabled);
    // Each key is the end of an element id, after the prefix added by `element`, so a key and its
    // id in the page must be renamed together.
    drawValues({
      CardState: { ...protection.state, text: protection.state.text + unsaved },
      NextScanAt: timer(protection.nextScanAt),
      LastScanAt: protection.lastScan,
      VillagesMonitored: protection.villagesMonitored,
      IncomingAttacksTotal: protection.incomingAttacks,
      VillagesUnderAttack: protection.villagesUnderAttack,
      LastScanResult: protection.result,
      AdaptiveValue: protection.schedule,
      IncomingCount: {
        text: protection.isIncomingKnown ? String(protection.incomingCount) : NOT_AVAILABLE,
        tone: protection.isAlert ? 'danger' : 'muted',
      },
      AutoDodgeState: dodge.state,
      NextDodgeAt: timer(dodge.nextDodgeAt),
      AutoDodgeMode: dodge.mode,
      AutoDodgeActive: dodge.activeAttacks,
      AutoDodgeScheduled: dodge.scheduledTasks,
      AutoDodgeLatestTerminal: dodge.lastResult,
      UpcomingCount: { text: String(upcoming.length), tone: 'muted' },
    });
    showText(element('AutoDodgeGap'), describeDodgeGap(status));
    drawSwitch(status.autoDodge.enabled);
    drawIncoming(projectIncomingRows(status), nowMs, protection.isIncomingKnown);
    // Leaves `isKnown` at its default: without rows this list is called empty, whereas the
    // incoming one also needs a scan that proves it.
    drawUpcoming(upcoming, nowMs);
  };
}

function drawValues(values: Readonly<Record<string, Value | string>>): void {
  for (const [name, value] of Object.entries(values)) {
    // A bare string gets the default tone explicitly, which clears a tone left over from an
    // earlier draw.
    const { text, tone }: Value = typeof value === 'string' ? { text: value, tone: 'default' } : value;
    setText(element(name), text);
    setTone(element(name), tone);
  }
}

/** A list that isn't known is not called empty. */
function createList(name: string, timerLabel: TextKey, timerTone: Tone) {
  const list = element(`${name}List`);
  const empty = element(`${name}Empty`);
  // The moment travels inside each row because `draw` is handed nothing but the row.
  const drawRows = createRows<ListRow & { nowMs: number }>(list, {
    keyOf: ({ key }) => key,
    // Builds the elements from the key alone; whatever can change under the same key has to be
    // filled in by `draw`.
    createRow({ key }) {
      const village = make('span', 'is-default');
      const timer = make('div');
      const detail = make('div');
      const coords = make('div', 'tl-note');
      const label = make('div', 'tl-note');
      const note = make('div', 'tl-note');
      const warning = make('div', 'is-warning');
      const badge = make('span', 'tl-badge tl-badge--gold');
      const row = make(
        'div',
        'tl-ap-row',
        make('div', '', village, badge, coords),
        make('div', '', timer, label),
        make('div', '', detail, note),
        warning,
      );
      row.dataset.rowKey = key;
      return {
        element: row,
        draw(shown) {
          setText(village, shown.villageName);
          showText(badge, shown.capital ? translate('shell.village.capital') : null);
          setText(coords, shown.coords);
          // A row may lack a time, as with attacks that are reported but not yet read. It then
          // shows the placeholder in a muted tone instead of the list's own.
          setText(timer, shown.at === null ? NOT_AVAILABLE : formatClockCountdown(shown.at, shown.nowMs));
          setTone(timer, shown.at === null ? 'muted' : timerTone);
          setText(label, translate(timerLabel));
          setText(detail, shown.detail);
          setText(note, shown.note);
          showText(warning, shown.warning);
        },
      };
    },
  });

  return (rows: readonly ListRow[], nowMs: number, isKnown = true) => {
    setHidden(list, rows.length === 0);
    // With rows only the list shows, without rows only the empty text, and with no rows and an
    // unknown state neither of them.
    setHidden(empty, rows.length > 0 || !isKnown);
    drawRows(rows.map((row) => ({ ...row, nowMs })));
  };
}
