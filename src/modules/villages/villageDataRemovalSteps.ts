import type { Config } from '../../config/config.ts';
import type { StoreAnswer, VillageRemovalStep } from './villageDataRemoval.ts';

/** What keeps something of a village, as far as the module that does it exists. */
export type VillageDataStores = {
  /** Whether the shared workspace holds the attack protection and market settings, which are then not this device's. */
  isSharedSettingsActive?: () => boolean;
  config: Config;
  buildTaskStore?: {
    inspectScopedVillage(scope: VillageScope): StoreAnswer;
    forgetScopedVillage(scope: VillageScope): StoreAnswer;
  };
  militaryBuildingState?: {
    readAllBuildingStates(options: { serverUrl: string }): MilitaryAnswer;
    forgetVillageBuildingStates(villageId: string, options: { serverUrl: string }): MilitaryAnswer;
  };
  attackProtectionSettings?: {
    inspectAttackProtectionVillage(villageId: string): StoreAnswer;
    forgetAttackProtectionVillage(villageId: string, config: Config): StoreAnswer;
  };
  marketSettings?: {
    inspectMarketVillage(villageId: string): StoreAnswer;
    forgetMarketVillage(villageId: string, config: Config): StoreAnswer;
  };
  forgetVillageBuildingSnapshot?: (villageId: string) => StoreAnswer;
};

type VillageScope = { serverHost: string; villageId: string };
type MilitaryAnswer = { ok: boolean; error?: string | null };

/** Every store that keeps something of a village, in the order in which they drop it. */
export function buildVillageDataRemovalSteps({
  isSharedSettingsActive = () => false,
  config,
  buildTaskStore,
  militaryBuildingState,
  attackProtectionSettings,
  marketSettings,
  forgetVillageBuildingSnapshot,
}: VillageDataStores): VillageRemovalStep[] {
  const unlessShared = (ask: () => StoreAnswer) => (isSharedSettingsActive() ? { ok: true } : ask());

  const steps: (VillageRemovalStep | undefined)[] = [
    buildTaskStore && {
      store: 'build-tasks',
      inspect: ({ worldUrl, villageId }) => buildTaskStore.inspectScopedVillage({ serverHost: worldUrl, villageId }),
      drop: ({ worldUrl, villageId }) => buildTaskStore.forgetScopedVillage({ serverHost: worldUrl, villageId }),
    },
    militaryBuildingState && {
      store: 'military-state',
      inspect: ({ worldUrl }) => storeAnswer(militaryBuildingState.readAllBuildingStates({ serverUrl: worldUrl })),
      drop: ({ worldUrl, villageId }) =>
        storeAnswer(militaryBuildingState.forgetVillageBuildingStates(villageId, { serverUrl: worldUrl })),
    },
    attackProtectionSettings && {
      store: 'attack-protection',
      inspect: ({ villageId }) =>
        unlessShared(() => attackProtectionSettings.inspectAttackProtectionVillage(villageId)),
      drop: ({ villageId }) =>
        unlessShared(() => attackProtectionSettings.forgetAttackProtectionVillage(villageId, config)),
    },
    marketSettings && {
      store: 'market',
      inspect: ({ villageId }) => unlessShared(() => marketSettings.inspectMarketVillage(villageId)),
      drop: ({ villageId }) => unlessShared(() => marketSettings.forgetMarketVillage(villageId, config)),
    },
    forgetVillageBuildingSnapshot && {
      store: 'build-snapshot',
      drop: ({ villageId }) => forgetVillageBuildingSnapshot(villageId),
    },
  ];
  return steps.filter((step) => step !== undefined);
}

function storeAnswer({ ok, error }: MilitaryAnswer): StoreAnswer {
  return ok ? { ok } : { ok, reason: error || 'military-state-unreadable' };
}
