/*
 * Reads the active village from the game's pages into one snapshot: identity, fields, centre,
 * building queue, queue limits and storage capacities. The readers share a single snapshot object
 * and write their parts into it; a part that was read gets a time stamp, and a failure adds a
 * warning code and marks the whole incomplete. Normally both views are visited, which needs the
 * village's id first, and queue and limits follow once the page has stopped moving. With a single
 * view asked for, nothing navigates and the readers run side by side.
 */
import { readVillageRows } from '../../../game/frame.ts';
import { waitForDocument } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { nowIso } from '../../../utils/isoTime.ts';
import type { VillageViews } from '../../navigation/villageViews.ts';
import {
  type BuildingSnapshot,
  emptyBuildingSnapshot,
  OTHER_VILLAGE_VIEW,
  type SnapshotPart,
  type VillageView,
} from '../village/buildingSnapshot.ts';
import { oldestSnapshotPartAt } from '../village/snapshotParts.ts';
import { readDorf2SlotObservation } from './centreSlotReader.ts';
import { getTravianBuildQueue } from './gameQueueReader.ts';
import { currentVillageView } from './pageAddress.ts';
import { getVillageBuildQueueLimit, readConstructionQueueLimit } from './queueLimitReader.ts';
import { getEconomySnapshot } from './stockReader.ts';
import { RESOURCE_FIELD_ANCHOR_SELECTOR, readResourceFieldAnchorsInPage } from './village.page.ts';

/** Without the village's id the queue's limit is never proven. */
export type SnapshotVillageConfig = { id?: string | null; hasTravianPlus?: boolean };

/**
 * When `onlyView` is set, `finalView` has no effect.
 */
export type SnapshotOptions = {
  villageConfig: SnapshotVillageConfig;
  navigateToVillageView: VillageViews['navigateToVillageView'];
  /** Both views are read, this one last, and the page stays there. */
  finalView?: VillageView | null | undefined;
  /** Only this view is read, and only if it is on screen. */
  onlyView?: VillageView | null | undefined;
};

/** A snapshot while it is being read. */
type Reading = { page: GamePage; options: SnapshotOptions; snapshot: BuildingSnapshot };

/**
 * Both tables are keyed by view, so that the view being skipped picks its own code.
 */
const UNKNOWN_VILLAGE_WARNING = {
  resource: 'not-on-dorf1-resource-fields-skipped',
  building: 'dorf2-slots-skipped-unknown-village',
} as const;
const NAVIGATION_WARNING = { resource: 'dorf1-navigation-failed', building: 'dorf2-navigation-failed' } as const;

/** Reads the active village. What fails becomes a warning and makes the snapshot incomplete; the rest is still read. */
export async function getVillageBuildingSnapshot(page: GamePage, options: SnapshotOptions): Promise<BuildingSnapshot> {
  // `complete` starts as true and is only ever lowered, by `fail`.
  const snapshot = { ...emptyBuildingSnapshot(null, nowIso()), complete: true };
  const reading = { page, options, snapshot };
  if (options.onlyView) {
    await Promise.all([
      readIdentity(reading),
      readOnlyView(reading, options.onlyView),
      readQueue(reading),
      readLimits(reading),
    ]);
  } else {
    // The order counts: `walkViews` needs the id found by `readIdentity`, and the last two readers
    // would otherwise read a page that is being navigated away.
    await readIdentity(reading);
    await walkViews(reading);
    await Promise.all([readQueue(reading), readLimits(reading)]);
  }
  // `snapshotAt` becomes the time the reading ended, replacing the time it began. The age of the
  // oldest part is known only now that all stamps are set.
  return { ...snapshot, snapshotAt: nowIso(), oldestPartObservedAt: oldestSnapshotPartAt(snapshot.partsObservedAt) };
}

async function readIdentity({ page, snapshot }: Reading): Promise<void> {
  const villages = await readVillageRows(page).catch(() => []);
  const active = villages.find(({ isActive }) => isActive);
  snapshot.did = active?.villageId || null;
  snapshot.villageName = active?.name ?? null;
  // This adds a warning but does not lower `complete` itself. The missing id has its effect in
  // `walkViews`, which does not navigate without one.
  if (!snapshot.did) snapshot.warnings = ['active-village-not-detected', ...snapshot.warnings];
}

async function readOnlyView(reading: Reading, view: VillageView): Promise<void> {
  const shows = () => currentVillageView(reading.page) === view;
  const wasShown = shows();
  if (wasShown) await readView(reading, view);
  // The view is checked again after reading, since the page may have changed meanwhile. What was
  // read then stays in the snapshot, but the snapshot counts as incomplete.
  if (!wasShown || !shows()) fail(reading, 'snapshot-only-view-not-loaded');
}

