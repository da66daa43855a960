import { expect, test } from 'vitest';
import { SUPPORTED_TRIBES } from '../catalog/catalogTribe.ts';
import { createExpandedBuildProposal } from '../proposals/buildProposal.ts';
import { fieldsAt, newVillage } from '../village/newVillage.fixture.ts';
import { createProjectedVillageStateExcludingUnclearQueue } from '../village/projectedVillageState.ts';
import { planStarterTemplateSeed } from './starterTemplates.ts';

const VILLAGES = [
  { isCapital: true, layout: 'WFWICCIFFIIFFWFCWC' },
  { isCapital: false, layout: 'FFWIFFFFFFFFFFFCFF' },
  { isCapital: null, layout: 'IFWICCIFFIIFFWFCWC' },
];

test.each([...SUPPORTED_TRIBES, null].flatMap((tribe) => VILLAGES.map((village) => ({ tribe, ...village }))))(
  'the starter needs nothing added and ends at its levels: $tribe, capital $isCapital',
  ({ tribe, isCapital, layout }) => {
    const [template = null] = planStarterTemplateSeed([], []).templates;
    const { proposal } = createExpandedBuildProposal({
      template,
      startingProjectedState: createProjectedVillageStateExcludingUnclearQueue(newVillage(fieldsAt(0, layout))).state,
      context: { tribe, village: { isCapital } },
      intendedServerHost: 'https://ts1.example.com',
      intendedVillageId: '1',
    });
    const { ok, entries = [], warnings } = proposal?.content.work ?? {};
    expect({ ok, warnings, added: entries.filter(({ origin }) => origin === 'generated') }).toEqual({
      ok: true,
      warnings: [],
      added: [],
    });
    const reached = entries.map(({ action }) => [
      'group' in action ? action.group : action.buildingKey,
      action.targetLevel,
    ]);
    expect(Object.fromEntries(reached)).toEqual({
      wood: 10,
      clay: 10,
      iron: 10,
      crop: 10,
      mainBuilding: 10,
      warehouse: 12,
      granary: 10,
      cranny: 10,
      marketplace: 3,
    });
    expect(entries.filter(({ action }) => action.type === 'construct-building')).toHaveLength(4);
    expect(JSON.stringify(template)).not.toContain('finishWithGold');
  },
);
