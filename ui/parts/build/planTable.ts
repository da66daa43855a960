/*
 * Draws a build plan as a table of steps with notes and totals, followed by its blockers and
 * warnings. The review is set up once for a container and then called with each new work; it
 * redraws only for another work object or another language. The table's parts are built separately
 * but must agree on their columns: headings, steps, notes and totals all follow the same resource
 * keys and the same hasReason flag. A column added to one has to be added to the others.
 */
import type { BuildingCosts } from '../../../src/game/catalog/buildingLevelData.ts';
import type {
  ExpandedBuildWork,
  PlanEntry,
  PlanTotals,
} from '../../../src/modules/economy/proposals/materializedPlan.ts';
import type { ResourceKey } from '../../../src/utils/resources.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { getLanguage, translate } from '../../i18n/translate.ts';
import { byId, make } from '../elements.ts';
import { formatLiveAmount, keepFiguresWhole } from '../format.ts';
import { LIVE_RESOURCE_KEYS } from '../liveVillage.ts';
import { getDirectFieldResourceType, getGroupLabel, getResourceLabel, resolveBuildingLabel } from './labels.ts';
import { getBuildProposalEntryNoteLines, getBuildProposalWorkNoticeLines } from './planNotices.ts';

export type PlanReviewOptions = {
  /** What the ids of its place and of its pieces begin with, such as "buildDirect". */
  prefix: string;
  /** A template's review also names why a step was added, and sums up those steps apart. */
  hasReason: boolean;
};

/**
 * The combined totals must stay last, because a review without reasons shows only the last line.
 */
const TOTALS: readonly [keyof PlanTotals, TextKey][] = [
  ['originalTotals', 'buildProposal.totalsOriginal'],
  ['generatedTotals', 'buildProposal.totalsGenerated'],
  ['combinedTotals', 'buildProposal.totalsCombined'],
];

/** The steps of a plan with their totals, blockers and warnings. A plan never changes, so it is drawn once. */
export function createPlanReview(options: PlanReviewOptions): (work: ExpandedBuildWork | null) => void {
  const { prefix } = options;
  // Looked up once, so the element has to be in the page before the review is created and must
  // stay the same one.
  const container = byId(`${prefix}Plan`);
  const empty = () => withId(`${prefix}RowsEmpty`, make('p', 'tl-empty', translate('buildProposal.rowsEmpty')));
  let drawn: { work: ExpandedBuildWork | null; language: string } | null = null;
  container.classList.add('tl-plan');

  return (work) => {
    const language = getLanguage();
    // Compares the object itself and not its content, so a changed plan has to come as a new
    // object. The first call draws even for null, because undefined from the empty record differs
    // from null.
    if (drawn?.work === work && drawn.language === language) return;
    drawn = { work, language };
    const { blockers, warnings } = getBuildProposalWorkNoticeLines(work ?? { entries: [], blockers: [], warnings: [] });
    // Everything is replaced together, so the ids used inside never stand in the page twice.
    // Blockers and warnings are drawn even when the plan has no steps, which is when they explain
    // the empty table.
    container.replaceChildren(
      work?.entries.length ? makeSteps(work, options) : empty(),
      ...makeNotices(`${prefix}Blockers`, 'buildProposal.blockersTitle', blockers, 'tl-error'),
      ...makeNotices(`${prefix}Warnings`, 'buildProposal.warningsHeading', warnings, 'tl-note'),
    );
  };
}

export function makeResourceDot(resource: ResourceKey): HTMLElement {
  return make('span', `tl-dot tl-dot--${resource}`);
}

/** Scrolls by itself between its headings and its totals, so that the buttons under it stay in reach. */
function makeSteps({ entries, totals }: ExpandedBuildWork, { prefix, hasReason }: PlanReviewOptions): HTMLElement {
  // These headings reach over both heading rows; only the cost heading leaves room below it for
  // the resource names.
  const heading = (text: string, className = '') => {
    const cell = make('th', className, text);
    cell.rowSpan = 2;
    return cell;
  };
  const resources = LIVE_RESOURCE_KEYS.map((key) => make('th', 'tl-num', makeResourceDot(key), getResourceLabel(key)));
  const headings = [
    heading('#', 'tl-num tl-plan-number'),
    heading(translate('buildProposal.columnBuilding')),
    heading(translate('buildProposal.columnSlot'), 'tl-num'),
    heading(translate('buildProposal.columnLevel'), 'tl-num'),
    spanning('th', resources.length, translate('buildProposal.columnCost')),
    heading(translate('buildProposal.columnOrigin')),
    ...(hasReason ? [heading(translate('buildProposal.columnReason'), 'tl-plan-reason')] : []),
  ];
  // The cost heading is one heading but as wide as the resources. With four resources, 6 headings
  // make 6 - 1 + 4 = 9 columns, and the reason column makes it 10.
  const columns = headings.length - 1 + resources.length;
  // Notes follow their step as rows of their own and take no number, since the number comes from
  // the entry's index.
  const rows = entries.flatMap((entry, index) => [
    makeStep(entry, index + 1, hasReason),
    ...getBuildProposalEntryNoteLines(entry).map((line) =>
      make('tr', 'build-proposal-row-note', spanning('td', columns, line)),
    ),
  ]);
  // The first cell covers number, building, slot and level; the last covers the origin and, where
  // shown, the reason. A slice from 0 keeps all totals, one from -1 only the combined line.
  const sums = TOTALS.slice(hasReason ? 0 : -1).map(([name, key]) =>
    make('tr', '', spanning('td', 4, translate(key)), ...makeCost(totals[name]), spanning('td', hasReason ? 2 : 1, '')),
  );
  const totalsTitle = make('tr', '', spanning('th', columns, translate('buildProposal.totalsTitle')));
  const body = withId(`${prefix}Rows`, make('tbody', '', ...rows));
  const table = make(
    'table',
    '',
    make('thead', '', make('tr', '', ...headings), make('tr', '', ...resources)),
    body,
    make('tfoot', '', totalsTitle, ...sums),
  );
  const steps = make('div', 'tl-plan-steps', table);
  // Makes the scrolling box focusable, so that it can be scrolled from the keyboard.
  steps.tabIndex = 0;
  return steps;
}

