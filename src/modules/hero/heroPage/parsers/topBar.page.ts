/**
 * Copies the top bar's hero block into plain data: the time, its presence, and the raw href and
 * icon classes of each status link. A missing block gives no links.
 */
export type TopBarHeroEvidence = {
  observedAtMs: number;
  topBarHeroPresent: boolean;
  statusLinks: { href: string | null; icons: string[] }[];
};

export function readTopBarHeroEvidenceInPage(): TopBarHeroEvidence {
  const block = document.querySelector('#topBarHeroWrapper #topBarHero');
  return {
    observedAtMs: Date.now(),
    topBarHeroPresent: block !== null,
    statusLinks: [...(block?.querySelectorAll('.heroStatus > a') ?? [])].map((link) => ({
      href: link.getAttribute('href'),
      icons: [...link.querySelectorAll('i')].map((icon) => icon.getAttribute('class') ?? ''),
    })),
  };
}
