/*
 * Publishes the village rows of the statistics overview, and only when the overview is complete.
 * Each row becomes four values, in which null stands for a cell that told nothing. recordAll
 * leaves the nulls out, so one unknown cell does not cost the village its other datums.
 */
import { listOf } from '../../../utils/readers.ts';
import type { OverviewVillageRow } from '../../villageStatistics/villageOverviewPage.ts';
import type { DatumValues } from '../datums.ts';
import { type HubAccess, serverKeyOfHost } from '../selectedWorld.ts';
import { asAmount, merchantsOf, recordAll } from './values.ts';

export type StatisticsRead = {
  serverHost: string | null;
  overview: { complete: boolean; observedAt: string; villages: readonly Row[] } | null;
};

type Row = Pick<
  OverviewVillageRow,
  'villageId' | 'attacks' | 'constructionActivity' | 'troopTrainingActivity' | 'merchants'
>;

const ARRIVING_ATTACK_CLASS = 'att1';

export function publishStatisticsOverview(access: HubAccess, { serverHost, overview }: StatisticsRead): void {
  const serverKey = serverKeyOfHost(access, serverHost);
  if (!overview?.complete || !serverKey) return;
  const source = { module: 'village-statistics', page: 'statisticsOverview' };
  for (const { villageId, constructionActivity, troopTrainingActivity, merchants, attacks } of overview.villages) {
    const { state, available, capacity: total } = merchants;
    recordAll(
      access.hub,
      { serverKey, villageId, observedAt: overview.observedAt, source },
      {
        statsConstruction: constructionOf(constructionActivity),
        statsTraining: trainingOf(troopTrainingActivity),
        statsMerchants: state === 'observed' ? merchantsOf({ available, total }) : null,
        statsAttacks: arrivingAttacksOf(attacks),
      },
    );
  }
}

/**
 * Any state but 'unknown' counts as read, so a cell without activity gives a count of 0 and not
 * null.
 */
function constructionOf({ state, entries }: Row['constructionActivity']): DatumValues['statsConstruction'] | null {
  if (state === 'unknown') return null;
  return { count: entries.length, buildings: entries.map(({ buildingName }) => buildingName) };
}

/**
 * An unreadable count becomes null inside its entry, and the unit stays in the list.
 */
function trainingOf({ state, entries }: Row['troopTrainingActivity']): DatumValues['statsTraining'] | null {
  if (state === 'unknown') return null;
  return {
    units: entries.map(({ unitClass, count, buildingGid }) => ({ unitClass, count: asAmount(count), buildingGid })),
  };
}

/**
 * 'none' is a known 0, while null means that no number of arriving attacks could be told. Icons of
 * 2 and 1 with the arriving class and one of 9 without it give a total of 3.
 */
function arrivingAttacksOf({ state, entries }: Row['attacks']): DatumValues['statsAttacks'] | null {
  if (state === 'none') return { total: 0, byClass: {} };
  const arriving = entries.filter(({ classTokens }) => classTokens.includes(ARRIVING_ATTACK_CLASS));
  const counts = listOf(asAmount)(arriving.map(({ count }) => count));
  // Needed before the reduce below, which has no start value and would throw on an empty list, as
  // when a cell has icons of other classes alone.
  if (!counts?.length) return null;
  const total = counts.reduce((sum, count) => sum + count);
  return { total, byClass: { [ARRIVING_ATTACK_CLASS]: total } };
}
