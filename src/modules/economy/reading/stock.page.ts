/*
 * Gathers the price texts of a contract inside the page and groups them by resource icon. Repeated
 * entries are kept, so that the reader of the lists can tell a single amount from an ambiguous
 * one.
 */
import type { PerResource } from '../../../utils/resources.ts';

/** The amounts of a price, each as often as the page names it. */
export type CostTexts = PerResource<(string | null)[]>;

export function readUpgradeCostInPage(scope?: Element | null): CostTexts | null {
  const within = scope ?? document;
  const root =
    within.querySelector('#contract .resourceWrapper.charges') ??
    within.querySelector('.contractWrapper .resourceWrapper.charges');
  if (!root) return null;
  // An entry with none of the four icons gets an undefined icon and so lands in no list.
  const entries = [...root.querySelectorAll('.inlineIcon.resource')].map((entry) => ({
    icon: ['r1Big', 'r2Big', 'r3Big', 'r4Big'].find((name) => entry.querySelector('i')?.classList.contains(name)),
    text: entry.querySelector('.value')?.textContent ?? null,
  }));
  const textsOf = (name: string) => entries.filter(({ icon }) => icon === name).map(({ text }) => text);
  return { wood: textsOf('r1Big'), clay: textsOf('r2Big'), iron: textsOf('r3Big'), crop: textsOf('r4Big') };
}
