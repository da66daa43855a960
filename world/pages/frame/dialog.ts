import { type Html, html } from '../../html.ts';

/** A game dialog, the last element of the body. A stuck one ignores its cancel control: only a reload closes it. */
export const dialog = (content: Html, { stuck = false } = {}): Html => html`
<div class="dialogOverlay dialogVisible">
  <div class="dialogWrapper"><div class="dialog">
    <a class="dialogCancelButton" href="#" ${stuck && 'data-stuck'}></a>
    <div class="dialogContent">${content}</div>
  </div></div>
</div>`;

export const NEWS = html`<div class="newsDialog"><p>News</p><button type="button" class="close">Cancel</button></div>`;
