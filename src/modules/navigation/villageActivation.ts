/*
 * Makes a village the active one for a worker and answers the configuration for that pass. The
 * steps run in a fixed order: switch, login check, observer, merge. A refusal at either of the
 * first two answers null, so the observer is told only of a page that shows the village and asks
 * for no login.
 */
import type { Config } from '../../config/config.ts';
import type { VillageRecord } from '../../config/village.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { GameSession } from '../session/gameSession.ts';
import type { VillageSwitchObserver } from '../villages/villageSwitchObserver.ts';
import type { SwitchVillage, VillageSwitch } from './villageSwitch.ts';

/** The configuration of one village's pass: the village's own settings over everybody's. */
export type VillageConfig = Omit<Config, keyof VillageRecord> &
  VillageRecord & {
    currentVillage: VillageRecord;
    villageSwitchReason: VillageSwitch['reason'];
  };

/** Null when the village could not be made the active one, or the game asks for a login. */
export type ActivateVillageForWorker = (
  page: GamePage,
  village: VillageRecord,
  workerName: string,
) => Promise<VillageConfig | null>;

export function createVillageActivation({
  config,
  session,
  switchVillage,
  observeAfterSwitch,
}: {
  config: Config;
  session: Pick<GameSession, 'detectAuthRequired'>;
  switchVillage: SwitchVillage;
  observeAfterSwitch: VillageSwitchObserver['observeAfterSwitch'];
}): ActivateVillageForWorker {
  return async function activateVillageForWorker(page, village, workerName) {
    console.log(`${workerName} | 🏘 ${village.name || village.id}`);
    const switchResult = await switchVillage(page, village.id);
    if (!switchResult.success) {
      const { reason, activeVillageId } = switchResult;
      console.warn(
        `${workerName} | Village switch failed: ${reason} (target ${village.id}, active ${activeVillageId ?? 'unknown'})`,
      );
      return null;
    }
    // Asked even after a successful switch, and answered with null without a warning, unlike a
    // failed switch.
    if (await session.detectAuthRequired(page)) return null;
    await observeAfterSwitch(page, { switchResult, workerName });
    // Later spreads win, so a key of the village replaces the shared one, even where its value is
    // undefined. The untouched record stays reachable as currentVillage.
    return { ...config, ...village, currentVillage: village, villageSwitchReason: switchResult.reason };
  };
}
