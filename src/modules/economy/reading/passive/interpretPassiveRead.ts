/*
 * Turns one raw page read into a record for the store, or into a refusal. The checks come first:
 * the document must still show the expected view and world, have a usable load time and name an
 * active village that its own script does not contradict. After that the parts are read
 * independently, and one that cannot be proven is left out or null without failing the rest. Slots
 * and queue go through the same parsers as the direct readers use.
 */
import { stockBarOf } from '../../../../game/frame.ts';
import { parseAmount } from '../../../../game/texts.ts';
import { toIso } from '../../../../utils/isoTime.ts';
import type { PassiveFreshRecord, QueueFacts } from '../../store/storedBuildingSnapshot.ts';
import type { VillageView } from '../../village/buildingSnapshot.ts';
import {
  CONSTRUCTION_QUEUE_LIMIT_UNKNOWN_REASON,
  type ConstructionQueueLimit,
  readOwnPlayerQueueFacts,
  readOwnPlayerVillageId,
  resolveConstructionQueueLimit,
} from '../../village/constructionQueueLimit.ts';
import type { ProductionPerHour } from '../../village/stock.ts';
import { buildDorf2SlotSnapshot } from '../centreSlotScan.ts';
import { buildTravianBuildQueueSnapshot } from '../gameQueueReader.ts';
import { serverKeyOf, villageViewOf } from '../pageAddress.ts';
import { parseProductionPerHour } from '../production.ts';
import { allFourAmounts } from '../stockReader.ts';
import type { PassiveVillageRead } from './passiveRead.ts';
import { type PassiveRefusal, PASSIVE_OBSERVATION_REASON as REASON } from './passiveRefusal.ts';
import { readTroopMovements, readTroopsAtHome } from './troops.ts';

export type InterpretedRead = {
  /**
   * Production travels beside the record, not in it, because the caller reports it separately.
   */
  ok: true;
  villageId: string;
  production: ProductionPerHour | null;
  fresh: PassiveFreshRecord;
};

/**
 * Stands for a queue that was not proven. The capacities are dropped together with it, even if the
 * stock bar was readable.
 */
const NO_QUEUE: QueueFacts = {
  travianBuildQueue: null,
  activeBuildCount: null,
  constructionQueueLimit: null,
  warehouseCapacity: null,
  granaryCapacity: null,
};

/** View and world are those that the address named before the read. */
export function interpretPassiveVillageRead(
  raw: PassiveVillageRead,
  { view, serverKey }: { view: VillageView; serverKey: string },
): InterpretedRead | PassiveRefusal {
  const { href, timeOrigin, villages, topBar, stockBar } = raw;
  if (!href) return { ok: false, reason: REASON.READ_FAILED };
  // The page can navigate between the first look at its address and the evaluation. This address
  // was taken together with the data, so it shows which document the data came from.
  if (villageViewOf(href) !== view || serverKeyOf(href) !== serverKey) {
    return { ok: false, reason: REASON.DOCUMENT_CHANGED };
  }
  // Zero, negative and non-finite times are refused before they can be turned into a date.
  if (!Number.isFinite(timeOrigin) || timeOrigin <= 0) return { ok: false, reason: REASON.DOCUMENT_TIME_INVALID };
  const active = villages.find(({ isActive }) => isActive);
  if (!active?.villageId) return { ok: false, reason: REASON.VILLAGE_NOT_DETECTED };
  const { villageId, name: villageName } = active;
  // A second source for the village id. A differing id refuses the read, while null is tolerated
  // and only leaves the queue limit unknown.
  const pageVillageId = readOwnPlayerVillageId(topBar.villageBoxesScript);
  if (pageVillageId !== null && pageVillageId !== villageId) {
    return { ok: false, reason: REASON.VILLAGE_MISMATCH, villageId, pageVillageId };
  }

  const isResourceView = view === 'resource';
  // The recorded time is when the document began to load, not when it was read, so a page that has
  // long been open does not pass for fresh. Fractions of a millisecond are cut off: 1000.7 becomes
  // 1000.
  const fresh: PassiveFreshRecord = {
    did: villageId,
    villageName,
    documentAt: toIso(Math.floor(timeOrigin)),
    ...readViewPart(raw, view),
    ...readQueueFacts(raw, readQueueLimit(topBar.villageBoxesScript, pageVillageId)),
    stock: stockBar.isThere ? allFourAmounts((key) => parseAmount(stockBar.amounts[key])) : null,
    troopsAtHome: isResourceView ? readTroopsAtHome(raw.troops) : null,
    movements: isResourceView ? readTroopMovements(raw.movements) : null,
  };
  return { ok: true, villageId, production: isResourceView ? parseProductionPerHour(raw.production) : null, fresh };
}

/**
 * An unproven part gives an empty object, so spreading it adds no key at all instead of a null
 * value.
 */
function readViewPart({ queue, fields, slots }: PassiveVillageRead, view: VillageView): Partial<PassiveFreshRecord> {
  // `pageReady` comes from the queue reader but serves here as proof that the view has been drawn.
  if (view === 'resource') return queue.pageReady && fields.length > 0 ? { resourceFields: fields } : {};
  const scan = buildDorf2SlotSnapshot(slots);
  return scan.complete ? { mainBuildingSlots: scan.slots, dorf2Diagnostics: null } : {};
}

/**
 * All or nothing: an incomplete queue yields none of these facts.
 */
function readQueueFacts({ queue, stockBar }: PassiveVillageRead, limit: ConstructionQueueLimit): QueueFacts {
  const travianBuildQueue = buildTravianBuildQueueSnapshot(queue);
  if (!travianBuildQueue.complete) return NO_QUEUE;
  const { warehouse, granary } = stockBarOf(stockBar);
  return {
    travianBuildQueue,
    activeBuildCount: travianBuildQueue.activeCount,
    constructionQueueLimit: limit,
    warehouseCapacity: warehouse,
    granaryCapacity: granary,
  };
}

/**
 * Without a village id in the script its facts cannot be tied to this village, so they are not
 * read and the limit is resolved from unknown values.
 */
function readQueueLimit(script: string | null, pageVillageId: string | null): ConstructionQueueLimit {
  return resolveConstructionQueueLimit(
    pageVillageId === null
      ? { tribeId: null, plusActive: null, unknownReason: CONSTRUCTION_QUEUE_LIMIT_UNKNOWN_REASON.VILLAGE_MISMATCH }
      : readOwnPlayerQueueFacts(script, { expectedVillageId: pageVillageId }),
  );
}
