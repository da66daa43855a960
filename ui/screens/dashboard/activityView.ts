/*
 * Writes one activity strip into two elements, the dashboard value and the top bar button, which
 * are looked up once and reused on each call.
 */
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setText, setTitle, setTone } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import type { ActivityStrip } from './activityStrip.ts';

/** Draws the last action here and into the top bar, whose button leads to the journal of that module. */
export function createActivityStripView(): (strip: ActivityStrip) => void {
  const value = byId('dashRuntimeLastAction');
  const button = buttonById('topLastAction');

  return ({ kind, tone, module, line }) => {
    for (const element of [value, button]) {
      setText(element, line);
      setTone(element, tone);
    }
    setTitle(value, line);
    const openJournal = translate('activity.openJournal');
    // An empty strip has no line worth repeating, so the tooltip is the journal hint alone;
    // otherwise the hint stands below the full line.
    setTitle(button, kind === 'empty' ? openJournal : `${line}\n${openJournal}`);
    // Written even without a module, or the button would keep the module of the line before.
    setAttribute(button, 'data-module', module ?? '');
    button.classList.toggle('is-alert-error', kind === 'alert-error');
    button.classList.toggle('is-alert-warning', kind === 'alert-warning');
  };
}
