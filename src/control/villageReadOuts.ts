import type { RuntimeState } from '../application/runtimeState.ts';
import type { Config } from '../config/config.ts';
import { resolveCapitalReadiness } from '../modules/villages/capital.ts';

type TelemetryVillage = {
  villageId: string;
  x: number | null;
  y: number | null;
  /** Only while it is known which village is the capital. */
  capital?: boolean;
};

/** As far as it is asked here. The amount is null for attacks that are seen and not yet counted. */
export type AttackScan = {
  complete: boolean;
  reportedVillages: readonly { villageId: string | null; incomingAttacksAmount: number | null }[];
};

/** The account's villages, as reports name them. */
export type VillageReadOuts = {
  getTelemetryVillageList(): TelemetryVillage[];
  getTelemetryUnderAttackByVillage(): Record<string, boolean>;
  readConfigVillageName(villageId: string): string | null;
};

export type VillageReadOutsDeps = {
  config: Pick<Config, 'villages'>;
  runtimeState: Pick<RuntimeState, 'isVillagesReady'>;
  /** The last one; null before the first. */
  getAttackScan: () => AttackScan | null;
};

export function createVillageReadOuts({ config, runtimeState, getAttackScan }: VillageReadOutsDeps): VillageReadOuts {
  return {
    getTelemetryVillageList() {
      const capital = resolveCapitalReadiness({
        villagesReady: runtimeState.isVillagesReady(),
        villages: config.villages,
      });
      return config.villages
        .filter(({ availableInSidebar }) => availableInSidebar !== false)
        .map(({ id, x, y }) => ({ villageId: id, x, y, ...(capital.ready && { capital: id === capital.did }) }));
    },
    getTelemetryUnderAttackByVillage() {
      const scan = getAttackScan();
      const underAttack: Record<string, boolean> = {};
      for (const { villageId, incomingAttacksAmount } of scan?.complete ? scan.reportedVillages : []) {
        if (villageId) underAttack[villageId] = incomingAttacksAmount !== 0;
      }
      return underAttack;
    },
    readConfigVillageName: (villageId) => config.villages.find(({ id }) => id === villageId)?.name.trim() || null,
  };
}
