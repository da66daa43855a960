import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { VillageListObservation } from './sidebarSet.ts';
import { createVillageStore, type VillageStore } from './villageStore.ts';

export const WORLD = 'https://ts1.example.com';

/** A store in a folder of its own; the selected world can be changed. */
export function createTestStore(): VillageStore & { world: string | null } {
  const folder = mkdtempSync(join(tmpdir(), 'villages-'));
  const selection = { world: WORLD as string | null };
  const store = createVillageStore({ folder: () => folder, getSelectedGameWorldUrl: () => selection.world });
  return Object.assign(selection, store);
}

/** A look at the player's own page on the selected world, given as the names by id. */
export function sidebarOf(
  names: Record<string, string | null>,
  differences: Partial<VillageListObservation> = {},
): VillageListObservation {
  const ids = Object.keys(names);
  return {
    sidebarVillages: ids.map((villageId) => ({
      villageId,
      name: names[villageId] ?? null,
      coordinates: { x: Number(villageId), y: -Number(villageId) },
    })),
    activeVillageId: ids[0] ?? null,
    sidebarVillageSlots: { current: ids.length, max: 5 },
    accountVillageIds: ids,
    accountIsSitter: false,
    pageHost: 'ts1.example.com',
    ...differences,
  };
}
