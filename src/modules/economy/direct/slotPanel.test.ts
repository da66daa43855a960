/*
 * Checks the slot cards, the resource groups and the empty-slot chooser against villages made by
 * fixtures. The first half goes through getDirectBuildSlotActionModel, the second through
 * getDirectBuildEmptySlotChooser. Expectations use toMatchObject for the most part, so a property
 * that is not listed is not checked.
 */
import { expect, test } from 'vitest';
import { fieldsAt, newVillage } from '../village/newVillage.fixture.ts';
import { oddVillage, placeOf } from './directVillage.fixture.ts';
import type { DirectVillage } from './directVillage.ts';
import { getDirectBuildEmptySlotChooser } from './emptySlotChooser.ts';
import { getDirectBuildSlotActionModel } from './slotActionModel.ts';

const UPGRADES = ['upgrade-one-level', 'upgrade-to-level', 'upgrade-to-max'];
/**
 * The part that refused cards share: no actions, and a reason under the common prefix. Spread it
 * first so that a row can add its own levels.
 */
const refused = (code: string) => ({ actions: [], actionable: false, reasonCode: `direct-request-${code}` });

function cardOf(slotId: number, place: DirectVillage) {
  const { resourceFields, cityBuildings } = getDirectBuildSlotActionModel(place);
  // Fields and city buildings are searched as one list. A slot without a card gives undefined,
  // which fails toMatchObject.
  return [...resourceFields, ...cityBuildings].find((card) => card.slotId === slotId);
}

// The cost belongs to the level after the queued ones: slot 19 stands at 5 and is queued to 6, so
// its next cost is that of level 7. Slots 2 and 20 differ in the same way, since one has reached
// its maximum and the other is only queued to it.
test.each([
  [1, { region: 'resource-field', actions: UPGRADES, maxLevel: 10, nextLevelCost: { level: 4, wood: 185 } }],
  [2, { ...refused('already-at-max-level'), maxLevel: 10, nextLevelCost: null }],
  [19, { actions: UPGRADES, currentLevel: 5, inGameTargetLevel: 6, nextLevelCost: { level: 7 } }],
  [20, refused('queued-to-max-level')],
  [23, refused('max-level-unverified')],
  [24, { ...refused('slot-level-unknown'), currentLevel: null }],
  [30, { region: 'ordinary-slot', empty: true, currentLevel: 0, actions: ['build', 'build-max'], reasonCode: null }],
  [39, { region: 'special-slot', actions: UPGRADES }],
])('the card of slot %i', (slotId, card) => {
  expect(cardOf(slotId, oddVillage())).toMatchObject(card);
});

test('nothing is offered on an empty special slot, and a field grows beyond 10 only in the capital', () => {
  const capital = { ...placeOf(newVillage(fieldsAt(10))), village: { isCapital: true } };
  expect(cardOf(40, capital)).toMatchObject(refused('slot-special-unsupported'));
  expect(cardOf(1, capital)).toMatchObject({ actions: UPGRADES, maxLevel: 20 });
  // The same fields with the village facts removed: the maximum is 20 while isCapital is true, but
  // without that knowledge level 10 already counts as the maximum. The first group covers all 18
  // fields.
  const [all] = getDirectBuildSlotActionModel({ ...capital, village: null }).resourceGroups;
  expect(all).toMatchObject({ fieldCount: 18, lowestLevel: 10, reasonCode: 'direct-request-already-at-max-level' });
});

test('an unclear order closes what it could concern; one that could be anything closes all', () => {
  // One queued woodcutter at level 7 that cannot be tied to a certain slot.
  const confined = placeOf(newVillage({}, [['woodcutter', 7]]));
  expect(cardOf(1, confined)).toMatchObject({
    ...refused('unclear-queue-entry'),
    unclearQueueEntries: [{ targetLevel: 7 }],
  });
  expect([2, 26, 30].map((slotId) => cardOf(slotId, confined)?.actionable)).toEqual([true, true, true]);
  const groups = getDirectBuildSlotActionModel(confined).resourceGroups;
  // The groups for all fields and for wood are missing here, because each contains a field that
  // the unclear order could concern.
  expect(groups.filter(({ actionable }) => actionable).map(({ group }) => group)).toEqual(['clay', 'iron', 'crop']);

  const model = getDirectBuildSlotActionModel(placeOf(newVillage({}, [['wonder', 1]])));
  const reasons = [...model.resourceFields, ...model.resourceGroups, ...model.cityBuildings].map(
    (card) => card.reasonCode,
  );
  // Collecting the reasons in a set proves that every card and group gives this one reason; a
  // single open card would add null to the set.
  expect(new Set(reasons)).toEqual(new Set(['direct-request-observation-incomplete']));
  expect(model).toMatchObject({ observationComplete: false, unclearQueueVillageWide: true });
});

test('the chooser says of every building whether it can be chosen, and why not', () => {
  // The later properties replace those of oddVillage. Without village facts it is unknown whether
  // this is the capital, which the stonemasonsLodge expectation relies on.
  const place = {
    ...oddVillage(),
    reconciledState: newVillage({ 19: ['warehouse', 1] }, [['warehouse', 7]]),
    village: null,
  };
  const { entries } = getDirectBuildEmptySlotChooser({ ...place, slotId: 30 });
  const byKey = Object.fromEntries(entries.map((entry) => [entry.buildingKey, entry]));
  // Status and selectable are separate answers: embassy is available by the building rules, yet
  // cannot be chosen while its maximum is unverified. The required level of barracks is only
  // checked to be a number, so the test does not depend on the catalogue's value.
  expect(byKey).toMatchObject({
    cranny: { status: 'available', selectable: true, maxLevel: 10, firstLevelCost: { level: 1 }, reason: null },
    barracks: {
      group: 'army',
      status: 'locked',
      selectable: false,
      reason: { details: { requiredLevel: expect.any(Number) } },
    },
    mainBuilding: { status: 'already-built', firstLevelCost: null },
    brewery: {
      status: 'not-possible-here',
      reason: { code: 'tribe-not-allowed', details: { tribesAllowed: ['teuton'] } },
    },
    stonemasonsLodge: { reason: { code: 'capital-unknown' } },
    cropland: { group: 'resources', selectable: false },
    embassy: { status: 'available', selectable: false, reason: { code: 'direct-request-max-level-unverified' } },
    warehouse: { reason: { code: 'direct-request-unclear-queue-entry' } },
  });
  // The last two have no entry at all, unlike brewery, which is listed with the reason why it is
  // not possible.
  expect([entries[0]?.name, byKey.rallyPoint, byKey.palisade]).toEqual(['Academy', undefined, undefined]);
});

// Each row is the code without its prefix, the slot asked for and the village state; null stands
// for a village that has not been read.
test.each([
  ['observation-incomplete', 30, null],
  ['slot-special-unsupported', 39, newVillage()],
  ['slot-not-empty', 26, newVillage()],
  ['unclear-queue-entry', 30, newVillage({}, [['embassy', 1]])],
])('the chooser refuses with %s', (code, slotId, state) => {
  const error = { code: `direct-request-${code}` };
  expect(getDirectBuildEmptySlotChooser({ ...placeOf(state), slotId })).toMatchObject({
    ok: false,
    entries: [],
    error,
  });
});
