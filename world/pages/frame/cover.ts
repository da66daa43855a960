import { type Html, html } from '../../html.ts';
import type { States, Switches } from '../../switches.ts';

/** What an open page must show without a new load. */
export type OpenCover = { markup: string; onNextMove: boolean };

const COMES_BACK_MS = 20_000;

/** It lies over any page, styled or not, and takes every press. */
const COVER = html`<div id="verificationCover" style="position:fixed;inset:0;z-index:2147483000;background:#fffd">
  <div class="box" style="position:absolute;left:440px;top:300px;width:400px"><p>Please confirm that you are human.</p><button type="button" class="verify">Confirm</button></div>
</div>`;

/** The verification cover as the last element of a page's body. */
export const cover = ({ frame }: States): Html | null =>
  frame.cover === 'up' || frame.cover === 'flapping' ? COVER : null;

export const openCover = ({ frame }: States): OpenCover | null =>
  frame.cover === 'down' ? null : { markup: COVER.markup, onNextMove: frame.cover === 'onNextMove' };

/** The person has confirmed. */
export function liftCover(switches: Switches): void {
  const { cover } = switches.states().frame;
  switches.set({ frame: { cover: 'down' } });
  if (cover === 'flapping') switches.set({ frame: { cover } }, { afterMs: COMES_BACK_MS });
}
