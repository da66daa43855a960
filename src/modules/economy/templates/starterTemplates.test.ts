/*
 * Checks the new village starter in two ways: by what its expansion into a build proposal
 * contains, and by carrying the expanded entries out in a practice world. Both get their entries
 * from `planStarter`, which takes the template out of a seed plan for an empty library and expands
 * it on the projected state of a new village. The second test depends on the order of the entries,
 * since each level is paid from the stock that the earlier ones left.
 */
import { expect, test } from 'vitest';
import { foundVillage } from '../../../../world/createWorld.ts';
import { gidOfKey } from '../../../../world/model/buildings.ts';
import { beginOrder, nextLevel, obstacleTo } from '../../../../world/model/construction.ts';
import { pay } from '../../../../world/model/stock.ts';
import { createPracticeWorld } from '../../../../world/world.ts';
import { type CatalogTribe, SUPPORTED_TRIBES } from '../../../game/catalog/catalogTribe.ts';
import { createExpandedBuildProposal } from '../proposals/buildProposal.ts';
import { fieldsAt, newVillage } from '../village/newVillage.fixture.ts';
import { createProjectedVillageStateExcludingUnclearQueue } from '../village/projectedVillageState.ts';
import { planStarterTemplateSeed } from './starterTemplates.ts';

const HOUR = 3_600_000;

const VILLAGES = [
  { isCapital: true, layout: 'WFWICCIFFIIFFWFCWC' },
  { isCapital: false, layout: 'FFWIFFFFFFFFFFFCFF' },
  { isCapital: null, layout: 'IFWICCIFFIIFFWFCWC' },
];

// Crosses the supported tribes, and null as one more, with the three villages, so every tribe
// value meets every capital value.
test.each([...SUPPORTED_TRIBES, null].flatMap((tribe) => VILLAGES.map((village) => ({ tribe, ...village }))))(
  'the starter needs nothing added and ends at its levels: $tribe, capital $isCapital',
  ({ tribe, isCapital, layout }) => {
    const { template, work } = planStarter({ tribe, isCapital, layout });
    // Without work, `ok` stays undefined and the comparison below fails with a readable
    // difference.
    const { ok, entries = [], warnings } = work ?? {};
    expect({ ok, warnings, added: entries.filter(({ origin }) => origin === 'generated') }).toEqual({
      ok: true,
      warnings: [],
      added: [],
    });
    const reached = entries.map(({ action }) => [
      'group' in action ? action.group : action.buildingKey,
      action.targetLevel,
    ]);
    // Later entries overwrite earlier ones with the same key, so this compares the last level of
    // each: the warehouse steps run 1, 3, 5, 7, 8, 10, 12, and 12 remains.
    expect(Object.fromEntries(reached)).toEqual({
      clay: 1,
      crop: 2,
      all: 10,
      mainBuilding: 10,
      warehouse: 12,
      granary: 10,
      cranny: 10,
      marketplace: 3,
    });
    // Five kinds of building are listed above but only four are constructed, so one of them has to
    // stand in the village already.
    expect(entries.filter(({ action }) => action.type === 'construct-building')).toHaveLength(4);
    expect(JSON.stringify(template)).not.toContain('finishWithGold');
  },
);

test('with the hero to feed, a new village of the slowest world never runs out of what its next level costs', () => {
  const practice = createPracticeWorld({ scenario: { speed: 1, incoming: [], herdsGrow: false }, clock: () => 0 });
  const world = practice.state();
  const village = foundVillage(world, 20004, { name: 'Newfield', x: -10, y: 5, troops: { t11: 1 } });

  for (const { id, action } of planStarter({ tribe: 'gaul', isCapital: true }).work?.entries ?? []) {
    const slots = village.slots.filter((slot) =>
      'group' in action ? action.affectedSlotIds.includes(slot.id) : slot.id === action.slotId,
    );
    for (let level = 1; level <= action.targetLevel; level += 1) {
      // Every chosen slot reaches one level before any goes on to the next, as a group of fields
      // is meant to grow evenly. Slots that already have the level are skipped.
      for (const slot of slots.filter((below) => below.level < level)) {
        const offer = nextLevel(world, village, slot.id, 'group' in action ? slot.gid : gidOfKey(action.buildingKey));
        if (!offer) throw new Error(`${id} is not offered.`);
        // Waits hour by hour until nothing stands in the way. A wait that is still not over after
        // 48 advances fails the test instead of looping forever.
        for (let hours = 0; obstacleTo(world, village, offer); hours += 1) {
          expect(hours, `${id} waits for ${village.stock}`).toBeLessThan(48);
          practice.advance(HOUR);
        }
        pay(village, offer.cost);
        beginOrder(world, village, offer);
        // Seconds become milliseconds here; the clock passes the whole building time before the
        // next offer is asked for.
        practice.advance(offer.seconds * 1_000);
      }
    }
  }
});

function planStarter({
  tribe,
  isCapital,
  layout,
}: {
  tribe: CatalogTribe | null;
  isCapital: boolean | null;
  layout?: string;
}) {
  const [template = null] = planStarterTemplateSeed([], []).templates;
  const { proposal } = createExpandedBuildProposal({
    template,
    startingProjectedState: createProjectedVillageStateExcludingUnclearQueue(newVillage(fieldsAt(0, layout))).state,
    context: { tribe, village: { isCapital } },
    intendedServerHost: 'https://ts1.example.com',
    intendedVillageId: '1',
  });
  return { template, work: proposal?.content.work };
}
