import { createChoices } from '../../parts/choices.ts';
import { setDisabled } from '../../parts/draw.ts';
import { selectById } from '../../parts/elements.ts';

export type LevelSelect = {
  /** The lowest is chosen, unless the wanted one is among them. */
  fill(levels: readonly number[], wanted?: number | null): void;
  chosen(): number | null;
};

export function createLevelSelect(id: string): LevelSelect {
  const select = selectById(id);
  const drawChoices = createChoices(select);

  return {
    fill(levels, wanted = null) {
      const choices = levels.map((level) => ({ value: String(level), label: String(level) }));
      drawChoices(choices, String(levels.find((level) => level === wanted) ?? levels[0] ?? ''));
      setDisabled(select, levels.length === 0);
    },
    chosen: () => (select.value === '' ? null : Number(select.value)),
  };
}

/** From the next level up to the maximum; none where either is not known. */
export function levelsAbove(level: number | null, maxLevel: number | null): number[] {
  if (level === null || maxLevel === null) return [];
  return Array.from({ length: Math.max(0, maxLevel - level) }, (_, index) => level + 1 + index);
}

/** Where the game's own queue takes a slot. */
export function getDirectCardQueuedTopLevel(card: {
  currentLevel: number | null;
  inGameTargetLevel: number | null;
}): number | null {
  return card.currentLevel === null ? null : Math.max(card.currentLevel, card.inGameTargetLevel ?? 0);
}
