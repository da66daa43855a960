/*
 * Builds the dialog for a pressed tile: heading, links and details, each chosen by the kind of the
 * `Place` found there. `options` offers troops, raids and farm lists, while `details` puts
 * together the tables. The switches in `states.tileDialog` can open a neighbouring tile, bend the
 * links, slow the answer or change how a farm list shows.
 */
import { amount, coordinates, type Html, html } from '../../html.ts';
import { distance, isAt, mapId, placeName, wrap } from '../../model/map.ts';
import type { Bonus, Troops } from '../../model/types.ts';
import { presentUnits, tribeName, unitClass, unitOf } from '../../model/units.ts';
import { type Handler, page, type Visit } from '../../visit.ts';
import { dialog } from '../frame/dialog.ts';
import { type Oasis, type Place, placeAt } from './place.ts';

const SLOW_MS = 6_000;
const NATURE = 4;
const RESOURCES = ['Lumber', 'Clay', 'Iron', 'Crop'];
/** Fields of each resource by a valley's type. */
const VALLEYS = [
  [3, 3, 3, 9],
  [3, 4, 5, 6],
  [4, 4, 4, 6],
  [4, 5, 3, 6],
  [5, 3, 4, 6],
  [1, 1, 1, 15],
  [4, 4, 3, 7],
  [3, 4, 4, 7],
  [4, 3, 4, 7],
  [3, 5, 4, 6],
  [4, 3, 5, 6],
  [5, 4, 3, 6],
];
const SIMULATOR = '/build.php?gid=16&tt=3&screen=combatSimulator';

/** What a press on a tile opens. */
export const tileDialog: Handler = (visit) => {
  const { tile, opening, closing } = visit.states.tileDialog;
  const [x, y] = [Number(visit.query.get('x')), Number(visit.query.get('y'))];
  // With 'other' the whole dialog, heading included, is about the eastern neighbour; `wrap` keeps
  // that tile inside the world at its edge.
  const place = placeAt(visit.world, tile === 'other' ? { x: wrap(x + 1), y } : { x, y });
  const answer = page(dialog(tileDetails(visit, place), { stuck: closing === 'missesOnce' }));
  return opening === 'slow' ? { ...answer, delayMs: SLOW_MS } : answer;
};

function tileDetails(visit: Visit, place: Place): Html {
  // Valley and village share their classes, so the class alone does not tell them apart.
  const kind = {
    oasis: 'oasis oasis-3',
    village: 'village village-3',
    valley: 'village village-3',
    wilderness: 'landscape',
  };
  return html`<div id="tileDetails" class="${kind[place.kind]}">
  <h1>${placeName(visit.world, place)}
    <span class="coordinates">${coordinates(place)}</span></h1>
  <div class="options">
    <p><a href="/karte.php?x=${place.x}&amp;y=${place.y}">Centre map</a></p>${options(visit, place)}
  </div>
  <div id="map_details">${details(visit, place)}
  </div>
</div>`;
}

function options(visit: Visit, place: Place): Html | null {
  // With 'otherInLink' the heading stays right and just the troop links aim one tile east; the
  // farm list links still use `place`.
  const target = mapId(visit.states.tileDialog.tile === 'otherInLink' ? { x: wrap(place.x + 1), y: place.y } : place);
  const send = html`
    <p><a href="/build.php?gid=16&amp;tt=2&amp;targetMapId=${target}">Send troops</a></p>`;
  const raid = html`
    <p><a class="raid" href="/build.php?gid=16&amp;tt=2&amp;eventType=4&amp;targetMapId=${target}">Raid this oasis</a></p>`;
  // An occupied oasis gets the plain link, a free one the raid link with `eventType=4`.
  if (place.kind === 'oasis') return html`${place.owner ? send : raid}${farmListOption(visit, place)}`;
  if (place.kind !== 'village') return null;
  // Own villages can be sent troops but are not offered for a farm list.
  return html`${send}${place.owner.id !== visit.world.player.id && farmListOption(visit, place)}`;
}

