/*
 * Keeps two texts of the top bar in step with the status feed: the start of the process and the
 * number of villages. The elements are looked up once, and every draw rewrites both.
 */
import { translate } from '../i18n/translate.ts';
import { setText } from '../parts/draw.ts';
import { byId } from '../parts/elements.ts';
import { formatDateTime } from '../parts/format.ts';
import type { Page } from './page.ts';

/** Its last action and next task are the dashboard's. */
export function startTopBar({ status }: Page): void {
  const started = byId('topProcessStarted');
  const count = byId('topVillagesCount');

  status.onDraw('top bar', (snapshot) => {
    // Before the first answer the snapshot is null, which reads as not started with 0 villages.
    const startedAt = snapshot?.processStartedAt;
    setText(
      started,
      startedAt
        ? translate('top.processStarted', { value: formatDateTime(startedAt) })
        : translate('top.processNotStarted'),
    );
    setText(count, translate('top.villagesCount', { count: snapshot?.villages.length ?? 0 }));
  });
}
