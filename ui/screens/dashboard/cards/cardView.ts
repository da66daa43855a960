/*
 * Binds one card element to a function that redraws it from a Card and from the work its module is
 * doing, if any. The elements are found once, and an extra strip for the running work is built and
 * kept hidden. On each draw that strip and the usual countdown swap places according to whether
 * there is work, while the rows and the note swap according to the switch.
 */
import { translate } from '../../../i18n/translate.ts';
import { setHidden, setText, setTitle, setTone } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { joinFacts } from '../../../parts/format.ts';
import type { ExecutionStrip } from '../execution.ts';
import { createValuesView } from '../valuesView.ts';
import type { Card } from './card.ts';

/** Draws one module's card; "work" is what the module does on the game page right now. */
export function createCardView(id: string): (card: Card, work: ExecutionStrip | null) => void {
  const card = byId(id);
  const find = (selector: string) => card.querySelector<HTMLElement>(selector);
  const state = find('.tl-dash-card-state');
  // These lookups must stay above the insertion of the work strip. The strip carries the classes
  // tl-dash-card-timer and tl-dash-timer-value too and lands in front of the timer, so a later
  // search would find it instead of the countdown.
  const timer = find('.tl-dash-card-timer');
  const timerLabel = find('.tl-dash-card-timer .tl-label');
  const timerValue = find('.tl-dash-timer-value');
  const rows = find('.tl-kv');
  const note = find('.tl-dash-card-note');
  const drawValues = createValuesView();

  // Stands where the timer stood, or beside the links: a card never grows when its module takes the page.
  const action = make('span');
  const village = make('span');
  const step = make('span', 'tl-dash-card-step', action, village);
  const elapsed = make('span');
  const clock = make('span', 'tl-dash-timer-value', make('span', 'tl-dash-exec-pulse'), elapsed);
  const atWork = make('div', 'tl-dash-card-timer tl-dash-exec-injected', step, clock);
  atWork.hidden = true;
  // A card without a timer gets the strip at the start of its footer.
  if (timer) timer.before(atWork);
  else find('.tl-dash-card-footer')?.prepend(atWork);

  return ({ isOn, state: { text, tone }, timer: countdown, values, isAlert = false }, work) => {
    card.classList.toggle('is-executing', work !== null);
    card.classList.toggle('is-alert', isAlert);
    if (state) {
      setText(state, work ? translate('execution.cardState') : text);
      // The tone stays that of the module's own state, even while the text says that it is
      // working.
      setTone(state, tone);
      state.classList.toggle('is-executing', work !== null);
    }
    drawValues(values);
    if (note && rows) {
      // Compared with false on purpose: null means the switch is not known, and then the rows stay
      // and the note is hidden.
      setHidden(rows, isOn === false);
      setHidden(note, isOn !== false);
    }
    if (timer && timerValue && countdown) {
      setHidden(timer, work !== null);
      setText(timerValue, countdown.text);
      setTitle(timerValue, countdown.title ?? '');
      timerValue.classList.toggle('is-idle', !countdown.isLive);
      timerValue.classList.toggle('is-text', countdown.isText === true);
      // A timer without a label of its own leaves the present label standing.
      if (timerLabel && countdown.label) setText(timerLabel, translate(countdown.label));
    }
    setHidden(atWork, work === null);
    // Without work the old texts stay in the hidden strip; the next work overwrites them before
    // they are seen.
    if (work) {
      setText(action, work.action ?? '');
      setText(village, work.village ?? '');
      setTitle(step, joinFacts(work.action, work.village));
      setText(elapsed, work.elapsed ?? '');
      atWork.classList.toggle('is-released', work.isReleased);
    }
  };
}
