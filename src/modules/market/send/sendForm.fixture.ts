/*
 * Imitates the send tab in memory for tests. Typed texts land in `typed`, each read builds a page
 * from them and passes it through `distort`, and a press adds the typed load to `game.underWay`,
 * which later reads show as outgoing transports. Tests can change `typed` and `game` directly.
 */
import { eachResource } from '../../../utils/resources.ts';
import { sendPage, transports } from '../market.fixture.ts';
import { MARKET_SEND_SELECTORS } from '../page/selectors.ts';
import type { SendPage, SendResourcesRead } from '../page/sendPage.ts';
import { type ResourceSet, totalOf } from '../resourceSet.ts';
import type { SendForm } from './sendForm.ts';

/** A send tab that shows what is typed into it, ten minutes from every target; `distort` puts it wrong. */
export function fakeSendForm(distort: (page: SendPage) => SendResourcesRead = (page) => page) {
  const typed = new Map<string, string>();
  const game = { presses: 0, sends: true, underWay: [] as ResourceSet[] };
  // A cleared field gives null, while "0" gives 0, as a coordinate may be 0.
  const numberIn = (selector: string) => (typed.get(selector) ? Number(typed.get(selector)) : null);
  const load = () => eachResource((key) => numberIn(MARKET_SEND_SELECTORS.amount[key]) ?? 0);

  const form: SendForm = {
    async read() {
      const x = numberIn(MARKET_SEND_SELECTORS.x);
      const y = numberIn(MARKET_SEND_SELECTORS.y);
      const total = totalOf(load());
      // The player and duration appear once y is typed, so the first read still shows the default
      // target.
      return distort(
        sendPage({
          target: { ...sendPage().target, x, y, ...(y !== null && { playerName: 'Ada', durationSeconds: 600 }) },
          amounts: eachResource((key) => numberIn(MARKET_SEND_SELECTORS.amount[key])),
          summary: { totalNominator: total, merchantsNominator: Math.ceil(total / 1_000) },
          outgoing: transports(...game.underWay),
        }),
      );
    },
    // `Map.set` returns the map, so the answer is true for any selector.
    type: async (selector, text) => Boolean(typed.set(selector, text)),
    async leaveField() {},
    async pressSend(isStillRight) {
      // Throws before counting, so `presses` tells of carried out presses only.
      if (!isStillRight()) throw new Error('not pressed');
      game.presses += 1;
      if (game.sends) game.underWay.push(load());
    },
  };
  return { form, typed, game };
}
