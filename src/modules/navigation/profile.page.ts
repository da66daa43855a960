/** What a player's profile page shows of his villages. */
export type ProfileEvidence = {
  /** The script with the data of the player and his villages. */
  script: string | null;
  /** The villages that the page's table marks as the capital. */
  markedInTable: string[];
};

/** Null on any other page. */
export function readProfileInPage(): ProfileEvidence | null {
  if (!document.querySelector('#content.profile')) return null;
  const scripts = [...document.scripts].map(({ textContent }) => textContent ?? '');
  return {
    script: scripts.find((text) => text.includes('PlayerProfile.render(')) ?? null,
    markedInTable: [...document.querySelectorAll('#villages tr.capital')].map(
      (row) => row.getAttribute('data-did') ?? '',
    ),
  };
}
