/*
 * Turns a reason code and the facts that came with it into one translated sentence with the actual
 * numbers and names. A table maps each code to a function that checks the facts and gives back a
 * text key with its values, or null when something is missing. The simple functions are built from
 * a list of places and fact fields; troop waits, shortages and deliveries have their own, because
 * they read lists, nested amounts or times. Only the lookup translates, so the functions
 * themselves deal in keys and values.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { type Line, translate } from '../../i18n/translate.ts';
import { fieldsOf, filledText } from '../fields.ts';
import { formatLiveAmount } from '../format.ts';
import { LIVE_RESOURCE_KEYS } from '../liveVillage.ts';
import { type Facts, finiteNumber, listOf, wholeNumber } from './facts.ts';
import { formatDirectClock, parseTime } from './formats.ts';
import { getResourceLabel, resolveBuildingLabel } from './labels.ts';

/** Null when the facts lack something that the sentence names: half a sentence is never shown. */
type ExactSentence = (facts: Facts) => Line | null;

/**
 * Filled while the module loads, which works because the builders below are hoisted function
 * declarations; as const arrow functions they would not exist yet. In each entry the left name is
 * the place in the sentence and the right one the fact.
 */
const EXACT_SENTENCES: Readonly<Record<string, ExactSentence>> = {
  'direct-request-already-at-max-level': naming('buildReason.alreadyAtMaxLevelDetail', { level: 'maxLevel' }),
  'direct-request-target-level-not-above-current': naming('buildReason.targetLevelNotAboveCurrentDetail', {
    level: 'currentLevel',
  }),
  'direct-request-target-level-not-above-queued': naming('buildReason.targetLevelNotAboveQueuedDetail', {
    level: 'inGameTargetLevel',
  }),
  'direct-request-queued-to-max-level': naming('buildReason.queuedToMaxLevelDetail', { level: 'maxLevel' }),
  'direct-request-target-level-exceeds-max': naming('buildReason.targetLevelExceedsMaxDetail', {
    target: 'targetLevel',
    max: 'maxLevel',
  }),
  'direct-request-resource-group-already-satisfied': naming('buildReason.resourceGroupAlreadySatisfiedDetail', {
    level: 'targetLevel',
  }),
  'prerequisite-missing': namingRequired('buildReason.prerequisiteMissingDetail'),
  'prerequisite-level': namingRequired('buildReason.prerequisiteLevelDetail', { current: 'observedLevel' }),
  'prerequisite-observation-unknown': naming('buildReason.prerequisiteObservationUnknownDetail', {
    building: 'buildingKey',
  }),
  'prerequisite-under-construction': namingRequired('buildReason.prerequisiteUnderConstructionDetail'),
  'building-conflict': naming('buildReason.buildingConflictDetail', { building: 'buildingKey' }),
  'additional-instance-threshold': namingRequired('buildReason.additionalInstanceThresholdDetail'),
  'construction-queue-full': naming('buildReason.constructionQueueFullDetail', { count: 'queueCount', limit: 'limit' }),
  'waiting-for-troops': describeTroopWait,
  'resource-insufficient': describeShortage,
  'market-delivery-in-transit': describeDelivery,
};

/** The sentence of a reason with its numbers and names, where there is one. */
export function findExactReasonText(code: string, facts: Facts): string | null {
  // The own-property check keeps a code such as "constructor" from finding a function inherited
  // from Object.prototype.
  const line = Object.hasOwn(EXACT_SENTENCES, code) ? EXACT_SENTENCES[code]?.(facts) : null;
  return line ? translate(line.key, line.values) : null;
}

/** Each place of the sentence with the fact that fills it. */
function naming(key: TextKey, places: Readonly<Record<string, string>>): ExactSentence {
  return (facts) => {
    const values: Record<string, string | number> = {};
    for (const [place, field] of Object.entries(places)) {
      // The field name decides how a fact is read: buildingKey becomes a label, any other field
      // has to be a whole number. A level of 5 passes, while "5" or 5.5 drops the whole sentence.
      const value = field === 'buildingKey' ? describeBuilding(facts[field]) : wholeNumber(facts[field]);
      // Compared with null and not by truth, so that a count or level of 0 still fills its place.
      if (value === null) return null;
      values[place] = value;
    }
    return { key, values };
  };
}

