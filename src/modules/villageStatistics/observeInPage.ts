import type { GamePage } from '../../utils/gamePage.ts';
import {
  NON_TEXT_TAGS,
  observeCellEvidence,
  observeSidebarEvidence,
  observeStatisticsDocumentEvidence,
  observeTableEvidence,
  readSafeText,
  type SidebarEvidence,
  VILLAGE_ROWS,
} from './pageObservers.page.ts';

export type SidebarRead =
  { ok: true; evidence: SidebarEvidence } | { ok: false; reason: 'no-active-page' | 'sidebar-observe-failed' };

const PAGE_OBSERVER_FUNCTIONS = [
  readSafeText,
  observeCellEvidence,
  observeTableEvidence,
  observeStatisticsDocumentEvidence,
  observeSidebarEvidence,
];

/** The observers use each other, so they go to the page together, as one text. */
const PAGE_OBSERVER_SOURCE = [
  `const NON_TEXT_TAGS = ${JSON.stringify(NON_TEXT_TAGS)};`,
  `const VILLAGE_ROWS = ${JSON.stringify(VILLAGE_ROWS)};`,
  ...PAGE_OBSERVER_FUNCTIONS.map(String),
].join('\n');

/** Runs one of the observers inside the page. */
export function observeInPage<Evidence>(page: GamePage, observe: (root: Document) => Evidence): Promise<Evidence> {
  return page.evaluate<Evidence>(`(() => {\n${PAGE_OBSERVER_SOURCE}\nreturn ${observe.name}(document);\n})()`);
}

/** Reads the sidebar of the page as it is; whoever asks holds the page. */
export async function observeSidebar(page: GamePage | null): Promise<SidebarRead> {
  if (!page) return { ok: false, reason: 'no-active-page' };
  try {
    return { ok: true, evidence: await observeInPage(page, observeSidebarEvidence) };
  } catch {
    return { ok: false, reason: 'sidebar-observe-failed' };
  }
}
