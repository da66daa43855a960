/*
 * Builds a complete observation with one village, Oakford, that is active and has known stock.
 * Changes replace whole top-level fields, so a test that passes an account must give all its
 * values.
 */
import type { LiveStatusObservation } from './observation.ts';

/** A look at Oakford, of three villages, as a test needs it. */
export function observationOf(observedAt: string, changes: Partial<LiveStatusObservation> = {}): LiveStatusObservation {
  // Shared by the sidebar entry and the village, so id, name and coordinates agree.
  const oakford = { villageId: '1', name: 'Oakford', coordinates: { x: -12, y: 7 } };
  return {
    ok: true,
    reason: null,
    villageReason: null,
    observedAt,
    account: { gold: 100, silver: 200, tribe: { id: 3, name: 'Gauls' }, plusActive: true },
    activeVillageId: '1',
    sidebarVillages: [oakford],
    sidebarVillageSlots: { current: 1, max: 2 },
    accountVillageIds: ['1'],
    accountIsSitter: false,
    pageHost: 'ts1.practice.test',
    village: {
      ...oakford,
      observedAt,
      resources: { wood: 1, clay: 2, iron: 3, crop: 4 },
      freeCrop: 5,
      capacity: { warehouse: 800, granary: 800 },
      production: null,
      source: 'build',
    },
    ...changes,
  };
}