function namingRequired(key: TextKey, more: Readonly<Record<string, string>> = {}): ExactSentence {
  // The extra places come last, so they add to the common two or replace them. For
  // prerequisite-level the sentence then needs three facts: building, level and current.
  return naming(key, { building: 'buildingKey', level: 'requiredLevel', ...more });
}

function describeBuilding(buildingKey: unknown): string | null {
  const key = filledText(buildingKey);
  return key && resolveBuildingLabel(key);
}

/** Each building comes as "type:id". */
function describeTroopWait(facts: Facts): Line | null {
  // "barracks:12" is cut to "barracks" before the lookup, and a text without a colon is looked up
  // whole. Entries that are no usable text turn into an empty list, which flatMap drops.
  const labels = listOf(facts.buildings).flatMap(
    (text) => describeBuilding(filledText(text)?.replace(/^([^:]+):.*/, '$1')) ?? [],
  );
  // Two buildings of one type differ only in their id and would give the same label twice.
  const buildings = [...new Set(labels)].join(', ');
  return buildings ? { key: 'buildReason.waitingForTroopsDetail', values: { buildings } } : null;
}

function describeShortage({ shortfall, etaState, readyAt }: Facts): Line | null {
  const resources = listShortResources(shortfall);
  // Picks the text by whether any short resource can be listed, so a known state still gets a
  // sentence when the amounts are missing.
  const either = (withThem: TextKey, without: TextKey, time = '') => ({
    key: resources ? withThem : without,
    values: { resources, time },
  });
  const readyAtMs = parseTime(readyAt);
  const nowMs = Date.now();
  if (etaState === 'never-rate') {
    return either('buildReason.resourceInsufficientNeverRateDetail', 'buildReason.resourceInsufficientNeverRate');
  }
  if (etaState === 'storage-too-small') {
    return either('buildReason.resourceInsufficientStorageDetail', 'buildReason.storageCapacityInsufficient');
  }
  // A ready time that has passed, or can't be read, falls through to the plain shortage text
  // below, which needs at least one resource.
  if (etaState === 'eta' && readyAtMs !== null && readyAtMs > nowMs) {
    const time = formatDirectClock(readyAtMs, nowMs);
    return either('buildReason.resourceInsufficientEtaDetail', 'buildReason.resourceInsufficientEta', time);
  }
  return resources ? { key: 'buildReason.resourceInsufficientDetail', values: { resources } } : null;
}

function describeDelivery({ shortfall, arrivalAtMs, arrivalAt }: Facts): Line | null {
  // The numeric time goes first; the date text is read only when that is not a finite number.
  const atMs = finiteNumber(arrivalAtMs) ?? parseTime(arrivalAt);
  if (atMs === null) return null;
  const resources = listShortResources(shortfall);
  const key = resources ? 'buildReason.marketDeliveryInTransitDetail' : 'buildReason.marketDeliveryInTransitArrival';
  return { key, values: { resources, time: formatDirectClock(atMs, Date.now()) } };
}

function listShortResources(shortfall: unknown): string {
  const entries = fieldsOf(shortfall);
  // Walks the fixed resource keys and not the facts, so the order stays the same and unknown keys
  // are left out.
  return LIVE_RESOURCE_KEYS.flatMap((resource) => {
    const missing = readMissingAmount(entries[resource]);
    // Rounded up so that a shortage of 0.2 counts as 1 and not as 0.
    return missing > 0 ? `${getResourceLabel(resource)} ${formatLiveAmount(Math.ceil(missing))}` : [];
  }).join(', ');
}

function readMissingAmount(entry: unknown): number {
  const required = finiteNumber(fieldsOf(entry).required);
  const available = finiteNumber(fieldsOf(entry).available);
  // An entry is either the missing amount itself or a pair: required 900 and available 650 give
  // 250. With half of the pair absent it counts as 0, and the resource is not listed.
  return finiteNumber(entry) ?? (required === null || available === null ? 0 : required - available);
}
