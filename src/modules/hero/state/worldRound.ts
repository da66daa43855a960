import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { hostOf } from '../../../game/addresses.ts';
import { folderKey, resolveServerKey } from '../../../game/serverKey.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { asFilledText } from '../../../utils/readers.ts';
import type { SelectedWorldStore } from '../../session/selectedWorld.ts';
import { createJsonStore } from '../../storage/jsonStore.ts';
import { replaceFile } from '../../storage/replaceFile.ts';
import { heroLog } from '../heroLog.ts';
import type { HeroSettingsStore } from '../settings/heroSettings.ts';
import { HERO_MODE } from '../settings/heroSettingsTypes.ts';

export type WorldRoundDeps = {
  heroRoot: () => string;
  selectedWorld: Pick<SelectedWorldStore, 'getSelectedWorld' | 'getSelectedGameWorldUrl'>;
  settings: Pick<HeroSettingsStore, 'loadHeroSettings' | 'saveHeroMode'>;
};

export type RoundChange = {
  leaveOldRound(): void;
  /** For a round that is known by its villages alone. */
  disarm(): void;
};

const ROUND_FILE_NAME = 'round.json';

/**
 * The hero is armed for an address, and his files go by it, but it outlives its round. In a new one he is disarmed and
 * begins without files; the old round's are kept beside them, and come back with it.
 */
export function createRoundChange({ heroRoot, selectedWorld, settings }: WorldRoundDeps): RoundChange {
  return {
    leaveOldRound() {
      const worldUrl = selectedWorld.getSelectedGameWorldUrl();
      const { wuid } = selectedWorld.getSelectedWorld();
      // A world that was chosen by its address has no name of its own, and its host names no round.
      if (!worldUrl || !wuid || wuid === hostOf(worldUrl)) return;
      try {
        enterRound(resolveServerKey(worldUrl), wuid);
      } catch (error) {
        heroLog.warn(`the files of an earlier round could not be put aside (${safeErrorMessage(error)})`);
      }
    },
    disarm: () => disarmAt(resolveServerKey(selectedWorld.getSelectedGameWorldUrl())),
  };

  function disarmAt(serverKey: string): void {
    const { liveArmedServerKey } = settings.loadHeroSettings().settings;
    if (liveArmedServerKey !== serverKey) return;
    const { ok } = settings.saveHeroMode(HERO_MODE.DRY_RUN);
    if (ok) heroLog.info(`another round at ${serverKey}: dry run`);
    else heroLog.warn(`another round at ${serverKey}, but the dry run could not be saved: he still acts live`);
  }

  function enterRound(serverKey: string, wuid: string): void {
    const folder = join(heroRoot(), serverKey);
    const keptFolder = (round: string) => `${folder}@${folderKey(round, 'unknown-round')}`;
    const file = createJsonStore({
      folder: () => folder,
      fileName: ROUND_FILE_NAME,
      label: 'HERO ROUND',
      content: 'round of the game world',
    });
    const known = asFilledText(file.load().wuid);
    if (known === wuid) return;
    if (known) {
      disarmAt(serverKey);
      replaceFile(folder, keptFolder(known));
      if (existsSync(keptFolder(wuid))) replaceFile(keptFolder(wuid), folder);
      heroLog.info(`another round at ${serverKey}: what he knew of the one before is kept`);
    }
    file.save({ wuid });
  }
}
