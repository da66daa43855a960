/*
 * Renders the farm lists of the world: one button for all, then for each list a header with status
 * and start button and, where rows are shown, a table of targets with a footer of troops. The
 * actions use `slots` and `statusOf` again after a press, so the page receives the same markup and
 * figures as on loading. Troops and distances come from the home village of a list, not from the
 * active one. Switched states vary the boxes, the ids and the way a start button is disabled.
 */
import { amount, clockTime, type Html, html } from '../../html.ts';
import { canStart, homeOf, raidsUnderWay } from '../../model/farmLists.ts';
import { distance, mapId, placeName } from '../../model/map.ts';
import type { FarmList, FarmTarget, LastRaid, Village } from '../../model/types.ts';
import { UNIT_KEYS } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';

const MOST_TARGETS = 100;
const STRAY_TICK_EVERY = 3;
const RAID_ICONS = {
  won: 'attack_won_withoutLosses_small',
  losses: 'attack_won_withLosses_small',
  lost: 'attack_lost_small',
} as const;

/** The lists of all villages, whichever is active. */
export function farmLists(visit: Visit): Html | null {
  const { farmLists: lists } = visit.world;
  // Without lists the button that starts all of them is left out too.
  if (lists.length === 0) return null;
  return html`<div id="stickyPin"><button type="button" class="startAllFarmLists">Start all farm lists</button></div>
${lists.map((list) => farmList(visit, list))}`;
}

function farmList(visit: Visit, list: FarmList): Html {
  return html`
<div class="farmListWrapper ${list.expanded ? 'expanded' : 'collapsed'}">
  <div class="farmListHeader">
    <span class="dragAndDrop" data-list="${list.id}"></span>
    <div class="farmListName"><span class="name">${list.name}</span></div>
    <div class="farmListStatus">${statusOf(visit, list)}</div>
    ${startButton(visit, list)}
    <a class="expandCollapse"></a>
  </div>
  ${slots(visit, list)}
</div>`;
}

/** Running raids and all targets. */
export const statusOf = ({ world }: Visit, list: FarmList): string =>
  `${amount(raidsUnderWay(world, list))}/${amount(list.targets.length)}`;

/** The rows of a list; a collapsed one has none in the page. */
export function slots(visit: Visit, list: FarmList): Html | null {
  const { world, states } = visit;
  const village = homeOf(world, list);
  // A list whose home village is not found has no rows either, because distances and available
  // troops are taken from that village.
  if (!village || !(list.expanded || states.farmList.collapsed === 'withRows')) return null;
  // Gives each unit used in the list once, in the order of `UNIT_KEYS`, so two targets with the
  // same unit share one sum in the footer.
  const units = UNIT_KEYS.filter((key) => list.targets.some(({ unit }) => unit === key));
  // The sums in the footer begin at 0 of the troops at home. `data-available` holds the plain
  // number beside the formatted one, and the second start button repeats that of the header.
  return html`<div class="slotsWrapper">
    <table>
      <thead><tr>
        <th><input type="checkbox" name="selectAll" data-check-all="true" data-farm-list-id="${list.id}" ${states.farmList.selectAll === 'safeRows' && 'data-only-safe'}></th>
        <th>Target</th><th>Distance</th><th>Troops</th><th>Last raid</th><th></th>
      </tr></thead>
      <tbody>${list.targets.map((target, index) => slot(visit, list, village, target, index))}
        <tr><td class="addTarget" colspan="6">Add target ${amount(list.targets.length)}/${amount(MOST_TARGETS)}</td></tr>
      </tbody>
    </table>
    <div class="farmListFooter">
      <div class="summedTroops">${units.map(
        (unit) => html`
        <span data-unit="${unit}" data-available="${village.troops[unit] ?? 0}"><i class="unit_small tribe${world.player.tribe} ${unit}"></i><span class="value">${amount(0)}/${amount(village.troops[unit] ?? 0)}</span></span>`,
      )}
      </div>
      ${startButton(visit, list)}
    </div>
  </div>`;
}

function slot({ world, states }: Visit, list: FarmList, home: Village, target: FarmTarget, index: number): Html {
  const { id, x, y, unit, count, active, lastRaid } = target;
  const { ticks, targetIds } = states.farmList;
  // Ticks the rows 0, 3, 6 and so on. Inactive rows are counted too but stay without a tick, so
  // with row 3 inactive the ticks are on 0 and 6.
  const isTicked = active && ticks === 'stray' && index % STRAY_TICK_EVERY === 0;
  // The distance gets its direction marks by hand, since `withNumbersOf` rewrites only signs that
  // follow such a mark. `data-count` carries the plain number, and a target without a last raid
  // has an empty cell.
  return html`
        <tr class="slot${!active && ' disabled'}">
          <td><input type="checkbox" name="selectOne" data-slot-id="${id}" data-farm-list-id="${list.id}"${
            targetIds === 'shown' && html` data-target-id="${mapId(target)}"`
          }${isTicked && ' checked'}${!active && ' disabled'}></td>
          <td class="target"><a href="/karte.php?x=${x}&amp;y=${y}">${placeName(world, target)}</a></td>
          <td class="distance">\u202D${distance(home, target).toFixed(1)}\u202C</td>
          <td class="troops" data-unit="${unit}" data-count="${count}"><i class="unit_small tribe${world.player.tribe} ${unit}"></i><span class="value">${amount(count)}</span></td>
          <td class="lastRaid">${lastRaid && raidReport(lastRaid, world.now)}</td>
          <td class="openContextMenu"><a></a></td>
        </tr>`;
}

function raidReport({ result, loot, averageLoot, at }: LastRaid, now: number): Html {
  // Compares calendar days in the local time zone, not a span of 24 hours: a raid at 23:50 that is
  // looked at from 00:10 already shows its date.
  const isToday = new Date(at).toDateString() === new Date(now).toDateString();
  const time = `${isToday ? 'today' : new Date(at).toLocaleDateString('en-GB')}, ${clockTime(at)}`;
  return html`
            <i class="lastRaidState ${RAID_ICONS[result]}"></i>
            <span class="lastRaidBounty"><span class="value">${amount(loot)}</span></span>
            <span class="averageRaidBounty"><span class="value">${amount(averageLoot)}</span></span>
            <span class="lastRaidReport" title="${time}">${time}</span>
          `;
}

function startButton({ world, states }: Visit, list: FarmList): Html {
  // False while the list can start, otherwise the way in which the state wants the button
  // disabled.
  const off = !canStart(world, list) && states.farmList.noTroops;
  // With `class` or `aria` the browser still accepts a press; only the attribute blocks it. The
  // number in the text counts inactive targets as well.
  return html`<button type="button" class="startFarmList${off === 'class' && ' disabled'}"${off === 'attribute' && ' disabled'}${off === 'aria' && html` aria-disabled="true"`}>Start (${list.targets.length})</button>`;
}
