import { findCodeText } from '../../parts/codeText.ts';
import { setHidden, setText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { Page } from '../page.ts';
import { translateStatusValue } from '../statusWords.ts';

/** Says why the bot didn't get into the game, or fell out of it. */
export function startStoppageBanner({ status }: Page): void {
  const banner = byId('stoppageBanner');
  const badge = byId('stoppageBannerBadge');
  const text = byId('stoppageBannerText');

  status.onDraw('stoppage banner', (snapshot) => {
    const reason = findCodeText('reason.', snapshot?.bot.reason);
    setHidden(banner, reason === null);
    setText(badge, translateStatusValue(snapshot?.bot.state));
    setText(text, reason ?? '');
  });
}
