/** What a player's profile page shows of his villages. */
export type ProfileEvidence = {
  /** The script with the data of the player and his villages. */
  script: string | null;
  /** The rows that the page's table marks as the capital's; each may name its village by number, by place or not at all. */
  markedInTable: { villageId: string | null; mapLink: string | null }[];
};

/** Null on any other page. */
export function readProfileInPage(content: string): ProfileEvidence | null {
  if (!document.querySelector(`${content}.profile`)) return null;
  const scripts = [...document.scripts].map(({ textContent }) => textContent ?? '');
  return {
    script: scripts.find((text) => text.includes('PlayerProfile.render(')) ?? null,
    markedInTable: [...document.querySelectorAll('#villages tr')]
      .filter((row) => row.classList.contains('capital') || row.querySelector('.mainVillage'))
      .map((row) => ({
        villageId: row.getAttribute('data-did'),
        mapLink: row.querySelector('a[href*="x="][href*="y="]')?.getAttribute('href') ?? null,
      })),
  };
}
