/*
 * Exercises the resolution of direct requests from raw input to plan against villages built by
 * fixtures. Small builders make the requests, and two tables hold most cases: those that succeed,
 * with their target and upgrade count, and those refused, with their code and details. The
 * remaining tests cover drafts, the stable id of a plan, and the upgrade of a whole village.
 * Several expected numbers hang on the fixture village, so a change there shifts them.
 */
import { expect, test } from 'vitest';
import { validateBuildTemplate } from '../templates/buildTemplate.ts';
import { fieldsAt, newVillage } from '../village/newVillage.fixture.ts';
import { DIRECT_BUILD_REQUEST_ERROR } from './directBuildError.ts';
import { oddVillage, placeOf } from './directVillage.fixture.ts';
import type { DirectVillage } from './directVillage.ts';
import { resolveDirectBuildRequest } from './requestResolution.ts';
import { UPGRADE_ALL_EXCLUSION_CODE } from './upgradeAllSummary.ts';

/**
 * The default is evaluated for each call, so every case without a place of its own gets a newly
 * built village.
 */
const resolve = (request: unknown, place = oddVillage()) => resolveDirectBuildRequest({ ...place, request });
/**
 * The slot is left unknown on purpose, so that wrong forms such as the text '19' can be passed
 * too.
 */
const oneLevel = (slotId: unknown) => ({ kind: 'building-upgrade-one-level', slotId });
const toLevel = (slotId: number, targetLevel: unknown) => ({ kind: 'building-upgrade-to-level', slotId, targetLevel });
const field = (slotId: number) => ({ kind: 'resource-field-upgrade-one-level', slotId });
const construct = (slotId: number, buildingKey: string) => ({ kind: 'building-construct-max', slotId, buildingKey });
const group = (group: string, targetLevel: number) => ({ kind: 'resource-group-upgrade-to-level', group, targetLevel });
const upgradeAll = (includeResourceFields: unknown) => ({ kind: 'village-upgrade-all-to-max', includeResourceFields });
const draft = (...items: unknown[]) => ({ kind: 'draft', items });

/**
 * Has a woodcutter of level 7 in the queue that must count as unclear. It holds back the wood
 * fields and the group of all fields, but not the main building on slot 26.
 */
const unclearWood = placeOf(newVillage({}, [['woodcutter', 7]]));

// The columns are request, mode, target level and number of upgrades. Slot 19 stands at 5 with 6
// queued, so one level more means 7 and one upgrade, and going to 20 takes 14. The draft adds up
// its rows: 1 for the slot and 7 for the wood fields make 8. Whole-village requests and drafts
// have no single target, hence the null.
test.each([
  [oneLevel(19), 'existing-building', 7, 1],
  [toLevel(39, 4), 'existing-building', 4, 3],
  [{ kind: 'building-upgrade-to-max', slotId: 19 }, 'existing-building', 20, 14],
  [{ kind: 'building-construct', slotId: 30, buildingKey: 'marketplace', targetLevel: 3 }, 'new-construction', 3, 3],
  [construct(30, 'sawmill'), 'new-construction', 5, 5],
  [field(3), 'resource-field', 3, 1],
  [{ kind: 'resource-field-upgrade-to-level', slotId: 1, targetLevel: 5 }, 'resource-field', 5, 2],
  [{ kind: 'resource-field-upgrade-to-max', slotId: 1 }, 'resource-field', 10, 7],
  [group('wood', 3), 'resource-group', 3, 7],
  [upgradeAll(false), 'village-upgrade-all', null, 54],
  [draft(oneLevel(19), group('wood', 3)), 'draft', null, 8],
])("%j counts on from the game's own queue", (request, mode, targetLevel, physicalUpgradeCount) => {
  const { resolved, planSpec } = resolve(request);
  expect(resolved).toMatchObject({ mode, targetLevel, physicalUpgradeCount });
  // The plan must also hold as an ordinary build template, not just look right here.
  expect(validateBuildTemplate(planSpec).errors).toEqual([]);
  // Matching against an array of one also proves that there is exactly one step. Rows with a null
  // target are passed over, since their plans may have several.
  if (targetLevel) expect(planSpec?.steps).toMatchObject([{ targetLevel }]);
});

/**
 * Each row gives the code without its common prefix, the request, the details worth checking and,
 * where the default village cannot show the fault, a place that can. Several rows share a code
 * because different paths lead to it: an invalid slot may be a text, a field's number in a
 * building request, or 41, which lies beyond the slots. The table must name every code at least
 * once, as the test after it compares the two sets.
 */
