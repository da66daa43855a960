import { BOT_TOKEN, startTelegram } from '../src/modules/notifications/telegram.fixture.ts';
import type { Scenario } from '../world/scenario.ts';
import { startBuilder } from './building.fixture.ts';

export type Trader = Awaited<ReturnType<typeof startMarket>>;

/** A bot at rest with the market still off. */
export async function startMarket(scenario: Scenario = {}, pace: { pagePace?: number } = {}) {
  const bot = await startBuilder(scenario, pace);
  const market = async () => (await bot.commands.getMarketStatus({ limit: 200 })).status;

  return Object.assign(bot, {
    market,
    /** Oldest first. */
    journal: async () => (await market()).journal.entries.reverse(),
    deliveries: () => bot.changes('merchants set out'),
    sendPresses: () => bot.presses().filter(({ element }) => element.startsWith('button') && element.includes('.send')),
    async setMarket(patch: object) {
      const answer = await bot.commands.setMarketSettings(patch);
      if (!answer.success) throw new Error(answer.message);
    },
    /** The owner opens a village's fields, where its crop balance stands, and the bot sees them. */
    async lookAt(villageId: string) {
      await bot.withPage(() => bot.tab.goto(new URL(`/dorf1.php?newdid=${villageId}`, bot.world.worldUrl).href));
      await bot.until(bot.commands.refreshLiveStatus());
    },
    /** Until the next restart. */
    async listenToTelegram() {
      const telegram = await startTelegram();
      const { apiUrl } = telegram;
      Object.assign(bot.backEnd.foundation.config.telegram, {
        apiUrl,
        enabled: true,
        botToken: BOT_TOKEN,
        chatIds: ['4711'],
      });
      return telegram;
    },
  });
}