async function walkViews(reading: Reading): Promise<void> {
  const { page, options } = reading;
  const { finalView } = options;
  const shows = (view: VillageView) => currentVillageView(page) === view;
  const startView = currentVillageView(page);
  // A wanted final view is put second: for 'building' the walk starts with 'resource'. Otherwise
  // the view on screen goes first, which saves one navigation; an unknown page starts with
  // 'resource'.
  const firstView = finalView ? OTHER_VILLAGE_VIEW[finalView] : (startView ?? 'resource');
  let hasMoved = false;
  for (const view of [firstView, OTHER_VILLAGE_VIEW[firstView]]) {
    if (!shows(view)) {
      const isKnown = reading.snapshot.did !== null;
      if (!isKnown || !(await moveTo(reading, view))) {
        fail(reading, (isKnown ? NAVIGATION_WARNING : UNKNOWN_VILLAGE_WARNING)[view]);
        // Skips this view only; the other one still gets its turn.
        continue;
      }
      hasMoved = true;
    }
    await readView(reading, view);
  }

  if (finalView) {
    // The final view was the last one of the loop, so it is only checked here and not navigated to
    // again.
    if (!shows(finalView)) fail(reading, 'snapshot-final-view-not-reached');
  } else if (hasMoved && startView && !shows(startView) && !(await moveTo(reading, startView))) {
    // Without a final view the page goes back to where it was: from 'building' the walk goes to
    // 'resource' and then returns to 'building'.
    fail(reading, 'snapshot-view-restore-failed');
  }
}

async function moveTo({ page, options, snapshot }: Reading, view: VillageView): Promise<boolean> {
  const moved = await options.navigateToVillageView(page, view, { expectedVillageId: snapshot.did }).catch(() => null);
  // A navigation that threw, one that was refused and one that ended on another view all count as
  // not moved.
  if (!moved?.ok || currentVillageView(page) !== view) return false;
  await waitForDocument(page);
  return true;
}

function readView(reading: Reading, view: VillageView): Promise<void> {
  return view === 'resource' ? readFields(reading) : readCentre(reading);
}

async function readFields(reading: Reading): Promise<void> {
  const { page, snapshot } = reading;
  const fields = await page.$$eval(RESOURCE_FIELD_ANCHOR_SELECTOR, readResourceFieldAnchorsInPage).catch(() => null);
  // No stamp is set on this path, so the part does not pass for observed.
  if (!fields) return fail(reading, 'resource-fields-read-failed');
  snapshot.resourceFields = fields;
  stamp(reading, 'resourceFields');
}

async function readCentre(reading: Reading): Promise<void> {
  const { ok, slots, complete, warnings, diagnostics } = await readDorf2SlotObservation(reading.page);
  reading.snapshot.mainBuildingSlots = slots;
  reading.snapshot.dorf2Diagnostics = diagnostics;
  // The stamp and completeness are decided separately: a reading can be stamped and still make the
  // snapshot incomplete with its warnings.
  if (ok) stamp(reading, 'mainBuildingSlots');
  if (!complete) fail(reading, ...warnings);
}

async function readQueue(reading: Reading): Promise<void> {
  const queue = await getTravianBuildQueue(reading.page);
  // Queue and count are kept even when the reading is incomplete; only the stamp is withheld.
  reading.snapshot.travianBuildQueue = queue;
  reading.snapshot.activeBuildCount = queue.activeCount;
  if (queue.complete) stamp(reading, 'travianBuildQueue');
  else fail(reading, ...queue.warnings);
}

async function readLimits(reading: Reading): Promise<void> {
  const { page, options, snapshot } = reading;
  const { villageConfig } = options;
  const [limit, stock] = await Promise.all([
    readConstructionQueueLimit(page, { expectedVillageId: villageConfig.id ?? null }),
    getEconomySnapshot(page).catch(() => null),
  ]);
  snapshot.constructionQueueLimit = limit;
  // The second reader is asked only when the first gave no limit. `constructionQueueLimit` keeps
  // the first answer as it was, while `buildQueueLimit` holds the number to use.
  snapshot.buildQueueLimit = limit.limit ?? (await getVillageBuildQueueLimit(page, villageConfig));
  // The limits are already stored by now, so a failed stock reading costs only the two capacities.
  if (!stock) return fail(reading, 'capacity-read-failed');
  snapshot.warehouseCapacity = stock.maxCapacity.warehouse;
  snapshot.granaryCapacity = stock.maxCapacity.granary;
}

function stamp({ snapshot }: Reading, part: SnapshotPart): void {
  snapshot.partsObservedAt = { ...snapshot.partsObservedAt, [part]: nowIso() };
}

function fail({ snapshot }: Reading, ...codes: string[]): void {
  snapshot.complete = false;
  // Warnings are read and replaced without an `await` between, so readers running side by side do
  // not lose each other's codes. A repeated code is kept once, at its first place.
  snapshot.warnings = [...new Set([...snapshot.warnings, ...codes])];
}
