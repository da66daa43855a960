/*
 * Builds the page of an empty slot from what the model says about each building: those it calls
 * `offered` become full contracts under three categories, those it calls `later` a list of what
 * they still require. `choice` asks for the next level and leaves price and order button to
 * `contract`, while `soon` names the open prerequisites and has no button.
 */
import { type Html, html } from '../../html.ts';
import { type Building, buildingOf, buildings, gidOfKey } from '../../model/buildings.ts';
import { nextLevel, openPrerequisites, standingOn } from '../../model/construction.ts';
import type { Slot } from '../../model/types.ts';
import type { BuildingHandler, Visit } from '../../visit.ts';
import { buildingPage } from './buildingPage.ts';
import { contract } from './contract.ts';

/**
 * A gid that is neither here nor in `RESOURCES` counts as infrastructure, so a military building
 * left out of this list would appear under that tab.
 */
const MILITARY = [13, 14, 16, 19, 20, 21, 22, 29, 30, 31, 32, 33, 36, 37, 46];
const RESOURCES = [5, 6, 7, 8, 9];
/** All are shown at once: their tabs only scroll there. */
const CATEGORIES = [
  { id: 'infrastructure', name: 'Infrastructure', holds: (gid: number) => ![...MILITARY, ...RESOURCES].includes(gid) },
  { id: 'military', name: 'Military', holds: (gid: number) => MILITARY.includes(gid) },
  { id: 'resources', name: 'Resources', holds: (gid: number) => RESOURCES.includes(gid) },
];

/** What can be built on an empty slot, and what can once more stands in the village. */
export const choicePage: BuildingHandler = (visit, slot) => {
  const { world, village } = visit;
  // Asks the model about every building for this one slot. A building with some other answer than
  // the two wanted below appears in neither list.
  const standing = (wanted: string) =>
    [...buildings().values()].filter(({ gid }) => standingOn(world, village, slot.id, gid) === wanted);
  const offered = standing('offered');
  return buildingPage(visit, slot, {
    content: html`<div class="contentNavi">${CATEGORIES.map(
      ({ id, name }, index) => html`
    <a class="tabItem${index === 0 && ' active'}" href="#${id}">${name}</a>`,
    )}
  </div>${CATEGORIES.map(
    ({ id, holds }) => html`
  <div id="${id}">${offered.filter(({ gid }) => holds(gid)).map((building) => choice(visit, slot, building))}
  </div>`,
  )}
  <div id="build_list_soon">${standing('later').map((building) => soon(visit, building))}
  </div>`,
  });
};

function choice(visit: Visit, { id }: Slot, { gid, name }: Building): Html | null {
  // Without a next level there is nothing to order, and null leaves the building out of its
  // category.
  const offer = nextLevel(visit.world, visit.village, id, gid);
  if (!offer) return null;
  const { choice: shown } = visit.states.building;
  const { charges, sections } = contract(visit, offer, { isNew: true });
  const wrapper = html`
    <div id="contract_building${gid}" class="buildingWrapper"${shown === 'hidden' && html` style="display:none"`}>
      <h2>${name}</h2>
      <div class="contractWrapper">${charges}${sections}</div>
    </div>`;
  // Both copies carry the same id, so a lookup by id finds the first one.
  return shown === 'twice' ? html`${wrapper}${wrapper}` : wrapper;
}

function soon({ village }: Visit, building: Building): Html {
  const needed = openPrerequisites(village, building).map(
    ({ buildingKey, level }) => `${buildingOf(gidOfKey(buildingKey)).name} level ${level}`,
  );
  // The id has the same form as that of an offered building. Whoever reads the page has to tell
  // the two apart by the `build_list_soon` around this one.
  return html`
    <div id="contract_building${building.gid}" class="buildingWrapper"><h2>${building.name}</h2><p>Requires ${needed.join(', ')}</p></div>`;
}