function makeStep(entry: PlanEntry, number: number, hasReason: boolean): HTMLElement {
  const { action, dependencyKind, origin } = entry;
  const isGroup = action.type === 'upgrade-resource-group-to-level';
  const resource = resourceOf(action);
  const name = isGroup ? getGroupLabel(action.group) : resolveBuildingLabel(action.buildingKey);
  const kind = dependencyKind ? translate(`buildProposal.kind.${dependencyKind}`) : '-';
  // A dependency kind marks a step that was added for another one. The owner's index starts at 0
  // and is shown from 1, so index 2 reads as step 3.
  const from = dependencyKind
    ? translate('buildProposal.originGenerated', { kind, owner: entry.owningTemplateStepIndex + 1 })
    : translate(hasReason ? 'buildProposal.originOriginal' : 'buildProposal.originRequest');
  // The cells follow the order of the headings, with one cost cell for each resource in between.
  return make(
    'tr',
    `build-proposal-row-${origin}`,
    make('td', 'tl-num tl-plan-number', String(number)),
    make('td', 'tl-plan-name', ...(resource ? [makeResourceDot(resource)] : []), name),
    labelled(
      'buildProposal.columnSlot',
      'tl-plan-slot',
      isGroup ? action.affectedSlotIds.join(', ') || '-' : String(action.slotId),
    ),
    labelled('buildProposal.columnLevel', 'tl-num tl-plan-level', String(action.targetLevel)),
    ...makeCost(entry.cost),
    make('td', 'tl-plan-origin', from),
    ...(hasReason ? [make('td', 'tl-plan-reason', kind)] : []),
  );
}

/** The resource whose fields a step raises. */
function resourceOf(action: PlanEntry['action']): ResourceKey | null {
  // A single building has a resource only if it is a resource field; other buildings give null and
  // get no dot.
  if (action.type !== 'upgrade-resource-group-to-level') return getDirectFieldResourceType(action.buildingKey);
  // The group "all" spans several resources, so no single dot would fit it.
  return action.group === 'all' ? null : action.group;
}

/**
 * Used for steps and totals alike; the shared key order keeps each amount under its resource
 * heading.
 */
function makeCost(cost: BuildingCosts): HTMLElement[] {
  return LIVE_RESOURCE_KEYS.map((key) =>
    make('td', 'tl-num tl-plan-cost', makeResourceDot(key), formatLiveAmount(cost[key])),
  );
}

function labelled(label: TextKey, className: string, text: string): HTMLElement {
  const cell = make('td', className, text);
  // Keeps the column's name on the cell as a data-label attribute, in the language of this
  // drawing; a change of language reaches it through the redraw.
  cell.dataset.label = translate(label);
  return cell;
}

function spanning(tag: 'td' | 'th', columns: number, text: string): HTMLElement {
  const cell = make(tag, 'tl-plan-wide', text);
  cell.colSpan = columns;
  return cell;
}

function makeNotices(
  id: string,
  heading: TextKey,
  codes: ReadonlyMap<string, string>,
  className: string,
): HTMLElement[] {
  // Without findings the heading is left out too.
  if (codes.size === 0) return [];
  // The map holds the sentence as key and the code as value; the code goes into the tooltip.
  const items = Array.from(codes, ([text, code]) => {
    const item = make('p', className, keepFiguresWhole(text));
    item.title = code;
    return item;
  });
  return [withId(id, make('div', 'tl-plan-notices', make('h3', '', translate(heading)), ...items))];
}

/**
 * Hands back the same element, so that an id can be set in the middle of an expression.
 */
function withId(id: string, element: HTMLElement): HTMLElement {
  element.id = id;
  return element;
}
