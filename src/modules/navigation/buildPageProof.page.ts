import type { BuildPageSelectors } from '../../game/buildPage.ts';

/** What shows that a building's page has been drawn, and of which building. */
export type BuildPageProof = {
  buildContainer: boolean;
  buildGid: number | null;
  buildClasses: string[];
  contentClasses: string[];
  /** The buildings offered on an empty slot's page, and their categories. */
  contractBuildingCount: number;
  categoryTabCount: number;
};

export function buildPageProofInPage(selectors: BuildPageSelectors): BuildPageProof {
  const build = document.querySelector(selectors.build);
  const buildClasses = [...(build?.classList ?? [])];
  const gidClass = buildClasses.find((token) => /^gid\d+$/.test(token));
  return {
    buildContainer: build !== null,
    buildGid: gidClass ? Number(gidClass.slice('gid'.length)) : null,
    buildClasses,
    contentClasses: [...(document.querySelector(selectors.content)?.classList ?? [])],
    contractBuildingCount: document.querySelectorAll(selectors.offered).length,
    categoryTabCount: document.querySelectorAll(selectors.tabs).length,
  };
}
