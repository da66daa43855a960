import { parseAmount } from '../../../../game/texts.ts';
import { isAnimalKey } from '../../combat/animals.ts';
import type { AnimalCounts } from '../../state/oasesState.ts';
import type { OasisBonus } from '../tileObservation.ts';

type Said = string | undefined;

const RESOURCE_BY_ICON: Readonly<Record<string, OasisBonus['resource']>> = {
  r1: 'lumber',
  r2: 'clay',
  r3: 'iron',
  r4: 'crop',
};

/** Null for no entry at all, and as soon as one is not understood. */
export function bonusOf(entries: readonly { icon: Said; percent: Said }[]): OasisBonus[] | null {
  const bonus = entries.flatMap(({ icon = '', percent }) => {
    const resource = RESOURCE_BY_ICON[icon];
    return resource && percent ? [{ resource, percent: Number(percent) }] : [];
  });
  return bonus.length > 0 && bonus.length === entries.length ? bonus : null;
}

/** Null for no entry at all, and as soon as one is not understood or comes twice: half a herd is worse than none. */
export function herdOf(entries: readonly { unit: Said; count: Said }[]): AnimalCounts | null {
  const herd: AnimalCounts = {};
  for (const { unit = '', count = '' } of entries) {
    const amount = parseAmount(count);
    if (!isAnimalKey(unit) || unit in herd || amount === null) return null;
    herd[unit] = amount;
  }
  return entries.length > 0 ? herd : null;
}
