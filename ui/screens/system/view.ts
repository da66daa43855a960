/*
 * Starts the transfer and proxy cards, redraws both on each render and hands the bot status to the
 * proxy card when there is one.
 */
import type { StartScreen } from '../../shell/page.ts';
import { startProxyCard } from './proxy/proxyCard.ts';
import { startTransferCard } from './transfer/transferCard.ts';

export const startSystem: StartScreen = (page) => {
  const drawTransfer = startTransferCard(page);
  const proxy = startProxyCard(page);

  return {
    render(status) {
      drawTransfer();
      proxy.render();
      if (status) proxy.noteBotStatus(status);
    },
  };
};
