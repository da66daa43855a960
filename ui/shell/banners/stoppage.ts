/*
 * Draws the stoppage banner on each status draw, with the bot state as its badge and the wording
 * left to `describeStoppage`.
 */
import { setHidden, setText, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { Page } from '../page.ts';
import { translateBotState } from '../statusWords.ts';
import { describeStoppage } from './stoppageModel.ts';

/** Says why the bot didn't get into the game, or fell out of it. */
export function startStoppageBanner({ status }: Page): void {
  const banner = byId('stoppageBanner');
  const badge = byId('stoppageBannerBadge');
  const text = byId('stoppageBannerText');
  const said = byId('stoppageBannerSaid');

  status.onDraw('stoppage banner', (snapshot) => {
    // Null both without a snapshot and without a stoppage; either way the banner is hidden and its
    // text emptied.
    const stoppage = snapshot && describeStoppage(snapshot.bot);
    setHidden(banner, stoppage === null);
    setText(badge, translateBotState(snapshot?.bot));
    setText(text, stoppage?.text ?? '');
    showText(said, stoppage?.said ?? null);
  });
}
