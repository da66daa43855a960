/*
 * Supplies a home village, the default oasis settings and a ready-made state of the map for tests.
 * The state is built with the same functions that record real observations, so it has the shape
 * they give it.
 */
import { localDayKey } from '../../../utils/localDay.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import { HERO_DEFAULTS } from '../settings/heroSettingsTypes.ts';
import { NOON } from '../state/hero.fixture.ts';
import { DISCOVERY_SHAPE, OASES_SHAPE } from '../state/stateShapes.ts';
import type { MapKnowledge } from './mapJournal.ts';
import { withOasis, withTile } from './oasisRegistry.ts';

export const HOME = { id: '1', name: 'Home', x: 0, y: 0, isCapital: true };
export const OASIS_SETTINGS = HERO_DEFAULTS.features.oases;

/** What is known after these readings, with so much spent today. */
export function knowing(readings: readonly TileObservation[] = [], { moves = 0, clicks = 0 } = {}): MapKnowledge {
  // The counters carry the day of `NOON`, so they count as spent only for code that is asked about
  // that same day.
  const day = localDayKey(NOON);
  const known: MapKnowledge = {
    oasesState: OASES_SHAPE.empty(),
    discovery: { ...DISCOVERY_SHAPE.empty(), moves: { day, count: moves }, clicks: { day, count: clicks } },
  };
  // Readings are entered in the order given, so a later one of the same tile is merged over the
  // earlier.
  for (const seen of readings) {
    known.oasesState = withOasis(known.oasesState, seen, { scanVillage: HOME });
    known.discovery = withTile(known.discovery, { ...seen, checkedAt: seen.observedAt, source: seen.sourceCode });
  }
  return known;
}
