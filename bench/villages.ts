import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildSafeDefaultVillage } from '../src/modules/villages/defaultVillage.ts';
import type { VillageListObservation } from '../src/modules/villages/sidebarSet.ts';
import { createVillageReconciler } from '../src/modules/villages/villageReconciler.ts';
import { createVillageStore } from '../src/modules/villages/villageStore.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const IDS = Array.from({ length: 60 }, (_, index) => String(20_000 + index));
const LIMIT = { unit: 'ms', limit: 5 };
const WORLD = 'https://ts1.example.com';

const nameOf = (id: string) => `Village ${id}`;

/** What a look at the game page costs the village list, its file included. */
export async function bench(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-villages-'));
  const store = createVillageStore({ folder: () => folder, getSelectedGameWorldUrl: () => WORLD });
  const { observe } = createVillageReconciler({
    config: { villages: IDS.map((id) => buildSafeDefaultVillage(id, nameOf(id))) },
    store,
    isReady: () => true,
    forgetVillageData: () => ({ ok: true, reason: null }),
    canForgetVillages: () => true,
    onListChanged() {},
  });
  try {
    return [
      { name: `${IDS.length} villages, all changed`, value: medianMs((run) => observe(sidebar(run))), ...LIMIT },
      { name: `${IDS.length} villages, none changed`, value: medianMs(() => observe(sidebar(0))), ...LIMIT },
    ];
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Villages that lie elsewhere at every shift: a change that no log line tells of. */
function sidebar(shift: number): VillageListObservation {
  return {
    sidebarVillages: IDS.map((villageId, index) => ({
      villageId,
      name: nameOf(villageId),
      coordinates: { x: index, y: shift },
    })),
    activeVillageId: IDS[0] ?? null,
    sidebarVillageSlots: { current: IDS.length, max: IDS.length },
    accountVillageIds: IDS,
    accountIsSitter: false,
    pageHost: new URL(WORLD).host,
  };
}
