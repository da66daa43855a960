/*
 * Turns the finder's last answer and the state of the page into everything the candidates page
 * shows, as plain data and finished words. With an answer, the listing is either a table or a
 * message in its place, with notices above; without one, there is only a message about loading.
 * Options and flags for the filter card are worked out beside the listing, so the card can be used
 * in both cases.
 */
import type { InactiveFinderAnswer } from '../../../../src/control/inactiveFinderCommands.ts';
import type { InactiveFinderView } from '../../../../src/modules/farm/inactive/finderTypes.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import type { Choice } from '../../../parts/choices.ts';
import { formatUtcTime } from '../../../parts/format.ts';
import {
  type FarmCandidatesForm,
  MEASURE_CUSTOM,
  MEASURE_NEAREST,
  MEASURE_VILLAGE_PREFIX,
  MIN_DAYS_OPTIONS,
} from './filterForm.ts';
import { describeDataNotices, describeHistoryNotice, type Notice } from './notices.ts';
import { buildFarmCandidatesRow, type PlayerRow } from './rowModel.ts';

export type CandidatesState = {
  /** The last good answer: a load that fails leaves it on the screen. */
  result: InactiveFinderAnswer | null;
  form: FarmCandidatesForm;
  loading: boolean;
  loadFailed: boolean;
  /** The players whose villages are shown. */
  expanded: Set<number>;
  visibleCount: number;
};

export type GrowthColumn = { text: string; title: string };

export type CandidatesModel = Listing & {
  lastUpdate: string | null;
  refreshing: boolean;
  daysFilterEnabled: boolean;
  showDaysNote: boolean;
  minDaysOptions: Choice[];
  measureOptions: Choice[];
};

type Listing = {
  notices: Notice[];
  /** Stands in place of the table. */
  message: string | null;
  counts: string | null;
  hidden: string | null;
  columns: GrowthColumn[];
  rows: PlayerRow[];
  /** The words of the button that shows further rows. */
  more: string | null;
};

/**
 * Also the most rows that one press of the button for more announces.
 */
export const PAGE_SIZE = 200;

/**
 * Spread into each listing that has no table. Its empty arrays are shared between those models, so
 * they must not be changed in place.
 */
const NO_LISTING: Listing = {
  notices: [],
  message: null,
  counts: null,
  hidden: null,
  columns: [],
  rows: [],
  more: null,
};
/**
 * The order in which reasons are told. Each name is at once a key of the hidden counts and the end
 * of a text key, so it has to match both.
 */
const HIDDEN_PARTS = ['ownAlliance', 'withAlliance', 'distance', 'population', 'daysWithoutGrowth'] as const;
/**
 * Holds the states of the view and the errors of the measuring point together, because
 * describeListing looks up either one here.
 */
const MESSAGE_KEYS = {
  'no-data': 'farm.candidates.state.noData',
  pending: 'farm.candidates.state.pending',
  'world-mismatch': 'farm.candidates.state.worldMismatch',
  'own-coordinates-unknown': 'farm.candidates.state.ownCoordinatesUnknown',
  'measure-from-village-unknown': 'farm.candidates.measure.villageUnknown',
  'measure-from-coordinates-invalid': 'farm.candidates.measure.coordinatesInvalid',
} as const;
/**
 * Codes arrive as plain strings, and one that is not listed gets the generic reason.
 */
const OPEN_REASON_KEYS = new Map<string, TextKey>([
  ['farm-inactive-host-invalid', 'farm.candidates.openReason.hostInvalid'],
  ['farm-inactive-map-unknown', 'farm.candidates.openReason.mapUnknown'],
  ['farm-inactive-coordinates-invalid', 'farm.candidates.openReason.coordinatesInvalid'],
  ['farm-inactive-practice', 'farm.candidates.openReason.practice'],
  ['farm-inactive-open-failed', 'farm.candidates.openReason.browserFailed'],
]);

export function buildFarmCandidatesModel(state: CandidatesState): CandidatesModel {
  const { result, form, loading, loadFailed } = state;
  const view = result?.view;
  const time = formatUtcTime(view?.newestFetchedAt ?? null);
  // Used only while there is no answer. A new attempt after a failure says loading again, since
  // loading outranks loadFailed.
  const waiting = loadFailed && !loading ? 'farm.candidates.state.loadFailed' : 'farm.candidates.loading';

  return {
    ...(result ? describeListing(result, state) : { ...NO_LISTING, message: translate(waiting) }),
    lastUpdate: time && translate('farm.candidates.lastUpdate', { time }),
    refreshing: loading && result !== null,
    daysFilterEnabled: form.playerScope !== 'all' && (view?.daysFilterApplied ?? true),
    showDaysNote: view?.snapshots.length === 1,
    minDaysOptions: minDaysOptions(view?.daysFilterApplied ? view.historyDays : null),
    measureOptions: measureOptions(view?.ownVillages ?? [], form.measure),
  };
}

