/*
 * Draws the banner about a covered game page from two feeds, the status and the activity alerts.
 * Both call the same `draw`, which takes no arguments and reads the current value of each feed, so
 * it doesn't matter which one changes first. `describePageCoverBanner` decides what there is to
 * say, and null from it hides the banner and empties its texts.
 */
import { translate, translateLine } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setHidden, setText, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { formatTimeOfDay } from '../../parts/format.ts';
import type { Page } from '../page.ts';
import { describePageCoverBanner, type PageCoverBanner, type PageCoverVariant } from './pageCoverModel.ts';

/**
 * Variants without an entry, such as `covered` and `stopped`, get the `danger` tone in `draw`.
 */
const BADGE_TONES: Partial<Record<PageCoverVariant, string>> = {
  suspected: 'warning',
  unknown: 'warning',
  resuming: 'success',
};

/** Says that the bot can't reach its game page, as soon as the status or an alert does. */
export function startPageCoverBanner({ status, activity }: Page): void {
  const banner = byId('pageCoverBanner');
  const badge = byId('pageCoverBannerBadge');
  const text = byId('pageCoverBannerText');
  const details = byId('pageCoverBannerDetails');
  const telegram = byId('pageCoverBannerTelegram');

  status.onDraw('page cover banner', draw);
  activity.onChange(draw);

  function draw(): void {
    const shown = describePageCoverBanner({
      pageCover: status.current()?.pageCover ?? null,
      alerts: activity.current()?.alerts ?? [],
      nowMs: Date.now(),
    });
    setAttribute(banner, 'data-variant', shown?.variant ?? '');
    // Both no banner (null) and a variant without a tone (undefined) end at `danger`.
    setClassName(badge, `tl-badge tl-badge--${(shown && BADGE_TONES[shown.variant]) ?? 'danger'}`);
    setText(badge, shown ? translate('pageCover.banner.badge') : '');
    setText(text, shown ? translate(shown.text) : '');
    showText(details, shown && detailsOf(shown));
    showText(telegram, shown?.telegramNotDelivered ? translate('pageCover.banner.telegramNotDelivered') : null);
    setHidden(banner, shown === null);
  }
}

/**
 * The time comes before the other lines, joined by dots. The duration is itself a line and is
 * translated first, to be filled into the sentence around it.
 */
function detailsOf({ since, lines }: PageCoverBanner): string {
  const texts = lines.map((key) => translate(key));
  if (since) {
    const values = { time: formatTimeOfDay(since.atMs), duration: translateLine(since.duration) };
    texts.unshift(translate('pageCover.banner.since', values));
  }
  return texts.join(' · ');
}
