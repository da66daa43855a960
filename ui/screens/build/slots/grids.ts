/*
 * Shows the village centre and the resource fields as two grids of tiles, with one checkbox
 * filtering both. Starting it looks up the elements once and returns a function to be called on
 * each redraw. That function gathers status, stock and slot model, compares them with what was
 * last drawn and stops early when nothing differs and no awaited moment has come. Otherwise the
 * gathered sources become tile descriptors, gain their selected and hidden marks, and go to the
 * two row lists.
 */
import { getLanguage, translate } from '../../../i18n/translate.ts';
import { showText } from '../../../parts/draw.ts';
import { byId, inputById } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import type { BuildFrame } from '../frame.ts';
import { createSlotTimings } from './construction.ts';
import { describeUnusableStock, isDirectVillageCapitalUnknown } from './readiness.ts';
import { getDurableSlotReservationsForVillage } from './reservations.ts';
import type { SlotModel } from './slotModel.ts';
import { readDirectStock } from './stock.ts';
import { getFieldGridTileDescriptors, getSlotGridTileDescriptors, type TileSources } from './tiles.ts';
import type { SlotTileDescriptor } from './tileTypes.ts';
import { createBuildSlotTile, type ShownTile } from './tileView.ts';

export type GridsDeps = {
  slotModel: SlotModel;
  openSlot(tile: SlotTileDescriptor): void;
  /** The one whose panel or chooser is open. */
  selectedSlotId(): number | null;
};

/** A time of day loses its date as it comes nearer. */
const REDRAW_AFTER_MS = 60_000;

/** The village centre and the fields as tiles, with the filter over both. */
export function startSlotGrids(frame: BuildFrame, { slotModel, openSlot, selectedSlotId }: GridsDeps): () => void {
  const drawCentre = createGrid('buildPageSlotGrid');
  const drawFields = createGrid('buildDirectFieldGrid');
  const readyOnly = inputById('buildPageReadyFilterToggle');
  const noneReady = byId('buildPageReadyFilterEmpty');
  const stockNote = byId('buildPageReadyNote');
  const capitalHint = byId('buildDirectCapitalHint');
  const resolveTiming = createSlotTimings();
  // Null until the first draw, so the first call can't stop early.
  let drawn: { content: string; model: TileSources['model']; untilMs: number } | null = null;
  readyOnly.addEventListener('change', frame.redraw);

  return () => {
    const status = frame.page.status.current();
    const build = frame.build();
    const villageId = frame.villageId();
    const nowMs = Date.now();
    const model = slotModel.current();
    const stock = readDirectStock(status, villageId);
    const note = describeUnusableStock(stock, nowMs);
    const isCapitalUnknown =
      Boolean(model?.resourceFields.length) && isDirectVillageCapitalUnknown(status?.villages ?? [], villageId);
    showText(stockNote, villageId === null ? null : note);
    showText(capitalHint, isCapitalUnknown ? translate('buildReason.capitalUnknownHint') : null);

    const observedAt = build?.snapshotsByVillageId[villageId ?? '']?.snapshotAt ?? null;
    // Building counts as off only on an explicit false; a build status not yet there leaves it on.
    const context = villageId === null ? null : { villageId, observedAt, buildOff: build?.enabled === false };
    const facts = {
      state: frame.reconciledState(),
      reservations: getDurableSlotReservationsForVillage(build, villageId),
      stock: note === null && slotModel.isUpToDate() ? stock : null,
    };
    // Every poll brings new records, mostly of the same content.
    const content = JSON.stringify([facts, context, getLanguage(), selectedSlotId(), readyOnly.checked]);
    // The model is compared by identity instead of being serialised, since the slot model puts a
    // new object in place with each answer. The time check lets tiles change although no new data
    // came.
    if (drawn?.content === content && drawn.model === model && nowMs < drawn.untilMs) return;
    const tiles = drawTiles({
      ...facts,
      model,
      nowMs,
      timingOf: (slotId, slot) => context && resolveTiming(slotId, slot, context),
    });
    // At 12:00:00, with a countdown ending at 12:00:20 and a payable time of 12:30, the next
    // forced draw is due at 12:00:20; with neither it is due at 12:01:00. Moments already past are
    // left out, or this limit would lie behind the clock and each call would draw again.
    drawn = {
      content,
      model,
      untilMs: Math.min(nowMs + REDRAW_AFTER_MS, ...tiles.flatMap(timesOf).filter((atMs) => atMs > nowMs)),
    };
  };

  function drawTiles(sources: TileSources): ShownTile[] {
    const centre = getSlotGridTileDescriptors(sources).map(show);
    const fields = getFieldGridTileDescriptors(sources).map(show);
    const tiles = [...centre, ...fields];
    drawCentre(centre);
    drawFields(fields);
    // With the filter off no tile is hidden, so the note shows only when the filter leaves both
    // grids empty.
    showText(noneReady, tiles.every(({ isHidden }) => isHidden) ? translate('build.page.ready.filterEmpty') : null);
    return tiles;
  }

  function show(tile: SlotTileDescriptor): ShownTile {
    // The filter hides tiles with an estimated time too, not just those without readiness.
    return {
      ...tile,
      isSelected: tile.slotId === selectedSlotId(),
      isHidden: readyOnly.checked && tile.readiness !== 'ready',
    };
  }

  function createGrid(id: string) {
    return createRows<ShownTile>(byId(id), {
      keyOf: ({ slotId }) => String(slotId),
      createRow: (tile) => createBuildSlotTile(tile, openSlot),
    });
  }
}

/** The moments at which a tile reads otherwise though nothing new is known. */
function timesOf({ tag, timers, etaMs }: SlotTileDescriptor): number[] {
  return [etaMs, tag?.finishAtMs, ...timers.map(({ finishAtMs }) => finishAtMs)].flatMap((atMs) => atMs ?? []);
}