const REFUSALS: [code: string, request: unknown, details?: object, place?: DirectVillage][] = [
  ['invalid', [oneLevel(19)]],
  ['kind-unknown', { kind: 'toString' }, { kind: 'toString' }],
  ['unsupported-field', { ...oneLevel(19), finishWithGold: true }, { fields: ['finishWithGold'] }],
  ['finish-with-gold-invalid', { ...group('wood', 5), finishWithGold: true }],
  ['finish-with-gold-invalid', { ...group('all', 5), finishWithGold: 'no' }],
  ['include-resource-fields-invalid', upgradeAll(1)],
  ['building-key-required', construct(30, '')],
  ['resource-group-invalid', group('gold', 5)],
  ['observation-incomplete', oneLevel(26), {}, placeOf(null)],
  [
    'observation-incomplete',
    oneLevel(26),
    { warnings: ['build-queue-name-not-in-catalog'] },
    placeOf(newVillage({}, [['wonder', 1]])),
  ],
  ['unclear-queue-entry', group('all', 2), { group: 'all', unclearQueueEntries: [{ targetLevel: 7 }] }, unclearWood],
  ['unclear-queue-entry', field(1), { slotId: 1, villageWide: false }, unclearWood],
  ['unclear-queue-entry', construct(30, 'cranny'), {}, placeOf(newVillage({}, [['embassy', 1]]))],
  ['slot-id-invalid', oneLevel('19')],
  ['slot-id-invalid', oneLevel(1)],
  ['slot-id-invalid', construct(41, 'cranny')],
  ['slot-not-occupied', oneLevel(30), { slotId: 30 }],
  ['slot-not-empty', construct(19, 'cranny')],
  ['slot-not-observed', oneLevel(38)],
  ['slot-not-observed', construct(38, 'cranny')],
  ['slot-building-unknown', oneLevel(22), {}, placeOf(newVillage({ 22: ['wonder', 1] }))],
  ['slot-level-unknown', oneLevel(24)],
  ['slot-special-unsupported', construct(40, 'palisade')],
  ['slot-special-building-unsupported', oneLevel(40)],
  ['slot-not-resource-field', field(19)],
  ['resource-field-key-unsupported', field(18)],
  ['building-key-unknown', construct(30, 'wonder')],
  ['building-key-is-resource-field', construct(30, 'cropland')],
  ['building-key-special-slot-only', construct(30, 'rallyPoint')],
  ['max-level-unverified', oneLevel(23)],
  ['max-level-unverified', construct(30, 'embassy')],
  ['already-at-max-level', field(2), { maxLevel: 10 }],
  ['queued-to-max-level', oneLevel(20), { maxLevel: 10 }],
  ['target-level-invalid', toLevel(19, 7.5)],
  ['target-level-not-above-current', toLevel(19, 5), { currentLevel: 5 }],
  ['target-level-not-above-queued', toLevel(19, 6), { inGameTargetLevel: 6 }],
  ['target-level-exceeds-max', toLevel(19, 21), { targetLevel: 21, maxLevel: 20 }],
  [
    'target-level-exceeds-max',
    group('all', 11),
    { maxLevel: 10 },
    { ...placeOf(newVillage()), village: { isCapital: null } },
  ],
  ['resource-group-no-fields', group('iron', 1), {}, placeOf(newVillage(fieldsAt(0, 'F'.repeat(18))))],
  ['resource-group-already-satisfied', group('all', 2), { targetLevel: 2 }, placeOf(newVillage(fieldsAt(2)))],
  ['draft-items-invalid', { kind: 'draft', items: {} }],
  ['draft-empty', draft()],
  ['draft-too-many-items', draft(...Array(31).fill(field(1))), { itemCount: 31, maxItems: 30 }],
  ['draft-item-nested-draft', draft(field(1), draft(field(1))), { itemIndex: 1 }],
  ['draft-item-upgrade-all', draft(upgradeAll(true)), { itemIndex: 0 }],
  ['draft-item-invalid', draft(field(1), null), { itemIndex: 1, itemError: { code: 'direct-request-invalid' } }],
  [
    'draft-item-invalid',
    draft(construct(30, 'cranny'), oneLevel(30)),
    { itemIndex: 1, itemError: { details: { slotId: 30 } } },
  ],
];

// A row without a place passes undefined on, which makes resolve fall back to its own default.
test.each(REFUSALS)('refuses with %s: %j', (code, request, details = {}, place = undefined) => {
  // Only a partial match: details that a row does not mention are not compared.
  expect(resolve(request, place)).toMatchObject({
    ok: false,
    planSpec: null,
    error: { code: `direct-request-${code}`, details },
  });
});

test('every code that the screens explain can come about', () => {
  // Equality of sets works both ways. A new code without a row fails, and so does a row whose code
  // no longer exists. The codes for upgrading the whole village are kept apart and tested at the
  // end.
  expect(new Set(REFUSALS.map(([code]) => `direct-request-${code}`))).toEqual(
    new Set(Object.values(DIRECT_BUILD_REQUEST_ERROR)),
  );
});

