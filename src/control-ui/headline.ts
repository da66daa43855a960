/*
 * Writes the page's headline from a status: the bot's state, its present work and one line of
 * warnings.
 */
import type { Status } from './api.ts';
import { countdown, describeStoppage, setText } from './words.ts';

export function drawHeadline({ bot, inspection, pageCover, execution }: Status): void {
  setText(document.querySelector('#state'), bot.state);
  setText(document.querySelector('#doing'), describeWork(execution));
  const warnings = [
    inspection.active && 'Inspection mode: the bot only looks.',
    pageCover.active && 'Something lies over the game page. Nothing is pressed until it is gone.',
    describeStoppage(bot),
  ];
  // Conditions that don't hold leave false or another empty value, which is dropped before
  // joining; with none left the text is empty and the element is hidden.
  showWarning(warnings.filter(Boolean).join(' '));
}

export function showWarning(text: string): void {
  const warning = document.querySelector<HTMLElement>('#warning');
  setText(warning, text);
  if (warning) warning.hidden = text === '';
}

function describeWork({ holder, longBreak }: Status['execution']): string {
  // A long break wins over a holder.
  if (longBreak) return `on a break, ${countdown(longBreak.until)} left`;
  if (!holder) return '';
  // A label 'SEND_FARM' with the village 'North' becomes 'send farm in north'; without a village
  // the 'in' goes too.
  return [holder.label, holder.villageName].filter(Boolean).join(' in ').toLowerCase().replaceAll('_', ' ');
}