export function describeFarmCandidatesOpenFailure(code: string): string {
  const reason = translate(OPEN_REASON_KEYS.get(code) ?? 'farm.candidates.openReason.generic');
  return translate('farm.candidates.action.openFailed', { reason });
}

/**
 * Builds the part that needs an answer: the data notices first, then either the message of an
 * obstacle or the table with its counts and columns.
 */
function describeListing(answer: InactiveFinderAnswer, state: CandidatesState): Listing {
  const { view } = answer;
  const { form, loadFailed, expanded, visibleCount } = state;
  const notices = describeDataNotices(answer, loadFailed);
  // A ready view can still be blocked by its measuring point; a view that is not ready is blocked
  // by its own state. Null means that the table can be built.
  const obstacle = view.state === 'ready' ? view.measureFrom.error : view.state;
  // The notices are kept, since they may explain why there is nothing to list.
  if (obstacle) return { ...NO_LISTING, notices, message: translate(MESSAGE_KEYS[obstacle]) };

  // With all players in scope no days are filtered, so a short history is no reason for an empty
  // table.
  const history = form.playerScope === 'all' ? null : describeHistoryNotice(view);
  // With 450 rows and 200 visible this is 200; with 400 visible it is 50; with 600 visible it is
  // negative and the button gets no words.
  const further = Math.min(view.rows.length - visibleCount, PAGE_SIZE);
  return {
    notices: history ? [...notices, history] : notices,
    message: view.rows.length > 0 || history ? null : translate('farm.candidates.state.empty'),
    counts: translate('farm.candidates.counts', { count: view.rows.length }),
    hidden: describeHidden(view),
    columns: view.deltaColumns.map(({ newerDay, olderDay }) => ({
      text: newerDay.slice(5),
      title: `${olderDay} → ${newerDay}`,
    })),
    rows: view.rows.slice(0, visibleCount).map((row) => buildFarmCandidatesRow(row, expanded.has(row.uid))),
    more: further > 0 ? translate('farm.candidates.showMore', { count: further }) : null,
  };
}

/**
 * Reasons that hide nobody are left out, and with none left the whole line is null. An alliance
 * without a tag is named by its number, such as #7.
 */
function describeHidden({ counts: { hidden }, ownAllianceTag, own }: InactiveFinderView): string | null {
  const alliance = ownAllianceTag || `#${own?.aid}`;
  const parts = HIDDEN_PARTS.filter((reason) => hidden[reason] > 0).map((reason) =>
    translate(`farm.candidates.hidden.${reason}`, { count: hidden[reason], alliance }),
  );
  return parts.length > 0 ? translate('farm.candidates.hidden', { parts: parts.join(' · ') }) : null;
}

/**
 * With a history of 3 days, the options 4 to 7 are marked as having no data. Null compares each
 * option with itself, so none is marked.
 */
function minDaysOptions(historyDays: number | null): Choice[] {
  return MIN_DAYS_OPTIONS.map((days) => ({
    value: String(days),
    label: days > (historyDays ?? days) ? translate('farm.candidates.filter.minDaysNoData', { days }) : String(days),
  }));
}

/** As long as no own village is known, the chosen one may still be among them. */
function measureOptions(ownVillages: InactiveFinderView['ownVillages'], chosen: string): Choice[] {
  const isVillage = chosen.startsWith(MEASURE_VILLAGE_PREFIX);
  // A chosen "village:12" then gets an option of its own, labelled with the bare id 12, so the
  // select can still show the choice. Once own villages are known, only those are offered.
  const unseen = isVillage && ownVillages.length === 0 ? [chosen.slice(MEASURE_VILLAGE_PREFIX.length)] : [];
  return [
    { value: MEASURE_NEAREST, label: translate('farm.candidates.filter.measureNearest') },
    ...unseen.map((id) => ({ value: chosen, label: id })),
    ...ownVillages.map(({ id, name, x, y }) => ({
      value: MEASURE_VILLAGE_PREFIX + id,
      label: (name || id) + (x === null || y === null ? '' : ` (${x}|${y})`),
    })),
    { value: MEASURE_CUSTOM, label: translate('farm.candidates.filter.measureCustom') },
  ];
}
