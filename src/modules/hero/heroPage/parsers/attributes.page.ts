/*
 * Collects the raw texts, classes and links of the hero's attributes page for a parser to judge.
 * Missing elements become null or an empty list, so the read itself does not decide whether the
 * page is valid. As the functions run inside the page, they rely on the document and their
 * arguments alone. A second, small check tells whether the right page stands there at all.
 */
import type { HeroPageSelectors } from '../heroPageSelectors.ts';

export type HeroAttributesEvidence = {
  pathname: string;
  observedAtMs: number;
  heroPagePresent: boolean;
  attributesPresent: boolean;
  /**
   * `text` is the whole cell, `strong` only its bold part, for a value that has other text around
   * it.
   */
  stats: { icon: string | null; text: string | null; strong: string | null }[];
  ratios: { name: string | null; points: string | null; value: string | null }[];
  pointsAvailable: string | null;
  benefitsPresent: boolean;
  benefits: string[];
  heroState: HeroStateBox | null;
  /**
   * Null when the page has no such input, which differs from one that is not checked.
   */
  hideOnAttack: boolean | null;
};

export type HeroStateBox = {
  /**
   * One entry for each icon, holding its full class attribute, so an entry may contain several
   * names.
   */
  iconClasses: string[];
  links: { href: string; text: string | null }[];
  timerText: string | null;
  timerLineText: string | null;
};

/** Everything is looked for under the hero page's root: the combat simulator has an attributes box of its own. */
export function readHeroAttributesEvidenceInPage(selectors: HeroPageSelectors): HeroAttributesEvidence {
  const { heroPage, attributes } = selectors;
  // The root is put before the selector as text, so a selector with a comma would have only its
  // first part held under the root.
  const all = (selector: string) => [...document.querySelectorAll(`${heroPage} ${selector}`)];
  const textOf = (element: Element | null | undefined) => element?.textContent ?? null;

  const stats: HeroAttributesEvidence['stats'] = [];
  // Names and values are sibling cells: the icon of a name cell is kept until the value cell that
  // follows it.
  let icon: string | null = null;
  for (const cell of all('.stats > *')) {
    if (cell.classList.contains('name')) {
      icon = cell.querySelector('i')?.className ?? null;
    } else if (cell.classList.contains('value')) {
      stats.push({ icon, text: textOf(cell), strong: textOf(cell.querySelector('strong')) });
      // Cleared after use, so a second value without a name of its own does not inherit the icon.
      icon = null;
    }
  }

  // Only the first state box is read.
  const [box] = all(selectors.heroState);
  const timer = box?.querySelector(selectors.arrivalTimer);
  return {
    pathname: location.pathname,
    observedAtMs: Date.now(),
    heroPagePresent: document.querySelector(heroPage) !== null,
    attributesPresent: document.querySelector(attributes) !== null,
    stats,
    ratios: [...document.querySelectorAll(`${attributes} .inputRatio`)].map((ratio) => {
      const input = ratio.querySelector<HTMLInputElement>('input[name]');
      const value = textOf(ratio.querySelector('.denominator .value'));
      return { name: input?.name ?? null, points: input?.value ?? null, value };
    }),
    pointsAvailable: textOf(document.querySelector(`${attributes} .pointsAvailable`)),
    benefitsPresent: all('.heroEquipmentBenefits').length > 0,
    benefits: all('.heroEquipmentBenefits li .benefit').map((benefit) => benefit.textContent ?? ''),
    heroState: box
      ? {
          iconClasses: [...box.querySelectorAll(':scope > i')].map(({ className }) => className),
          links: [...box.querySelectorAll('a[href]')].map((link) => ({
            href: link.getAttribute('href') ?? '',
            text: textOf(link),
          })),
          timerText: textOf(timer),
          timerLineText: textOf(timer?.parentElement),
        }
      : null,
    hideOnAttack:
      document.querySelector<HTMLInputElement>(`${heroPage} input[name="attackBehaviour"]`)?.checked ?? null,
  };
}

/**
 * `pathname` must come without a closing slash, as slashes are cut from the page's side only:
 * '/hero/attributes/' matches '/hero/attributes'. The marker must be there exactly once.
 */
export function isHeroAttributesPageInPage({ pathname, marker }: { pathname: string; marker: string }): boolean {
  return location.pathname.replace(/\/+$/, '') === pathname && document.querySelectorAll(marker).length === 1;
}
