import { asFilledText } from '../../utils/readers.ts';
import type { LobbyWorld, WorldDiscovery } from './lobbyDiscovery.ts';
import type { SaveWorldResult, SelectedWorld, SelectedWorldStore } from './selectedWorld.ts';
import type { WorldDecision } from './worldDecision.ts';

/** Why the selected world is not played, and what the workspace had to say in it. */
export type WorldContext = Omit<WorldDecision, 'reason'> & {
  reason: WorldDecision['reason'] | 'selected-world-not-listed' | 'entered-world-host-mismatch';
};

/** What the owner needs to choose a world. */
export type WorldChoice = WorldDiscovery & { worldContext: WorldContext };

export type SessionSetupState = {
  state: 'idle' | 'world-selection-required';
  worlds: LobbyWorld[];
  diagnosis: WorldDiscovery['diagnosis'] | null;
  worldContext: WorldContext | null;
  selectedWorld: SelectedWorld;
};

export type SelectWorldResult = SaveWorldResult | { success: false; reason: 'missing-wuid' | 'invalid-wuid' };

/** Holds a start's question to the owner, which world to play, until it is answered or dropped. */
export type SessionSetup = {
  getSessionSetupState(): SessionSetupState;
  requireWorldSelection(choice: WorldChoice): void;
  clearWorldSelectionRequired(): void;
  selectGameWorld(wuid: unknown, workspaceId: string | null): SelectWorldResult;
};

export function createSessionSetup(
  store: Pick<SelectedWorldStore, 'getSelectedWorld' | 'saveSelectedWorld'>,
): SessionSetup {
  let open: WorldChoice | null = null;

  return {
    getSessionSetupState: () => ({
      state: open ? 'world-selection-required' : 'idle',
      worlds: open?.worlds ?? [],
      diagnosis: open?.diagnosis ?? null,
      worldContext: open?.worldContext ?? null,
      selectedWorld: store.getSelectedWorld(),
    }),
    requireWorldSelection(choice) {
      open = choice;
    },
    clearWorldSelectionRequired() {
      open = null;
    },
    selectGameWorld(wuid, workspaceId) {
      const wanted = asFilledText(wuid);
      if (!wanted) return { success: false, reason: 'missing-wuid' };
      const world = open?.worlds.find((listed) => listed.wuid === wanted);
      if (!world) return { success: false, reason: 'invalid-wuid' };
      const { name, avatarName, gameWorldUrl } = world;
      const saved = store.saveSelectedWorld({ wuid: wanted, name, avatarName, gameWorldUrl, workspaceId });
      if (saved.success) open = null;
      return saved;
    },
  };
}
