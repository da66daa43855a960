import { BUILD_PAGE } from '../../game/buildPage.ts';
import { LOOK_PAUSE_MS } from '../../game/waitForAddress.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { type BuildPageProof, buildPageProofInPage } from './buildPageProof.page.ts';
import { safeClassTokens } from './pageSummary.ts';

const BUILD_PAGE_PROOF_TIMEOUT_MS = 5_000;

/** What the page shows of a building now, fit to be logged and stored; null when it cannot be read. */
export async function readBuildPageProof(page: GamePage): Promise<BuildPageProof | null> {
  const proof = await page.evaluate(buildPageProofInPage, BUILD_PAGE).catch(() => null);
  return (
    proof && {
      ...proof,
      buildClasses: safeClassTokens(proof.buildClasses),
      contentClasses: safeClassTokens(proof.contentClasses),
    }
  );
}

/**
 * Waits for the building's container. The address alone proves nothing: it changes while the page before is still shown.
 */
export function waitForBuildPageProof(page: GamePage): Promise<BuildPageProof | null> {
  return pollUntil(
    () => readBuildPageProof(page),
    (proof) => proof?.buildContainer === true,
    { timeoutMs: BUILD_PAGE_PROOF_TIMEOUT_MS, pauseMs: LOOK_PAUSE_MS },
  );
}
