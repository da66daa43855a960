/*
 * Runs a Telegram server for tests on a free loopback port and gives back its address, the
 * messages sent with the test's token, and a disposal that stops it.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import { TelegramServer } from 'telegram-test-api/lib/telegramServer.js';

export const BOT_TOKEN = '123456789:AAHdqTcvCH1vGWJxfSeofSAs0K5PALDsaw_';

/** A stand-in for Telegram on this machine, which takes every message. */
export async function startTelegram() {
  const server = new TelegramServer({ host: '127.0.0.1', port: await findFreePort(), storeTimeout: 3_600 });
  await server.start();
  return {
    apiUrl: server.config.apiURL,
    messages: () =>
      server.storage.botMessages.filter(({ botToken }) => botToken === BOT_TOKEN).map(({ message }) => message),
    async [Symbol.asyncDispose]() {
      await server.stop();
    },
  };
}

/** The stand-in takes port 0 for none. */
async function findFreePort(): Promise<number> {
  const probe = createServer().listen(0, '127.0.0.1');
  await once(probe, 'listening');
  // Must be read before the probe closes: a closed server has no address any more, and the port
  // would be lost.
  const address = probe.address();
  await once(probe.close(), 'close');
  return typeof address === 'object' && address ? address.port : 0;
}
