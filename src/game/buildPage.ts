/** The row of tabs over the content of any page. */
export const PAGE_TABS = { bar: '.contentNavi', tab: '.tabItem' } as const;

/** A building's page, and that of an empty slot, which offers buildings. */
export const BUILD_PAGE = {
  build: '#build',
  content: '#content',
  tabs: `${PAGE_TABS.bar} ${PAGE_TABS.tab}`,
  offered: '[id^="contract_building"]',
} as const;

export type BuildPageSelectors = Readonly<Record<keyof typeof BUILD_PAGE, string>>;

export const buildPageOf = (gid: number): string => `${BUILD_PAGE.build}.gid${gid}`;

/** By the attribute: the page may use one id several times. */
export const offeredBuilding = (gid: number): string => `${BUILD_PAGE.build} [id="contract_building${gid}"]`;