test('a draft has one step for each row, also for a group that has the level, and gold only where asked', () => {
  // All fields are at 2 already, so the wood row needs no upgrade. Asked for alone such a group is
  // refused, but in a draft it must keep its step so that step and row numbers stay in line.
  const { planSpec } = resolve(
    draft(group('wood', 2), { ...group('all', 3), finishWithGold: true }),
    placeOf(newVillage(fieldsAt(2))),
  );
  expect(planSpec).toMatchObject({ schemaVersion: 2, finishWithGold: true });
  // An exact comparison, so a gold mark that slipped onto the wood step would fail here.
  expect(planSpec?.steps).toEqual([
    { id: 'draft-step-1', type: 'resource-group', group: 'wood', targetLevel: 2 },
    { id: 'draft-step-2', type: 'resource-group', group: 'all', targetLevel: 3, finishWithGold: true },
  ]);
});

test('the id depends on the request alone', () => {
  const id = resolve(oneLevel(26)).planSpec?.id;
  expect(id).toMatch(/^direct-[0-9a-f]{24}$/);
  // The keys are swapped and the village differs, yet the id must stay the same; the next line
  // makes sure that another slot changes it.
  expect(resolve({ slotId: 26, kind: 'building-upgrade-one-level' }, unclearWood).planSpec?.id).toBe(id);
  expect(resolve(oneLevel(19)).planSpec?.id).not.toBe(id);
});

test('"upgrade all" names a reason for every slot that it leaves out', () => {
  const odd = oddVillage();
  const { slots = [] } = odd.reconciledState ?? {};
  // A copy of the last slot renumbered to 41, to have one that lies outside the known slots.
  const beyond = slots.slice(-1).map((slot) => ({ ...slot, slotId: 41 }));
  // The spread order matters: the new state supplies a queue with an unclear iron mine, and the
  // odd village's slots then replace its own. That mine is what puts slot 4 in doubt.
  const place = { ...odd, reconciledState: { ...newVillage({}, [['ironMine', 7]]), slots: [...beyond, ...slots] } };
  const summary = resolve(upgradeAll(true), place).resolved?.upgradeAll;
  const reasons = Object.fromEntries(summary?.excluded.map(({ slotId, reasonCode }) => [slotId, reasonCode]) ?? []);
  const CODE = UPGRADE_ALL_EXCLUSION_CODE;
  // A partial match again; it picks one slot for each reason and leaves the other excluded slots
  // unchecked.
  expect(reasons).toMatchObject({
    2: CODE.ALREADY_AT_MAX_LEVEL,
    4: CODE.UNCLEAR_QUEUE_ENTRY,
    18: CODE.RESOURCE_FIELD_KEY_UNSUPPORTED,
    22: CODE.SLOT_BUILDING_UNKNOWN,
    23: CODE.MAX_LEVEL_UNVERIFIED,
    24: CODE.SLOT_LEVEL_UNKNOWN,
    30: CODE.SLOT_EMPTY,
    40: CODE.SPECIAL_SLOT_BUILDING_UNSUPPORTED,
    41: CODE.SLOT_OUT_OF_DOMAIN,
  });
  // Included and excluded together make 40, so a slot that dropped out without a reason would show
  // up in these counts.
  expect(summary).toMatchObject({ includedCount: 16, excludedCount: 24, includedCitySlotIds: [19, 20, 26, 39] });
  // Slot 41 was put first in the input, yet slot 2 must lead the list.
  expect(summary?.excluded[0]).toMatchObject({ slotId: 2, currentLevel: 10, maxLevel: 10 });
  // Without the fields, the first excluded slot has to say that fields were not asked for,
  // whatever its level.
  expect(resolve(upgradeAll(false)).resolved?.upgradeAll?.excluded[0]?.reasonCode).toBe(
    CODE.RESOURCE_FIELDS_NOT_INCLUDED,
  );
});

test('"upgrade all" lets the fields go up together first, unless one of them is in doubt', () => {
  const stepsIn = (place: DirectVillage, withFields = true) => resolve(upgradeAll(withFields), place).planSpec?.steps;
  // Fields in a capital can go beyond the common level 10, so both stages are visible: all
  // together to 10, then slot 1 on its own to 20.
  const capital = { ...placeOf(newVillage()), village: { isCapital: true } };
  expect(stepsIn(capital)?.slice(0, 2)).toMatchObject([
    { type: 'resource-group', group: 'all', targetLevel: 10 },
    { type: 'building', slotPreference: { slotId: 1 }, targetLevel: 20 },
  ]);
  // Leaving out the fields removes the shared step as well as the single ones, and only the main
  // building remains.
  expect(stepsIn(capital, false)).toMatchObject([{ buildingKey: 'mainBuilding' }]);
  // One unclear woodcutter is enough to drop the shared step, so the plan starts with a single
  // building.
  expect(stepsIn(unclearWood)?.[0]).toMatchObject({ type: 'building' });
});

// The first village has no state at all; in the second, all fields and the main building are at
// their highest level. These codes are compared whole, without the prefix used in the table above.
test.each([
  ['upgrade-all-observation-incomplete', null],
  ['upgrade-all-nothing-to-upgrade', newVillage({ ...fieldsAt(10), 26: ['mainBuilding', 20] })],
])('%s', (code, state) => {
  expect(resolve(upgradeAll(true), placeOf(state))).toMatchObject({ ok: false, error: { code } });
});
