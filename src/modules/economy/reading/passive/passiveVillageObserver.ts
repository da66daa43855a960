/*
 * Reads a village page that is already open, passes what it shows to the store and tells up to
 * three listeners. Address and world are checked first, then one evaluation with a time limit
 * fetches the data, which is interpreted and recorded. Each stage can end in a refusal instead of
 * an exception. The listeners have a fixed order: production before the store is asked, the
 * observation after its answer, and the recorded parts last.
 */
import { resolveServerKey } from '../../../../game/serverKey.ts';
import type { GamePage } from '../../../../utils/gamePage.ts';
import { inTime } from '../../../../utils/inTime.ts';
import { readOr } from '../../../../utils/readOr.ts';
import type { BuildingSnapshotStore } from '../../store/buildSnapshotStore.ts';
import type { PassivePart } from '../../store/passiveSnapshotMerge.ts';
import { BUILD_OWN_SOURCES, type PassiveFreshRecord } from '../../store/storedBuildingSnapshot.ts';
import type { VillageView } from '../../village/buildingSnapshot.ts';
import type { ProductionPerHour } from '../../village/stock.ts';
import { serverKeyOf, villageViewOf } from '../pageAddress.ts';
import { interpretPassiveVillageRead } from './interpretPassiveRead.ts';
import { PASSIVE_VILLAGE_READ_EXPRESSION, type PassiveVillageRead } from './passiveRead.ts';
import { type PassiveRefusal, PASSIVE_OBSERVATION_REASON as REASON } from './passiveRefusal.ts';

/** Reads a village view that another module has loaded, without touching it. */
export type PassiveVillageObserver = {
  /** Called under that module's page lock; never fails. */
  observe(page: ObservedPage | null, options: { source: string }): Promise<PassiveObservationResult>;
};

export type PassiveVillageObserverDeps = {
  getSelectedGameWorldUrl(): string | null;
  recordObservation: BuildingSnapshotStore['recordPassiveVillageObservation'];
  /** The resource view showed its production, whatever the store makes of the rest. */
  onProduction(event: PassiveProductionEvent): void;
  /** Also told of a read that brings the store nothing new. */
  onObserved(event: PassiveObservedEvent): void;
  /** Another module's read brought something that may concern the build worker. */
  onRecorded(event: PassiveRecordedEvent): void;
  /**
   * In milliseconds; 1500 apply when it is absent.
   */
  timeoutMs?: number;
};

type PassiveObservationResult =
  | { ok: true; villageId: string; view: VillageView; parts: PassivePart[]; observedAt: string; notified?: false }
  | PassiveRefusal;

export type PassiveProductionEvent = Sighting & { production: ProductionPerHour };

/**
 * The parts here are already without those that are for the screen only.
 */
type PassiveRecordedEvent = Sighting & { parts: PassivePart[] };

type PassiveObservedEvent = {
  serverKey: string;
  villageId: string;
  view: VillageView;
  source: string;
  timeOrigin: number;
  fresh: PassiveFreshRecord;
  production: ProductionPerHour | null;
};

/**
 * `observedAt` is the load time of the document, not the moment of the observation.
 */
type Sighting = { serverHost: string; villageId: string; source: string; observedAt: string };
type ObservedPage = Pick<GamePage, 'url' | 'evaluate'>;

const PASSIVE_READ_TIMEOUT_MS = 1_500;
/** These never wake the build worker. */
const SCREEN_ONLY_PARTS: readonly PassivePart[] = ['movements'];

