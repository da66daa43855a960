/*
 * Renders the rally point's overview in one of four views chosen by the query: everything,
 * incoming only, outgoing only, or a paged list of attacks. Each view is put together from
 * sections, which vanish when they are empty, inside a container with filter buttons.
 */
import { type Html, html, type Part } from '../../html.ts';
import { attacksOn, incoming, outgoing } from '../../model/movements.ts';
import type { Movement } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';
import { guestTable, movementTable, ownTroops } from './troopTables.ts';

const ADDRESS = '/build.php?id=39&gid=16&tt=1';
const ATTACKS_ONLY = `${ADDRESS}&filter=1&subfilters=1`;
const ATTACKS_A_PAGE = 10;

/** Everything that moves and stands, all movements of one direction, or nothing but attacks. */
export function overview(visit: Visit): Html {
  const { world, village, query } = visit;
  // Kept as functions so that a filtered view renders only the section it shows.
  const coming = () => section(visit, 'Incoming troops', incoming(world, village));
  const leaving = () => section(visit, 'Outgoing troops', outgoing(world, village));
  const standing = () => html`
  <h4 class="spacer">Troops in this village</h4>${ownTroops(visit)}${village.guests.map((guests) => guestTable(visit, guests))}`;
  // Has to come before the next check, which would also match filter=1 and show all incoming
  // troops.
  if (query.get('filter') === '1' && query.get('subfilters') === '1') return attackList(visit);
  if (query.get('filter') === '1') return container([1, 2], coming());
  if (query.get('filter') === '2') return container([1, 2], leaving());
  return container([1, 2], [coming(), standing(), leaving()]);
}

function attackList(visit: Visit): Html {
  const attacks = attacksOn(visit.world, visit.village);
  // At least 1, so that an empty list still has a valid page.
  const last = Math.max(1, Math.ceil(attacks.length / ATTACKS_A_PAGE));
  // Text that is no number, and 0, become 1; the rest is clamped. With 12 attacks there are 2
  // pages, so page=9 shows page 2 and page=-3 shows page 1.
  const page = Math.min(last, Math.max(1, Number(visit.query.get('page')) || 1));
  const shown = attacks.slice((page - 1) * ATTACKS_A_PAGE, page * ATTACKS_A_PAGE);
  const step = (name: string, sign: string, to: number) => {
    // A step to the current page or beyond either end stays visible but loses its link.
    const leads = to !== page && to >= 1 && to <= last;
    return html`
    <a class="${name}${!leads && ' disabled'}" ${leads && html`href="${ATTACKS_ONLY}&amp;page=${to}"`}>${sign}</a>`;
  };
  const paginator = html`
  <div class="paginator">${step('first', '«', 1)}${step('previous', '‹', page - 1)}
    <span class="number currentPage">${page}</span>${step('next', '›', page + 1)}
  </div>`;
  return container([1], [section(visit, 'Incoming troops', shown, attacks.length), last > 1 && paginator]);
}

/**
 * The total is separate from the rows because a page of the attack list shows 10 movements under a
 * title that counts all 12.
 */
const section = (visit: Visit, title: string, shown: readonly Movement[], total = shown.length): Html | null =>
  total === 0
    ? null
    : html`
  <h4 class="spacer">${title} (${total})</h4>${shown.map((movement) => movementTable(visit, movement))}`;

const container = (
  filters: readonly number[],
  content: Part,
): Html => html`<div class="data rallyPointOverviewContainer">
  <div>${filters.map(
    (filter) => html`
    <button type="button" class="iconFilter" onclick="window.location.href='${ADDRESS}&amp;filter=${filter}'"><img class="filterCategory${filter}" alt=""></button>`,
  )}
  </div>${content}
</div>`;