function farmListOption({ world, states }: Visit, place: Place): Html | null {
  const { farmList, listedBy } = states.tileDialog;
  // One target at this place on any of the farm lists is enough.
  const isListed = world.farmLists.some(({ targets }) => targets.some((target) => isAt(target, place)));
  const link = (handler: string, text: string) => html`
    <p><a id="crud-raidlist-button" href="#" onclick="${handler}; return false;">${text}</a></p>`;
  // Hiding comes first, so it holds for listed and unlisted tiles alike.
  if (farmList === 'hidden') return null;
  if (!isListed) return link(`FarmLists.open('SLOT_DIALOG_TYPE_CREATE', ${mapId(place)})`, 'Add to farm list');
  if (listedBy === 'details')
    return html`
    <p class="farmListDetails">On a farm list</p>`;
  // 'details' has returned above, so exactly one of the two links is drawn.
  return html`${listedBy === 'edit' && link(`FarmLists.open('SLOT_DIALOG_TYPE_EDIT', ${mapId(place)})`, 'Edit farm list')}${
    listedBy === 'remove' &&
    link(`FarmLists.handleRemoveVillageFromFarmLists(${mapId(place)})`, 'Remove from farm lists')
  }`;
}

/**
 * Goes from the plainest place to the fullest: wilderness has the distance alone, a valley its
 * fields as well, a free oasis its bonuses and animals. What remains is a village or an occupied
 * oasis, and these share the `village_info` table with the distance as its last row.
 */
function details({ village }: Visit, place: Place): Html {
  const fields = html`${distance(village, place).toFixed(1)} fields`;
  const away = html`
    <table><tbody><tr><th>Distance</th><td class="bold">${fields}</td></tr></tbody></table>`;
  if (place.kind === 'wilderness') return away;
  // Valley types count from 1: type 3 reads index 2, which is 4, 4, 4 and 6 fields. An unknown
  // type gives a table without rows.
  if (place.kind === 'valley') return html`${distribution(VALLEYS[place.fields - 1] ?? [])}${away}`;
  // False for a village, which therefore ends without a distribution table.
  const bonus = place.kind === 'oasis' && distribution(percents(place.bonus), '%');
  if (place.kind === 'oasis' && !place.owner) return html`${bonus}${herd(place)}${away}`;
  const row = (title: string, value: Html | string) => html`
      <tr><th>${title}</th><td>${value}</td></tr>`;
  return html`
    <table id="village_info"><tbody>${[
      place.kind === 'village' && row('Tribe', tribeName(place.tribe)),
      place.owner && row('Owner', html`<a href="/profile/${place.owner.id}">${place.owner.name}</a>`),
      place.kind === 'village' && row('Population', amount(place.population)),
      row('Distance', fields),
    ]}
    </tbody></table>${bonus}`;
}

/** Bonuses or fields, one row a resource. */
const distribution = (values: readonly number[], unit = ''): Html => html`
    <table id="distribution"><tbody>${values.map(
      (value, resource) =>
        value > 0 &&
        html`
      <tr><td class="ico"><i class="r${resource + 1}"></i></td><td class="val">${value}${unit}</td><td class="desc">${RESOURCES[resource]}</td></tr>`,
    )}
    </tbody></table>`;

/**
 * Spreads the bonuses over all four resources, because `distribution` takes the resource from the
 * position. A single 25 percent on resource 2 becomes 0, 0, 25, 0, and the zeros get no row.
 */
const percents = (bonus: readonly Bonus[]): number[] =>
  RESOURCES.map((_, resource) => bonus.find((each) => each.resource === resource)?.percent ?? 0);

/** The animals, and once more under the last raid's report. */
function herd({ animals, lastRaid }: Oasis): Html {
  // The report carries the class `rep` and leaves out the simulator link. Both tables list the
  // animals that are there now.
  const table = (report: boolean) => html`
    <table id="troop_info"${report && html` class="rep"`}><tbody>${animalRows(animals)}${
      !report &&
      html`
      <tr><td colspan="3"><a href="${SIMULATOR}">Simulate a raid</a></td></tr>`
    }
    </tbody></table>`;
  return html`${table(false)}${lastRaid && table(true)}`;
}

/**
 * An oasis without animals still gets its table, with one row saying "none".
 */
function animalRows(animals: Troops): Html {
  const rows = presentUnits(animals).map(([key, count]) => {
    const { name } = unitOf(NATURE, key);
    return html`
      <tr><td class="ico"><img class="unit ${unitClass(NATURE, key)}" src="/img/x.gif" alt="${name}"></td><td class="val">${count}</td><td class="desc">${name}</td></tr>`;
  });
  return rows.length > 0
    ? html`${rows}`
    : html`
      <tr><td colspan="3">none</td></tr>`;
}
