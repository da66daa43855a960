import type { GamePage } from '../utils/gamePage.ts';
import { pollUntil } from '../utils/pollUntil.ts';
import { eachResource, type PerResource } from '../utils/resources.ts';
import {
  readDocumentIdentityInPage,
  readStockBarInPage,
  readVillageRowsInPage,
  type StockBarTexts,
} from './frame.page.ts';
import { parseAmount, parseTravianAmount } from './texts.ts';

const VILLAGE = ':is(.villageList, #sidebarBoxVillageList) .listEntry.village';

/** What stands around every page of the game. */
export const FRAME = {
  header: '#navigation',
  headerLink: '#navigation a',
  /** The round buttons to the two village views. */
  viewButton: '#navigation a.village',
  gold: '.ajaxReplaceableGoldAmount',
  silver: '.ajaxReplaceableSilverAmount',
  villageListBox: '#sidebarBoxVillageList',
  village: `${VILLAGE}[data-did]`,
  activeVillage: `${VILLAGE}.active[data-did]`,
  /** Holds the active village's name and the quick links to its buildings. */
  activeVillageBox: '#sidebarBoxActiveVillage',
  playerName: '.playerName',
  /** The call in the script that brings the data of the player and his villages. */
  villagesCall: 'VillageBoxes.render(',
} as const;

/** Where the game writes a place on the map, in whatever list. */
export const COORDINATES = { x: '.coordinateX', y: '.coordinateY' } as const;

const VILLAGE_ROW = {
  row: FRAME.village,
  name: ['.iconAndNameWrapper .name', '.name'],
  ...COORDINATES,
  grid: '.coordinatesGrid',
} as const;

/** Reads the village list, for those who read more in the same look. */
export const VILLAGE_ROWS_EXPRESSION = `(${readVillageRowsInPage})(${JSON.stringify(VILLAGE_ROW)})`;

export const villageEntry = (villageId: string): string => `${VILLAGE}[data-did="${villageId}"]`;

export const STOCK_BAR = {
  bar: '#stockBar',
  amounts: {
    wood: ['#l1', '#stockBarResource1 .value', '#stockBarResource1'],
    clay: ['#l2', '#stockBarResource2 .value', '#stockBarResource2'],
    iron: ['#l3', '#stockBarResource3 .value', '#stockBarResource3'],
    crop: ['#l4', '#stockBarResource4 .value', '#stockBarResource4'],
  },
  warehouse: capacityPlaces('warehouse', '#stockBarWarehouse'),
  granary: capacityPlaces('granary', '#stockBarGranary'),
  freeCrop: '#stockBarFreeCrop',
} as const;

/** What the resource view and the village centre draw. */
export const VILLAGE_PARTS = {
  fields: '#resourceFieldContainer',
  field: '.resourceField',
  buildingSlot: '.buildingSlot',
} as const;

/** The game marks an empty slot with this class, on the slot itself or on its link. */
export const EMPTY_SLOT_CLASS = 'emptyBuildingSlot';

/** The resource view's table of troops on their way; `kind` and `count` stand in its rows. */
export const MOVEMENTS = { table: 'table#movements', kind: 'td.typ', count: '.mov' } as const;

/** The header's buttons to the two village views, and where they lead. */
export const VILLAGE_VIEWS = {
  resource: {
    selector: '#navigation a.village.resourceView',
    requiredClasses: ['village', 'resourceView'],
    href: /(^|\/)dorf1\.php(\?|$)/,
    urlFragment: 'dorf1.php',
    content: VILLAGE_PARTS.fields,
  },
  building: {
    selector: '#navigation a.village.buildingView',
    requiredClasses: ['village', 'buildingView'],
    href: /(^|\/)dorf2\.php(\?|$)/,
    urlFragment: 'dorf2.php',
    content: VILLAGE_PARTS.buildingSlot,
  },
} as const;

export type VillageViewKey = keyof typeof VILLAGE_VIEWS;

/** What the active village holds and can hold; null for what can't be read. */
export type StockBar = {
  isThere: boolean;
  /** A starving village may owe crop. */
  amounts: PerResource<number | null>;
  warehouse: number | null;
  granary: number | null;
  /** May be below 0. */
  freeCrop: number | null;
};

const MARK_WAIT = { timeoutMs: 5_000, pauseMs: [100, 200] } as const;

/** Fails when the page does not answer. */
export async function readStockBar(page: Pick<GamePage, 'evaluate'>): Promise<StockBar> {
  return stockBarOf(await page.evaluate(readStockBarInPage, STOCK_BAR));
}

export function stockBarOf(texts: StockBarTexts): StockBar {
  return {
    isThere: texts.isThere,
    amounts: eachResource((key) => parseTravianAmount(texts.amounts[key])),
    warehouse: parseAmount(texts.warehouse) || null,
    granary: parseAmount(texts.granary) || null,
    freeCrop: parseTravianAmount(texts.freeCrop),
  };
}

/** The account's villages in the order of the sidebar; fails when the page does not answer. */
export const readVillageRows = (page: GamePage) => page.evaluate(readVillageRowsInPage, VILLAGE_ROW);

/** Fails when the page does not answer. */
export const readDocumentIdentity = (page: GamePage) => page.evaluate(readDocumentIdentityInPage, FRAME.village);

/** The village that the sidebar marks as active; null when the page does not say. */
export function readActiveVillageId(page: GamePage): Promise<string | null> {
  return page.$$eval(FRAME.activeVillage, ([row]) => row?.getAttribute('data-did') ?? null).catch(() => null);
}

/** Waits for the mark: the game can fill its list a moment after the page. */
export function awaitActiveVillageId(page: GamePage, read = readActiveVillageId): Promise<string | null> {
  return pollUntil(
    () => read(page),
    (id) => id !== null,
    MARK_WAIT,
  );
}

function capacityPlaces(name: string, id: string): string[] {
  return [
    `#stockBar .${name} > .capacity .value`,
    `${id} .capacity .value`,
    `${id} .value`,
    id,
    `.${name} .capacity .value`,
    `.${name}Capacity`,
  ];
}
