import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { letGo } from '../parts/letGo.ts';
import { resolveSelectedVillageId, shellKnownVillages } from './header/villageOptions.ts';
import type { StatusFeed } from './statusFeed.ts';

/** The one village that the whole page shows. */
export type SelectedVillage = {
  id(): string | null;
  /** Grows with every real change: an answer asked for under another one belongs to another village. */
  generation(): number;
  /** The owner's pick, which may also move the game page there. Answers whether the selection changed. */
  pick(villageId: string): boolean;
};

/**
 * A village of the account: the first status takes the one open in the game, and a lost one is replaced. While the
 * account shows none at all, the selection waits for them to come back.
 */
export function createSelectedVillage(
  { selectLiveStatusVillage }: Pick<CommandObject, 'selectLiveStatusVillage'>,
  status: StatusFeed,
): SelectedVillage {
  let selectedId: string | null = null;
  let generation = 0;

  status.onDraw('selected village', keepValid);

  return {
    id: () => selectedId,
    generation: () => generation,
    pick(villageId) {
      const hasChanged = setSelectedVillage(villageId);
      announceVillageSelection({ userInitiated: true });
      if (hasChanged) status.redraw();
      return hasChanged;
    },
  };

  function keepValid(snapshot: StatusSnapshot | null): void {
    const villages = shellKnownVillages(snapshot);
    if (villages.length === 0) return;
    const active = snapshot?.liveStatus?.activeVillageId ?? null;
    const changed = setSelectedVillage(resolveSelectedVillageId(villages, selectedId, active));
    if (changed) announceVillageSelection({ userInitiated: false });
  }

  function setSelectedVillage(villageId: string | null): boolean {
    if (villageId === selectedId) return false;
    selectedId = villageId;
    generation += 1;
    return true;
  }

  /** The back end reads this village first; drawing never waits for it. */
  function announceVillageSelection(options: { userInitiated: boolean }): void {
    const villageId = selectedId;
    if (villageId !== null) letGo(Promise.resolve().then(() => selectLiveStatusVillage(villageId, options)));
  }
}
