/*
 * Draws the overview table of the villages: the counts above it and a row for each village with
 * attacks, construction, troops, merchants and status. The elements and listeners are made once
 * when a row is created, and each later model only changes their texts, classes and attributes.
 * The shared village row supplies the first part of a row, and this code appends its own cells to
 * it. Picking and opening a village are left to the two callbacks of the caller.
 */
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setText, setTitle } from '../../parts/draw.ts';
import { byId, make, makeButton } from '../../parts/elements.ts';
import { formatDateTime, NOTHING } from '../../parts/format.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import { snapshotSourceLabel } from '../../parts/snapshotSource.ts';
import { whenChanged } from '../../parts/whenChanged.ts';
import { drawTimer } from './drawTimer.ts';
import type { VillageAttackSummary } from './model/attacks.ts';
import type { ConstructionDescriptor } from './model/construction.ts';
import type { VillageStatus, VillagesOverviewModel, VillagesOverviewRow } from './model/overviewModel.ts';
import { createSums } from './sums.ts';
import { createVillageRow } from './villageRow.ts';

export type VillageMoves = { pick(villageId: string): void; open(villageId: string): void };

/**
 * Idle and unknown look the same; only their texts tell them apart.
 */
const STATUS_CLASSES: Readonly<Record<VillageStatus, string>> = {
  attention: 'tl-status tl-status--danger',
  building: 'tl-status tl-status--accent',
  idle: 'tl-status',
  unknown: 'tl-status',
};

/**
 * Call it once for the page and keep the function it returns, which takes each new model.
 */
export function createOverviewPanel({ pick, open }: VillageMoves): (model: VillagesOverviewModel) => void {
  const drawSums = createSums('villagesOverviewSummary');
  // Rows are matched by village id, so the id that a row's listener captured stays right while
  // names and values change.
  const drawRows = createRows<VillagesOverviewRow>(byId('villagesOverviewRows'), {
    keyOf: ({ villageId }) => villageId,
    createRow,
  });

  return ({ rows, summary }) => {
    drawSums([
      { labelKey: 'villages.summary.villages', value: summary.villages },
      { labelKey: 'villages.summary.building', value: summary.building },
      { labelKey: 'villages.summary.idle', value: summary.idle },
      { labelKey: 'villages.summary.underAttack', value: summary.underAttack, alarm: 'danger' },
    ]);
    drawRows(rows);
  };

  function createRow(village: VillagesOverviewRow): Row<VillagesOverviewRow> {
    const { element, draw } = createVillageRow(village, pick);
    const attacks = make('td');
    const construction = createConstructionCell();
    const troops = make('td');
    const merchants = make('td', 'tl-num');
    const status = make('span');
    // The status sits in a span of its own because its whole class is replaced on each draw, while
    // the cell carries the column label.
    const statusCell = make('td', '', status);
    const opener = makeButton('tl-btn tl-btn--link');
    element.append(attacks, construction.element, troops, merchants, statusCell, make('td', '', opener));
    opener.addEventListener('click', (event) => {
      // Keeps the click from reaching listeners on the row or above it, so the button opens the
      // village without also setting off theirs.
      event.stopPropagation();
      open(village.villageId);
    });

    return {
      element,
      draw: whenChanged((row) => {
        draw(row, { isCapital: row.isCapital });
        setText(attacks, attacksText(row.attacks));
        // Zero and null both clear the class; only a count of incoming attacks makes the cell red.
        setClassName(attacks, row.attacks.incoming ? 'is-danger' : '');
        construction.draw(row.construction);
        setText(troops, row.troopsText ?? NOTHING);
        setText(merchants, row.merchantsText ?? NOTHING);
        drawVillageStatus(status, row.status);
        setText(opener, translate('villages.open'));
        // The visible text of the button is the same in each row, so the title and the label for
        // screen readers name the village.
        const about = translate('villages.openDetail', { name: row.name });
        setTitle(opener, about);
        setAttribute(opener, 'aria-label', about);
        // The labels are set while drawing, not once at creation, so they are translated together
        // with the other texts of the row.
        setAttribute(attacks, 'data-label', translate('villageOverview.column.attacks'));
        setAttribute(construction.element, 'data-label', translate('villages.column.construction'));
        setAttribute(troops, 'data-label', translate('villageOverview.column.troops'));
        setAttribute(merchants, 'data-label', translate('villageOverview.column.merchants'));
        setAttribute(statusCell, 'data-label', translate('villages.column.status'));
      }),
    };
  }
}

/**
 * Replaces the whole class of the element, so it should be given one that carries no other
 * classes.
 */
export function drawVillageStatus(element: HTMLElement, status: VillageStatus): void {
  setText(element, translate(`villages.status.${status}`));
  setClassName(element, STATUS_CLASSES[status]);
}

/**
 * Empty without a time, which also clears a title left from an earlier draw.
 */
export function queueObservedText(observedAt: string | null, source: string | null): string {
  if (!observedAt) return '';
  const time = formatDateTime(new Date(observedAt));
  return translate('villages.construction.observed', { time, source: snapshotSourceLabel(source) });
}

/**
 * A known attack goes first, then the text of the overview. Without either, a plain 0 needs
 * evidence: a count of 0 or noMovements. If incoming is null and nothing else is known, the sign
 * for nothing is shown instead of a false 0.
 */
function attacksText({ incoming, overviewText, noMovements }: VillageAttackSummary): string {
  if (incoming) return translate('villages.attacksIncoming', { count: incoming });
  return overviewText ?? (incoming === 0 || noMovements ? '0' : NOTHING);
}

function createConstructionCell(): Row<ConstructionDescriptor> {
  const name = make('span');
  const level = make('span', 'tl-cell-sub');
  const timer = make('span', 'tl-villages-timer');
  const work = make('div', '', name, ' ', level, ' ', timer);
  const element = make('td', '', work);

  return {
    element,
    draw({ state, name: building, levelText, timing, queueObservedAt, queueSource }) {
      const isBusy = state === 'busy';
      setClassName(work, isBusy ? 'tl-work' : '');
      // An unknown state hides even a building name that is given. In the other states the name is
      // shown, and without one the text for the state itself.
      setText(name, state === 'unknown' ? NOTHING : (building ?? translate(`villages.construction.${state}`)));
      setText(level, levelText);
      // Called without timing as well, so that a cell whose work has ended doesn't keep its old
      // timer.
      drawTimer(timer, timing?.finishAtMs);
      setTitle(element, queueObservedText(queueObservedAt, queueSource));
    },
  };
}
