/*
 * Shows a fixed read-only notice while the status reports an active inspection, checked anew on
 * each status draw.
 */
import { translate } from '../../i18n/translate.ts';
import { setHidden, setText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { Page } from '../page.ts';

export function startInspectionBanner({ status }: Page): void {
  const banner = byId('inspectionBanner');
  const badge = byId('inspectionBannerBadge');
  const text = byId('inspectionBannerText');

  status.onDraw('inspection banner', (snapshot) => {
    // Without a snapshot the comparison is with undefined, so the banner stays hidden.
    setHidden(banner, snapshot?.inspection.active !== true);
    setText(badge, translate('inspection.badge'));
    setText(text, translate('inspection.readOnlyNotice'));
  });
}
