/*
 * Answers what the market's scripts send: dialogs as pages, and posts as JSON whose `done` says
 * whether to go on. Posted fields become whole numbers before the trade model gets them. Where a
 * switch says 'ignored', or an offer's 'noRow', the handler calls `refuse` in place of the trade.
 */
import { eachResource } from '../../model/amounts.ts';
import { refuse } from '../../model/refusal.ts';
import { exchangeGoods, type Goods, makeOffer, sendGoods, withdrawOffer } from '../../model/trade.ts';
import { data, type Handler, page } from '../../visit.ts';
import { RESOURCES } from './drawn.ts';
import { exchangeDialog } from './exchange.ts';
import { offerDialog } from './offerTab.ts';
import { target } from './sendTab.ts';

const SLOW_MS = 8_000;

/** What the market's scripts ask for: the answer to a post says whether the page may go on. */
export const marketActions: Readonly<Record<string, Handler>> = {
  '/market/target': (visit) => page(target(visit)),
  '/market/send': ({ world, village, form, states }) => {
    const { send } = states.sendResources;
    const to = { x: Number(form.get('x')), y: Number(form.get('y')) };
    // A resource whose field is absent counts as 0.
    const amounts = eachResource((i) => wholeNumber(form.get(RESOURCES[i] ?? '')));
    if (send === 'ignored') refuse(world, village, 'merchants', 'ignored');
    else sendGoods(world, village, to, amounts, wholeNumber(form.get('deliveries')));
    // `done` is true for an ignored sending too, so the page goes on although nothing was sent.
    return { ...data({ done: true }), ...(send === 'slow' && { delayMs: SLOW_MS }) };
  },
  '/market/offers': (visit) => {
    const { world, village, method, form, states } = visit;
    if (method !== 'POST') return page(offerDialog(visit));
    // `goods('give')` reads the fields `giveResource` and `giveAmount`.
    const goods = (side: string): Goods => ({
      resource: wholeNumber(form.get(`${side}Resource`)),
      amount: wholeNumber(form.get(`${side}Amount`)),
    });
    const { create } = states.offers;
    // How many offers one post makes. 'dialogStays' does make its offer, but answers `done:
    // false`.
    const times = { works: 1, noRow: 0, twoRows: 2, dialogStays: 1 }[create];
    if (times === 0) refuse(world, village, 'offer', 'ignored');
    for (let made = 0; made < times; made++) makeOffer(world, village, goods('give'), goods('want'));
    return data({ done: create !== 'dialogStays' });
  },
  '/market/withdraw': ({ world, village, form }) => {
    withdrawOffer(world, village, Number(form.get('offer')));
    return data({ done: true });
  },
  '/market/exchange': (visit) => {
    const { world, village, method, form, states } = visit;
    if (method !== 'POST') return page(exchangeDialog(visit));
    const { redeem } = states.exchange;
    // Positive for what the village gains: 500 desired where 800 were is -300.
    const change = eachResource((i) => wholeNumber(form.get(`desired${i}`)) - wholeNumber(form.get(`org${i}`)));
    if (redeem === 'ignored') refuse(world, village, 'exchange', 'ignored');
    // The check comes first, so that an ignored exchange never reaches the stock.
    const done = redeem !== 'ignored' && exchangeGoods(world, village, change);
    return { ...data({ done }), ...(redeem === 'slow' && { delayMs: SLOW_MS }) };
  },
};

/**
 * Absent, unreadable and negative values become 0, and fractions are cut: "3.7" gives 3, "1,200"
 * gives 0.
 */
const wholeNumber = (value: string | null): number => Math.max(0, Math.floor(Number(value)) || 0);
