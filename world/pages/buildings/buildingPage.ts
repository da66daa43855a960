/*
 * Wraps the content of a building into a finished answer: it puts the content under a heading in
 * `#build` and hands that to `framed` together with the stylesheet and script names. The switched
 * states of the visit may send it on to another slot before any markup is built, alter the `gid`
 * and `level` classes, frame the page for another village, or hold back the content or the whole
 * answer.
 */
import { type Html, html, late } from '../../html.ts';
import { buildingOf, slotOf } from '../../model/buildings.ts';
import type { Slot } from '../../model/types.ts';
import { type Answer, redirect, type Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';

export type BuildingPage = {
  content: Html;
  /** Class of `#content` besides `build`. */
  contentClass?: string;
  script?: string;
  style?: string;
  /** A dialog over the page. */
  after?: Html;
};

const LATE_MS = 2_000;
const SLOW_MS = 8_000;
const LAST_SLOT = 40;

/** The page of one slot; an empty one has the building 0. */
export function buildingPage(
  visit: Visit,
  slot: Slot,
  { content, contentClass, script, style, ...rest }: BuildingPage,
): Answer {
  const { page, slot: reached, identity, village } = visit.states.building;
  // `instead` in the query marks a visit that was already sent on. Without that check the next
  // slot would redirect as well, and so on without end.
  if (reached === 'other' && !visit.query.has('instead')) return redirect(besides(visit, slot));

  // Only the classes shift. The heading keeps the slot's own building and level, so the two
  // disagree on purpose of the state.
  const gid = slot.gid + (identity === 'otherBuilding' ? 1 : 0);
  const level = slot.level + (identity === 'otherLevel' ? 1 : 0);
  const build = html`<div id="build" class="gid${gid}${gid > 0 && ` level${level}`}">
  <h1 class="titleInHeader">${slot.gid > 0 ? html`${buildingOf(slot.gid).name} <span class="level">Level ${slot.level}</span>` : 'Construct new building'}</h1>
${content}
</div>`;
  // With a single village nothing is found and the frame keeps the visit's own. The content was
  // built before for the visit's village either way.
  const other = village === 'other' && visit.world.villages.find((each) => each !== visit.village);
  const answer = framed(other ? { ...visit, village: other } : visit, {
    ...rest,
    contentClass: contentClass ? `build ${contentClass}` : 'build',
    files: ['buildings.css', 'buildings.js', ...[style, script].filter((file) => file !== undefined)],
    content: page === 'late' ? late(LATE_MS, build) : page === 'missing' ? html`` : build,
  });
  return page === 'slow' ? { ...answer, delayMs: SLOW_MS } : answer;
}

function besides({ village }: Visit, { id }: Slot): string {
  // Slot 39 leads to 40, and 40 wraps round to 1, since 40 % 40 + 1 is 1.
  const next = slotOf(village, (id % LAST_SLOT) + 1);
  return `/build.php?id=${next?.id}&gid=${next?.gid}&instead=${id}`;
}
