import { VILLAGE_ROWS_EXPRESSION } from '../../game/frame.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import {
  NON_TEXT_TAGS,
  OBSERVED,
  observeCellEvidence,
  observeSidebarEvidence,
  observeStatisticsDocumentEvidence,
  observeTableEvidence,
  readSafeText,
  type SidebarEvidence,
} from './pageObservers.page.ts';

export type SidebarRead =
  { ok: true; evidence: SidebarEvidence } | { ok: false; reason: 'no-active-page' | 'sidebar-observe-failed' };

type Observer<Evidence> = (root: Document, selectors: typeof OBSERVED) => Evidence;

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
  ...PAGE_OBSERVER_FUNCTIONS.map(String),
].join('\n');

/** Runs one of the observers inside the page. */
export function observeInPage<Evidence>(page: GamePage, observe: Observer<Evidence>): Promise<Evidence> {
  return evaluateWithObservers(page, callOf(observe));
}

/** Reads the sidebar of the page as it is; whoever asks holds the page. */
export async function observeSidebar(page: GamePage | null): Promise<SidebarRead> {
  if (!page) return { ok: false, reason: 'no-active-page' };
  try {
    const sidebar = `{ ...${callOf(observeSidebarEvidence)}, villageRows: ${VILLAGE_ROWS_EXPRESSION} }`;
    return { ok: true, evidence: await evaluateWithObservers(page, sidebar) };
  } catch {
    return { ok: false, reason: 'sidebar-observe-failed' };
  }
}

const callOf = ({ name }: Observer<unknown>) => `${name}(document, ${JSON.stringify(OBSERVED)})`;

function evaluateWithObservers<Evidence>(page: GamePage, expression: string): Promise<Evidence> {
  return page.evaluate<Evidence>(`(() => {\n${PAGE_OBSERVER_SOURCE}\nreturn ${expression};\n})()`);
}
