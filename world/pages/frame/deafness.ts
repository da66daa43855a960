import { type Html, raw } from '../../html.ts';
import type { States } from '../../switches.ts';

const SWALLOWS_PRESSES = raw(`<script>
addEventListener('click', (press) => {
  press.preventDefault();
  press.stopImmediatePropagation();
}, true);
</script>`);

/** Takes the effect of every press on a page, as when its own scripts have not come. */
export const deafness = ({ frame }: States): Html | null => (frame.presses === 'unheard' ? SWALLOWS_PRESSES : null);
