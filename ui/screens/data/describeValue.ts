/*
 * Turns each kind of stored value into a short text for the data screen. `describeValue` looks the
 * datum up in a table of functions and passes the value on, with the village's capacity as context
 * for the stock. Null means that the value says nothing, which is not the same as a known zero or
 * none.
 */
import type { Datum } from '../../../src/modules/dataHub/datums.ts';
import type { ShownValues } from '../../../src/modules/dataHub/screenSnapshot.ts';
import type { ResourceKey } from '../../../src/utils/resources.ts';
import { findText, translate } from '../../i18n/translate.ts';
import { formatLiveAmount as amount, formatTimeOfDay } from '../../parts/format.ts';
import { LIVE_RESOURCE_KEYS } from '../../parts/liveVillage.ts';

/** What else is known of the same village. */
export type ValueContext = { capacity?: ShownValues['capacity'] | undefined };

/**
 * The mapped type asks for an entry for each `Datum`, so a new one does not compile until it is
 * described here.
 */
const DESCRIBE: { [D in Datum]: (value: ShownValues[D], context: ValueContext) => string | null } = {
  gold: amount,
  silver: amount,
  // Falls back from the translated name to the name that was read, then to the number, such as
  // "#4". An empty name is skipped too.
  tribe: ({ id, name }) => findText(`shell.tribe.${id}`) ?? (name || `#${id}`),
  plus: () => translate('dataHub.value.plusActive'),
  farmListTargets: ({ listCount: lists, targetCount }) =>
    translate('dataHub.value.farmLists', { lists, targets: amount(targetCount) }),
  stock: describeStock,
  capacity: ({ warehouse, granary }) =>
    translate('dataHub.value.capacity', { warehouse: amount(warehouse), granary: amount(granary) }),
  production: (production) => eachResource((key) => perHour(production[key])),
  netCrop: perHour,
  // The count is still told when the limit is not known.
  buildQueue: ({ entryCount: count, constructionQueueLimit: limit }) =>
    limit === null
      ? translate('dataHub.value.queueEntries', { count })
      : translate('dataHub.value.queueEntriesLimit', { count, limit }),
  // The value itself supplies the placeholders, so its property names must match those in the
  // translated text. The same holds for slots, merchants and offers.
  fields: (fields) => translate('dataHub.value.fields', fields),
  slots: (slots) => translate('dataHub.value.slots', slots),
  // Three outcomes: known to be none, a number of troops, or null when the total was not read.
  troopsAtHome({ state, troopTotal }) {
    if (state === 'none') return translate('dataHub.value.none');
    return troopTotal === null ? null : translate('dataHub.value.troops', { count: amount(troopTotal) });
  },
  trainingQueue: describeTrainingQueue,
  merchants: (merchants) => translate('dataHub.value.merchants', merchants),
  statsMerchants: (merchants) => translate('dataHub.value.merchants', merchants),
  openOffers: (offers) => translate('dataHub.value.offers', offers),
  statsConstruction: ({ count }) =>
    translate(count > 0 ? 'dataHub.value.constructionYes' : 'dataHub.value.constructionNo', { count }),
  // Zero units gives "none", but null stays null, because nothing is known then.
  statsTraining: ({ unitCount }) =>
    unitCount === null
      ? null
      : translate(unitCount > 0 ? 'dataHub.value.units' : 'dataHub.value.none', { count: amount(unitCount) }),
  // An attack can be certain while its size is not; the warning then stays and only the number is
  // replaced.
  attackFlags: ({ attackPresent, count }) =>
    attackPresent
      ? translate('dataHub.value.underAttack', { count: count ?? translate('dataHub.na') })
      : translate('dataHub.value.noAttack'),
  statsAttacks: ({ total }) => translate('dataHub.value.arriving', { count: total }),
};

/** Null for a value that says nothing. */
export function describeValue<D extends Datum>(datum: D, value: ShownValues[D], context: ValueContext): string | null {
  return DESCRIBE[datum](value, context);
}

/**
 * Crop is measured against the granary, the other resources against the warehouse. Without a known
 * capacity the amount stands alone, with no slash.
 */
function describeStock(stock: ShownValues['stock'], { capacity }: ValueContext): string {
  return eachResource((key) => {
    const limit = key === 'crop' ? capacity?.granary : capacity?.warehouse;
    return limit === undefined ? amount(stock[key]) : `${amount(stock[key])} / ${amount(limit)}`;
  });
}

function describeTrainingQueue(buildings: ShownValues['trainingQueue']): string {
  // A building without rows returns before its end time is parsed. A key that neither group of
  // names knows is shown as it is.
  const parts = Object.entries(buildings).map(([key, { rowCount, unitCount, endsAt }]) => {
    const building = findText(`military.editor.type.${key}`) ?? findText(`build.planner.building.${key}`) ?? key;
    if (rowCount === 0) return translate('dataHub.value.trainingEmpty', { building });
    const time = formatTimeOfDay(Date.parse(endsAt));
    return translate('dataHub.value.training', { building, count: amount(unitCount), time });
  });
  // No buildings at all join to an empty text, which `||` turns into "none".
  return parts.join(' · ') || translate('dataHub.value.none');
}

function eachResource(describe: (key: ResourceKey) => string): string {
  // The card breaks lines after this same separator, so changing it here also changes where a long
  // value can wrap.
  return LIVE_RESOURCE_KEYS.map((key) => `${translate(`dataHub.res.${key}`)} ${describe(key)}`).join(' · ');
}

/**
 * Only a gain gets a plus sign: 12 starts with "+", 0 has no sign.
 */
function perHour(value: number): string {
  return translate('dataHub.value.perHour', { value: `${value > 0 ? '+' : ''}${amount(value)}` });
}
