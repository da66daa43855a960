import { hostOf, httpsOrigin } from '../../game/addresses.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { createListeners } from '../../utils/listeners.ts';
import { asFilledText, isRecord } from '../../utils/readers.ts';
import { createJsonStore } from '../storage/jsonStore.ts';
import type { StoragePersistencePolicy } from '../storage/persistencePolicy.ts';

/** The game world that the owner chose; all null while none is. */
export type SelectedWorld = {
  /** Its identity in the game's lobby. */
  wuid: string | null;
  name: string | null;
  avatarName: string | null;
  gameWorldUrl: string | null;
  /** The workspace for which it was chosen. */
  workspaceId: string | null;
};

export type SaveWorldResult =
  { success: true; selectedWorld: SelectedWorld } | { success: false; reason: string; message: string };

/** Keeps the selected world in a file, which is read again at every call: there is no default world. */
export type SelectedWorldStore = {
  getSelectedWorld(): SelectedWorld;
  /** Its HTTPS origin, or null when none is stored or what is stored is no such origin. */
  getSelectedGameWorldUrl(): string | null;
  getSelectedWorldHost(): string | null;
  saveSelectedWorld(world: SelectedWorld): SaveWorldResult;
  /** Hears of the owner's choice, and again when the world's address is only learned by entering it. */
  onSaved(listener: () => void): void;
};

export type SelectedWorldStoreDeps = {
  /** The settings folder. */
  folder: () => string;
  persistence: Pick<StoragePersistencePolicy, 'isPersistenceBlocked' | 'refuseControlSettingsChange'>;
};

const log = createLogger('GAME WORLD', '🌍');

export function createSelectedWorldStore({ folder, persistence }: SelectedWorldStoreDeps): SelectedWorldStore {
  const file = createJsonStore({
    folder,
    fileName: 'selectedWorld.json',
    label: 'GAME WORLD',
    content: 'selected game world',
  });
  const saves = createListeners<[]>();
  let reportedFault: string | null = null;

  const getSelectedGameWorldUrl = () => httpsOrigin(getSelectedWorld().gameWorldUrl);

  return {
    getSelectedWorld,
    getSelectedGameWorldUrl,
    getSelectedWorldHost: () => hostOf(getSelectedGameWorldUrl()),
    onSaved: saves.add,
    saveSelectedWorld(world) {
      if (persistence.isPersistenceBlocked()) return persistence.refuseControlSettingsChange();
      try {
        file.save(world);
        saves.notify();
        return { success: true, selectedWorld: world };
      } catch (error) {
        const message = safeErrorMessage(error) ?? 'unknown error';
        log.error(`The selected game world could not be saved (${message}).`);
        return { success: false, reason: 'selected-world-not-saved', message };
      }
    },
  };

  function getSelectedWorld(): SelectedWorld {
    const stored = readStored();
    return {
      wuid: asFilledText(stored.wuid),
      name: asFilledText(stored.name),
      avatarName: asFilledText(stored.avatarName),
      gameWorldUrl: asFilledText(stored.gameWorldUrl),
      workspaceId: asFilledText(stored.workspaceId),
    };
  }

  /** The status asks every second: a file that can't be used is reported once. */
  function readStored(): Readonly<Record<string, unknown>> {
    try {
      const stored = file.inspect();
      if (stored.state === 'unreadable') report(stored.message);
      if (stored.state !== 'loaded') return {};
      if (isRecord(stored.value)) return stored.value;
      report('its root is not an object');
    } catch (error) {
      report(safeErrorMessage(error) ?? 'unknown error');
    }
    return {};
  }

  function report(fault: string): void {
    if (fault !== reportedFault) log.warn(`The selected game world could not be read (${fault}); none is selected.`);
    reportedFault = fault;
  }
}
