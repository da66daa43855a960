import { isRecord } from '../../../../utils/readers.ts';
import { asCount } from '../../state/heroSnapshot.ts';

/** What one of the hero's items does, in the game's own words. */
export type ItemEffect = {
  slot: string;
  effectType: string;
  sign: unknown;
  value: unknown;
  unit: unknown;
  tribeId: unknown;
  unitId: unknown;
};

/** Null when anything in them has an unexpected shape. */
export function flattenEffects(effectsBySlot: unknown): ItemEffect[] | null {
  if (!isRecord(effectsBySlot)) return null;
  const effects: ItemEffect[] = [];
  for (const [slot, list] of Object.entries(effectsBySlot)) {
    if (!Array.isArray(list)) return null;
    for (const effect of list) {
      if (!isRecord(effect) || typeof effect.effectType !== 'string') return null;
      const { effectType, sign, value, unit, tribeId, unitId } = effect;
      effects.push({ slot, effectType, sign, value, unit, tribeId, unitId });
    }
  }
  return effects;
}

/** Null when one of them is no plain bonus: a share, a loss, or bound to a tribe or a unit. */
export function sumPlainEffect(effects: readonly ItemEffect[] | null, type: string): number | null {
  if (!effects) return null;
  let sum = 0;
  for (const { sign, value, unit, tribeId, unitId } of effects.filter(({ effectType }) => effectType === type)) {
    const bonus = asCount(value);
    if (bonus === null || sign !== true || unit !== null || tribeId !== null || unitId !== null) return null;
    sum += bonus;
  }
  return sum;
}
