/*
 * Turns the summary of an "upgrade all" plan into rows of text, split by how much attention they
 * deserve. Included slots get a row each. Excluded slots are sorted by reason code: expected ones
 * are counted per reason, the rest are described one by one, and the diagnostics describe every
 * excluded slot.
 */
import type {
  UpgradeAllExcludedSlot,
  UpgradeAllSummary,
} from '../../../../src/modules/economy/direct/upgradeAllSummary.ts';
import type { ReconciledBuildState } from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import { resolveBuildingLabel } from '../../../parts/build/labels.ts';
import { getDirectReasonText } from '../../../parts/build/reasons.ts';

/**
 * With three empty slots and one left out for an unlisted reason, `expectedSkips` has one line
 * with count 3, `findings` has one row and `diagnostics` has four.
 */
export type UpgradeAllBreakdownModel = {
  included: string[];
  expectedSkips: string[];
  findings: string[];
  diagnostics: string[];
};

/** Only these are counted; every other slot that is left out is named. */
const UPGRADE_ALL_EXPECTED_SKIP_SUMMARY_KEYS = new Map([
  ['upgrade-all-resource-fields-not-included', 'buildDirect.upgradeAllSkip.resourceFieldsNotIncluded'],
  ['upgrade-all-slot-empty', 'buildDirect.upgradeAllSkip.slotEmpty'],
  ['upgrade-all-already-at-max-level', 'buildDirect.upgradeAllSkip.alreadyAtMax'],
] as const);

export function getDirectUpgradeAllBreakdownReadModel(
  { included, excluded }: Pick<UpgradeAllSummary, 'included' | 'excluded'>,
  reconciledState: ReconciledBuildState | null,
): UpgradeAllBreakdownModel {
  // Widened to string keys, because the map's own type accepts just its three codes in `has`,
  // while a slot may carry any other.
  const expectedCodes: ReadonlyMap<string, unknown> = UPGRADE_ALL_EXPECTED_SKIP_SUMMARY_KEYS;
  // A slot without a building key has nothing to resolve a name from and is labelled as empty.
  const describeExcluded = (slot: UpgradeAllExcludedSlot) =>
    translate('buildDirect.upgradeAllExcludedRow', {
      slot: slot.slotId,
      name: slot.buildingKey ? resolveBuildingLabel(slot.buildingKey) : translate('build.slotGrid.empty'),
      reason: getDirectReasonText(slot.reasonCode, slot, { reconciledState }),
    });

  return {
    included: included.map(
      ({ slotId: slot, buildingKey, currentLevel: current, targetLevel: target, upgradeCount: count }) =>
        translate('buildDirect.upgradeAllRow', {
          slot,
          name: resolveBuildingLabel(buildingKey),
          current,
          target,
          count,
        }),
    ),
    expectedSkips: [...UPGRADE_ALL_EXPECTED_SKIP_SUMMARY_KEYS].flatMap(([code, key]) => {
      // A reason that no slot has gives an empty array, which `flatMap` drops, so no line with a
      // count of 0 appears. The lines follow the order of the map, not that of the slots.
      const count = excluded.filter(({ reasonCode }) => reasonCode === code).length;
      return count > 0 ? translate(key, { count }) : [];
    }),
    findings: excluded.filter(({ reasonCode }) => !expectedCodes.has(reasonCode)).map(describeExcluded),
    diagnostics: excluded.map(describeExcluded),
  };
}
