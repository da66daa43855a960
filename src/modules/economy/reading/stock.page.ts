import type { PerResource } from '../../../utils/resources.ts';

export type StockBarTexts = PerResource<string> & { warehouse: string; granary: string };

/** The amounts of a price, each as often as the page names it. */
export type CostTexts = PerResource<(string | null)[]>;

export function readStockBarInPage(): StockBarTexts {
  const textOf = (selector: string) => {
    const element = document.querySelector(selector);
    return element?.textContent || element?.getAttribute('value') || '';
  };
  const capacityOf = (id: string, name: string) =>
    [`${id} .capacity .value`, `${id} .value`, id, `.${name} .capacity .value`, `.${name}Capacity`]
      .map(textOf)
      .find(Boolean) ?? '';
  return {
    wood: textOf('#l1'),
    clay: textOf('#l2'),
    iron: textOf('#l3'),
    crop: textOf('#l4'),
    warehouse: capacityOf('#stockBarWarehouse', 'warehouse'),
    granary: capacityOf('#stockBarGranary', 'granary'),
  };
}

export function readUpgradeCostInPage(scope?: Element | null): CostTexts | null {
  const within = scope ?? document;
  const root =
    within.querySelector('#contract .resourceWrapper.charges') ??
    within.querySelector('.contractWrapper .resourceWrapper.charges');
  if (!root) return null;
  const entries = [...root.querySelectorAll('.inlineIcon.resource')].map((entry) => ({
    icon: ['r1Big', 'r2Big', 'r3Big', 'r4Big'].find((name) => entry.querySelector('i')?.classList.contains(name)),
    text: entry.querySelector('.value')?.textContent ?? null,
  }));
  const textsOf = (name: string) => entries.filter(({ icon }) => icon === name).map(({ text }) => text);
  return { wood: textsOf('r1Big'), clay: textsOf('r2Big'), iron: textsOf('r3Big'), crop: textsOf('r4Big') };
}
