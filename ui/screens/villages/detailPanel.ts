/*
 * Draws the details of the selected village: its status, stores, facts and build queue.
 * createDetailPanel looks up the elements and builds the store cards and lists once; the function
 * it returns then only updates them from a new model. Each create function follows the same
 * pattern, building its elements first and answering a draw that may be called again with other
 * values. Without a village only the name line speaks, and the rest is hidden.
 */
import type { ResourceKey } from '../../../src/utils/resources.ts';
import { translate } from '../../i18n/translate.ts';
import { setClassName, setHidden, setText, setWidth, showText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { formatDateTime, formatLiveAmount, joinFacts, NOT_AVAILABLE } from '../../parts/format.ts';
import { LIVE_RESOURCE_KEYS, type LiveVillage } from '../../parts/liveVillage.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import { snapshotSourceLabel } from '../../parts/snapshotSource.ts';
import { drawTimer } from './drawTimer.ts';
import type { ConstructionQueue, Work } from './model/construction.ts';
import { type DetailFact, describeVillageFacts, type FactLine } from './model/detailFacts.ts';
import type { VillageDetailModel } from './model/detailModel.ts';
import { NEAR_LIMIT_PERCENT, type ResourceStore } from './model/stores.ts';
import { drawVillageStatus, queueObservedText } from './overviewPanel.ts';

type StoreCard = ResourceStore & { stale: boolean };

/**
 * Percentage from which a store's bar turns to the danger tone.
 */
const FULL_PERCENT = 95;

/**
 * Appends the store cards to the page while it sets up, so a second call would add a second set of
 * them.
 */
export function createDetailPanel(): (village: VillageDetailModel | null) => void {
  const name = byId('villagesDetailName');
  const capital = byId('villagesDetailCapital');
  const coordinates = byId('villagesDetailCoords');
  const status = byId('villagesDetailStatus');
  const cards = [byId('villagesDetailResourcesCard'), byId('villagesDetailConstructionCard')];
  const observed = byId('villagesDetailObserved');
  const stores = LIVE_RESOURCE_KEYS.map((key) => ({ key, card: createStoreCard(key) }));
  byId('villagesDetailResources').append(...stores.map(({ card }) => card.element));
  const drawFacts = createRows<DetailFact>(byId('villagesDetailStorage'), {
    // The label serves as the key, so two facts of one village must not share it. Facts such as
    // animals or hero come and go between draws, and the key keeps the others tied to their own
    // rows.
    keyOf: ({ labelKey }) => labelKey,
    createRow: createFact,
  });
  const drawConstruction = createConstructionList();

  return (village) => {
    setText(name, village?.name ?? translate('villages.noneKnown'));
    setHidden(capital, !village?.isCapital);
    showText(coordinates, village?.coordinatesText ?? null);
    setHidden(status, !village);
    for (const card of cards) setHidden(card, !village);
    // The cards keep their former content from here on, which does no harm as they were hidden
    // just above.
    if (!village) return;

    const { live, analysis } = village;
    drawVillageStatus(status, village.status);
    setText(observed, observedText(live));
    // Without a live reading there is nothing that could be out of date, so stale is false and the
    // cards rely on the null values instead.
    for (const { key, card } of stores) card.draw({ ...analysis.stores[key], stale: live?.stale ?? false });
    drawFacts(describeVillageFacts(village));
    drawConstruction(village.constructionQueue);
  };
}

/**
 * Joins up to three parts with a dot between them: when the stock was read, from which source, and
 * a note if it is stale. The last two are left out when they do not apply.
 */
function observedText(live: LiveVillage | null): string {
  if (!live) return translate('villages.notObserved');
  const parts = [translate('shell.stat.observedAt', { time: formatDateTime(new Date(live.observedAt)) })];
  if (live.source) parts.push(translate('villages.resources.source', { source: snapshotSourceLabel(live.source) }));
  if (live.stale) parts.push(translate('shell.stat.staleNote'));
  return parts.join(' · ');
}

function createStoreCard(key: ResourceKey): Row<StoreCard> {
  const label = make('span');
  const share = make('span', 'tl-store-share');
  const figure = make('span');
  const fill = make('span');
  const bar = make('span', 'tl-bar', fill);
  const production = make('span', 'tl-setting-hint');
  const head = make('span', 'tl-label', make('span', `tl-dot tl-dot--${key}`), label, share);

  return {
    element: make('div', 'tl-store', head, figure, bar, production),
    // A null percent empties the share and hides the bar. The fill is still set, to a width of 0,
    // so it does not keep the width of the village drawn before.
    draw({ value, percent, perHour, stale }) {
      setText(label, translate(`shell.resources.${key}`));
      // Rounded down, so 99.9 reads 99% and a store is not called full too early.
      setText(share, percent === null ? '' : `${Math.floor(percent)}%`);
      setText(figure, formatLiveAmount(value));
      // A missing value counts before staleness, so a figure gets one of the two marks at most.
      setClassName(figure, `tl-figure${value === null ? ' is-unavailable' : stale ? ' is-stale' : ''}`);
      setHidden(bar, percent === null);
      setClassName(fill, `tl-bar-fill is-${fillTone(key, percent ?? 0)}`);
      // Keeps one decimal: 33.333 becomes 333 after multiplying and rounding, then 33.3.
      setWidth(fill, Math.round((percent ?? 0) * 10) / 10);
      setText(
        production,
        perHour === null ? '' : translate('shell.resources.production', { value: formatLiveAmount(perHour) }),
      );
    },
  };
}

/**
 * The higher limit is tested first: 95 gives danger, while 94.9 can be a warning at most, although
 * its share reads 94%. Below both limits the resource's own key is the tone, so the bar takes the
 * colour class of its resource.
 */
function fillTone(key: ResourceKey, percent: number): string {
  if (percent >= FULL_PERCENT) return 'danger';
  return percent >= NEAR_LIMIT_PERCENT ? 'warning' : key;
}

function createFact(): Row<DetailFact> {
  const label = make('dt');
  const value = make('dd');
  const drawLines = createRows<FactLine>(value, { createRow: createLine });

  return {
    element: make('div', '', label, value),
    draw({ labelKey, lines }) {
      setText(label, translate(labelKey));
      drawLines(lines);
    },
  };
}

function createLine(): Row<FactLine> {
  const text = make('span');
  const timer = make('span', 'tl-villages-timer');
  const hint = make('span', 'tl-setting-hint');

  return {
    element: make('span', 'tl-villages-line', text, timer, hint),
    // Two fields are renamed because text and hint already name the elements here.
    draw({ text: words, finishAtMs = null, about, hint: remark = '' }) {
      showText(text, words);
      setClassName(text, words === NOT_AVAILABLE ? 'is-unavailable' : 'is-default');
      setHidden(timer, finishAtMs === null);
      // Called without a time as well, because that ends a countdown left from an earlier line and
      // clears its title. A given about replaces the usual title that says when the countdown
      // ends.
      drawTimer(timer, finishAtMs, { title: about });
      showText(hint, remark);
    },
  };
}

function createConstructionList(): (queue: ConstructionQueue) => void {
  const list = byId('villagesDetailConstruction');
  const empty = byId('villagesDetailNoConstruction');
  const observed = byId('villagesDetailQueueObserved');
  const drawWorks = createRows<Work>(list, { createRow: createWork });

  return ({ works, isKnown, observedAt, source }) => {
    drawWorks(works);
    // An empty list proves idleness only if the queue was read completely; otherwise the text says
    // that it is unknown.
    const nothing = translate(isKnown ? 'villages.construction.idle' : 'villages.construction.unknown');
    showText(empty, works.length === 0 ? nothing : null);
    showText(observed, queueObservedText(observedAt, source));
  };
}

function createWork(): Row<Work> {
  const name = make('span');
  const timer = make('span', 'tl-villages-timer');

  return {
    element: make('div', 'tl-list-row', name, timer),
    // A work without a name still shows that something is being built. Without timing, drawTimer
    // gets undefined and writes the unavailable text in place of a countdown.
    draw({ name: building, levelText, timing }) {
      setText(name, joinFacts(building ?? translate('villages.construction.busy'), levelText));
      drawTimer(timer, timing?.finishAtMs, { otherwise: translate('build.ops.queue.timerUnavailable') });
    },
  };
}