export function createPassiveVillageObserver(deps: PassiveVillageObserverDeps): PassiveVillageObserver {
  // The functions are taken out of `deps` and called without it, so an implementation must not
  // depend on `this`.
  const { getSelectedGameWorldUrl, recordObservation, onProduction, onObserved, onRecorded } = deps;

  async function observe(page: ObservedPage, source: string): Promise<PassiveObservationResult> {
    // An address that throws is treated like an empty one.
    const url = readOr(() => page.url(), '');
    if (!url) return { ok: false, reason: REASON.PAGE_URL_UNREADABLE };
    const view = villageViewOf(url);
    if (!view) return { ok: false, reason: REASON.NOT_A_VILLAGE_VIEW };
    const serverHost = getSelectedGameWorldUrl();
    if (!serverHost) return { ok: false, reason: REASON.WORLD_NOT_SELECTED };
    const serverKey = resolveServerKey(serverHost);
    // Comes before the evaluation, so no data are read from a page of another world.
    if (serverKeyOf(url) !== serverKey) return { ok: false, reason: REASON.WORLD_MISMATCH };

    const raw = await readWithSoftTimeout(page, deps.timeoutMs ?? PASSIVE_READ_TIMEOUT_MS);
    // A string is the reason for a refusal; a successful read is an object.
    if (typeof raw === 'string') return { ok: false, reason: raw };
    const read = interpretPassiveVillageRead(raw, { view, serverKey });
    if (!read.ok) return read;
    const { villageId, production, fresh } = read;
    const sighting = { serverHost, villageId, source, observedAt: fresh.documentAt };
    // Comes before the recording, so production gets through even when the store refuses the rest.
    if (production) tell(onProduction, { ...sighting, production });

    const { recorded, reason, parts } = recordObservation(villageId, fresh, { view, source, serverKey });
    // The store's "not recorded" has two meanings. Nothing new is a valid observation and goes on
    // to `onObserved`; any other reason ends here, and that listener is not told.
    if (!recorded && reason !== REASON.NOTHING_NEW)
      return { ok: false, reason: REASON.RECORD_REFUSED, villageId, view };
    tell(onObserved, { serverKey, villageId, view, source, timeOrigin: raw.timeOrigin, fresh, production });
    // The result is a refusal although `onObserved` has been told, so callers must look at the
    // reason to tell this from a failure.
    if (!recorded) return { ok: false, reason: REASON.NOTHING_NEW, villageId, view };

    const result = { ok: true, villageId, view, parts, observedAt: fresh.documentAt } as const;
    const wakeParts = parts.filter((part) => !SCREEN_ONLY_PARTS.includes(part));
    // Parts of just `movements` leave `wakeParts` empty, so the result is a success without a call
    // to `onRecorded`. The build module's own sources never trigger that call either.
    if (BUILD_OWN_SOURCES.has(source) || wakeParts.length === 0) return result;
    return tell(onRecorded, { ...sighting, parts: wakeParts }) ? result : { ...result, notified: false };
  }

  return {
    async observe(page, { source }) {
      if (!page) return { ok: false, reason: REASON.NO_PAGE };
      // The inner function is async, so what the store or the world lookup throws arrives here as
      // a rejection and becomes a refusal.
      return observe(page, source).catch((): PassiveRefusal => ({ ok: false, reason: REASON.OBSERVER_FAILED }));
    },
  };
}

async function readWithSoftTimeout(page: ObservedPage, limitMs: number) {
  // Created once per call and compared by identity below, so a timeout is told from an error of
  // the page whatever that error's text is.
  const late = new Error('The page did not answer in time.');
  try {
    const answer = page.evaluate<PassiveVillageRead | null>(PASSIVE_VILLAGE_READ_EXPRESSION);
    // An evaluation that answers null counts as failed, not as an empty village.
    return (await inTime(answer, limitMs, () => late)) ?? REASON.READ_FAILED;
  } catch (error) {
    return error === late ? REASON.READ_TIMEOUT : REASON.READ_FAILED;
  }
}

/** False when the listener threw. */
function tell<Event>(listener: (event: Event) => void, event: Event): boolean {
  // The listener's own return value is dropped. Containing its exception here keeps one failing
  // listener from stopping the steps after it.
  return readOr(() => {
    listener(event);
    return true;
  }, false);
}
