import { militaryDefaults } from '../../src/config/military.ts';
import { createMilitaryEditorDataCommand, type MilitaryEditorData } from '../../src/control/militaryEditorData.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { MilitaryBuildingStateEntry } from '../../src/modules/military/state/buildingState.ts';
import type { TrainingBuildingView, VillageSettingsView } from '../../src/modules/villages/villageSettingsView.ts';

const MINUTE = 60_000;

const entry = (
  type: TrainingBuildingView['type'],
  buildingId: string,
  more: Partial<TrainingBuildingView>,
): TrainingBuildingView => ({
  type,
  buildingId,
  enabled: true,
  unitId: '1',
  label: '',
  amountMode: 'fixed',
  amountPerOrder: null,
  amountPercent: null,
  ...more,
});

/** The first village shares its stock between two buildings, the second holds one entry too many. */
export function villageMilitary(index: number): VillageSettingsView['military'] {
  const barracks = entry('barracks', '19', {});
  const stable = entry('stable', '20', { unitId: '4', targetQueueSeconds: 9_000, amountPerOrder: 40 });
  const resourceShares = { 'barracks:19': 60, 'stable:20': 40 };
  if (index === 0) return { enabled: true, mode: 'live', trainingBuildings: [barracks, stable], resourceShares };
  if (index % 3 === 2) return { enabled: false, mode: 'dry-run', trainingBuildings: [] };
  const extras = index === 1 ? [entry('barracks', '22', { unitId: '2' })] : [];
  return { enabled: true, mode: index === 1 ? 'dry-run' : 'live', trainingBuildings: [barracks, ...extras] };
}

/** Where all goes wrong, the stables are paused. */
export function militaryEditorData({ villages, bot, generatedAt }: StatusSnapshot): MilitaryEditorData {
  const iso = (minutes: number) => new Date(generatedAt + minutes * MINUTE).toISOString();
  const stateOf = (type: string, village: number): MilitaryBuildingStateEntry => {
    if (type === 'stable' && bot.state === 'error') {
      return { failedVisits: 2, pausedAt: iso(-48), pauseReason: 'order-not-confirmed', schedule: null };
    }
    const times = { needVisitAt: iso(22 + village), observedAt: iso(-9), queueEndAt: iso(231 + village) };
    const schedule = { ...times, reason: type === 'stable' ? 'resources' : 'queue', fillable: true };
    return { failedVisits: 0, pausedAt: null, pauseReason: null, schedule };
  };
  const states = villages.flatMap(({ id, military }, index) =>
    military.trainingBuildings.map(
      ({ type, buildingId }) => [`${id}|${type}|${buildingId}`, stateOf(type, index)] as const,
    ),
  );
  return createMilitaryEditorDataCommand({
    config: militaryDefaults(),
    readAllBuildingStates: () =>
      villages.length > 0
        ? { ok: true, buildings: Object.fromEntries(states) }
        : { ok: false, error: 'military-state-world-not-selected', buildings: null },
    getSeenTribeId: () => null,
    getStoredTribeId: () => null,
  })();
}
