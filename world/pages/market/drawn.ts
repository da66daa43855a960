import { amount, type Html, html, late } from '../../html.ts';
import { MERCHANT_CARRIES, merchantsOf } from '../../model/trade.ts';
import type { Visit } from '../../visit.ts';

/** A tab that a script draws into an empty place, and perhaps once more after some time. */
export type Drawn = { id: string; content: Html | false; againAfterMs?: number | undefined };

export const RESOURCES = ['lumber', 'clay', 'iron', 'crop'] as const;
const DRAWN_AFTER_MS = 450;

export const drawn = ({ id, content, againAfterMs }: Drawn): Html =>
  html`<div id="${id}"${againAfterMs && html` data-again-after="${againAfterMs}"`}>${content && late(DRAWN_AFTER_MS, content)}</div>`;

/** How often the open page has drawn its tab again. */
export const timesRedrawn = ({ query }: Visit): number => Number(query.get('redrawn'));

export function merchantsHeader({ world, village, states }: Visit, hidden = 0): Html {
  const { free, all } = merchantsOf(world, village);
  const shown = states.market.merchants === 'wrong' ? all + 1 : all;
  return html`<div class="merchantsInformation">
    <div class="available">Merchants: <span class="value">${free - hidden}/${shown}</span></div>
    <div class="capacity">Each carries: <span class="value">${amount(MERCHANT_CARRIES)}</span></div>
  </div>`;
}
