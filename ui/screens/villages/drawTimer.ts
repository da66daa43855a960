import { translate } from '../../i18n/translate.ts';
import { setText, setTitle } from '../../parts/draw.ts';
import { formatDateTime } from '../../parts/format.ts';
import { setLiveCountdown } from '../../parts/liveTimers.ts';

export type TimerLook = {
  /** Stands in its place while there is no time. */
  otherwise?: string;
  /** In place of when it ends. */
  title?: string;
};

/** A countdown that says when it ends. */
export function drawTimer(
  element: HTMLElement,
  finishAtMs: number | null | undefined,
  { otherwise = '', title }: TimerLook = {},
): void {
  setLiveCountdown(element, finishAtMs ?? null);
  if (typeof finishAtMs !== 'number') {
    setText(element, otherwise);
    setTitle(element, '');
  } else {
    setTitle(element, title ?? translate('build.timer.finishesAt', { time: formatDateTime(finishAtMs) }));
  }
}
