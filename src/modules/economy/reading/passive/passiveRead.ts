/*
 * Builds one JavaScript expression that gathers all the data of a passive village read, and
 * describes its result. Reader functions are inserted as source text and called in the page, with
 * selectors and settings written in as JSON. A function embedded this way must be self-contained:
 * a reference to an import or a module constant would fail there.
 */
import { readStockBarInPage, type StockBarTexts, type VillageRow } from '../../../../game/frame.page.ts';
import { FRAME, MOVEMENTS, STOCK_BAR, VILLAGE_ROWS_EXPRESSION } from '../../../../game/frame.ts';
import { type AccountEvidence, readLiveStatusEvidenceInPage } from '../../../liveStatus/stockEvidence.page.ts';
import type { ResourceFieldEntry } from '../../village/buildingSnapshot.ts';
import {
  DORF2_SLOT_WRAPPER_SELECTOR,
  type Dorf2SlotDescriptor,
  readDorf2SlotDescriptorsInPage,
} from '../centreSlots.page.ts';
import {
  computeTravianBuildQueueDomResult,
  DRAWN_VIEWS,
  type GameBuildQueueDomResult,
  TRAVIAN_BUILD_QUEUE_SELECTOR,
} from '../gameQueue.page.ts';
import { type ProductionTable, readProductionPerHourInPage } from '../production.page.ts';
import { RESOURCE_FIELD_ANCHOR_SELECTOR, readResourceFieldAnchorsInPage } from '../village.page.ts';
import {
  type MovementsTable,
  readTroopMovementsInPage,
  readTroopsAtHomeInPage,
  type TroopsTable,
} from './troops.page.ts';

/**
 * Mirrors the keys of the expression below. That expression is a string, which the type checker
 * does not compare with this type, so both must be changed together.
 */
export type PassiveVillageRead = {
  /** When the document began to load, in milliseconds since 1970. */
  timeOrigin: number;
  /**
   * The address at the moment of the read, which may differ from the one seen before it.
   */
  href: string;
  villages: VillageRow[];
  queue: GameBuildQueueDomResult;
  fields: ResourceFieldEntry[];
  slots: Dorf2SlotDescriptor[];
  topBar: AccountEvidence;
  stockBar: StockBarTexts;
  troops: TroopsTable;
  movements: MovementsTable;
  production: ProductionTable;
};

/** The build module's own readers in one evaluation, so that all of them see the same state of the document. */
export const PASSIVE_VILLAGE_READ_EXPRESSION = `({
  timeOrigin: performance.timeOrigin,
  href: location.href,
  villages: ${VILLAGE_ROWS_EXPRESSION},
  queue: (${computeTravianBuildQueueDomResult})(${allMatchesOf(TRAVIAN_BUILD_QUEUE_SELECTOR)}, ${JSON.stringify(DRAWN_VIEWS)}),
  fields: (${readResourceFieldAnchorsInPage})(${allMatchesOf(RESOURCE_FIELD_ANCHOR_SELECTOR)}),
  slots: (${readDorf2SlotDescriptorsInPage})(${allMatchesOf(DORF2_SLOT_WRAPPER_SELECTOR)}),
  topBar: (${readLiveStatusEvidenceInPage})(${JSON.stringify(FRAME)}),
  stockBar: (${readStockBarInPage})(${JSON.stringify(STOCK_BAR)}),
  troops: (${readTroopsAtHomeInPage})(),
  movements: (${readTroopMovementsInPage})(${JSON.stringify(MOVEMENTS)}),
  production: (${readProductionPerHourInPage})(),
})`;

/**
 * Gives source text, not elements: `.buildingList` becomes
 * `[...document.querySelectorAll(".buildingList")]`. The spread is needed because the readers use
 * array methods such as `map`, and the JSON step escapes quotes within a selector.
 */
function allMatchesOf(selector: string): string {
  return `[...document.querySelectorAll(${JSON.stringify(selector)})]`;
}
