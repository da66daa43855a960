import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { NpcExchangeStatus } from '../../src/control/npcExchangeReadOut.ts';
import type { NpcSettings } from '../../src/modules/npcExchange/settings/npcSettingsFields.ts';
import type { PreviewVillage } from './villages.ts';

const MINUTE = 60_000;

/** Off, before the villages are known. */
export const IDLE_NPC: NpcExchangeStatus = {
  manual: {
    enabled: true,
    mode: 'live',
    capitalVillageDid: null,
    capitalVillageName: null,
    running: false,
    status: 'villages-not-ready',
    lastResult: null,
  },
  automatic: {
    enabled: true,
    mode: 'live',
    autoEnabled: false,
    running: false,
    selectedIntervalMinutes: null,
    scheduleMode: null,
    nextCheckReason: null,
    forecastAt: null,
    basedOnObservedAt: null,
    lastStartedAt: null,
    lastCompletedAt: null,
    nextCheckAt: null,
    secondsUntilNextCheck: null,
    lastStatus: null,
    lastResult: null,
    checkIntervalMinutesRange: { min: 20, max: 40 },
    minimumCropToExchange: 5_000,
    cropFillPercentToExchange: 80,
    dailyMaxSpendGold: null,
    spentToday: 0,
    remainingToday: null,
    dailyLimitReached: false,
  },
};

/** Two exchanges today, and the third is forecast. */
export function npcSection(villages: readonly PreviewVillage[], now: number): NpcExchangeStatus {
  const capital = villages.find(({ isCapital }) => isCapital);
  return {
    manual: {
      ...IDLE_NPC.manual,
      capitalVillageDid: capital?.id ?? null,
      capitalVillageName: capital?.name ?? null,
      status: capital ? 'ready' : 'capital-not-found',
    },
    automatic: {
      ...IDLE_NPC.automatic,
      autoEnabled: true,
      scheduleMode: 'smart',
      nextCheckReason: 'forecast',
      forecastAt: now + 31 * MINUTE,
      nextCheckAt: now + 31.3 * MINUTE,
      lastCompletedAt: now - 142 * MINUTE,
      lastStatus: 'executed',
      dailyMaxSpendGold: 15,
      spentToday: 6,
      remainingToday: 9,
    },
  };
}

export function createNpcSettingsPreview({
  automatic,
}: NpcExchangeStatus): Pick<CommandTargets, `${'get' | 'set' | 'reset'}NpcSettings`> {
  const first: NpcSettings = {
    dailyMaxSpendGold: automatic.dailyMaxSpendGold,
    checkIntervalMinMinutes: automatic.checkIntervalMinutesRange.min,
    checkIntervalMaxMinutes: automatic.checkIntervalMinutesRange.max,
    minimumCropToExchange: automatic.minimumCropToExchange,
    cropFillPercentToExchange: automatic.cropFillPercentToExchange,
    distributionMode: 'ratio',
    ratioWeights: { lumber: 1, clay: 1, iron: 1, crop: 0 },
    exactTargets: { lumber: 20_000, clay: 24_000, iron: 16_000, crop: 0 },
    scheduleMode: 'smart',
  };
  let settings = first;
  const keep = (next: NpcSettings) => {
    settings = next;
    return { success: true, settings } as const;
  };
  return {
    getNpcSettings: () => keep(settings),
    setNpcSettings: (patch) => keep({ ...settings, ...patch }),
    resetNpcSettings: () => keep(first),
  };
}
