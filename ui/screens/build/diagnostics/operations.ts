import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../../i18n/translate.ts';
import { getBuildNextVisitDescriptor } from '../../../parts/build/nextVisit.ts';
import { setAttribute, setClassName, setHidden, setText, showText } from '../../../parts/draw.ts';
import { byId, make, makeButton } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import type { BuildFrame } from '../frame.ts';
import {
  BUILD_OPS_CAPACITY_STATE_TONE,
  formatBuildOpsTime,
  getCapacityFacts,
  getNextTaskFacts,
  getPrimaryFacts,
  getQueueCells,
  type OpsFact,
  type OpsTone,
} from './detailFacts.ts';
import {
  type BuildOpsVillageOverviewRow,
  buildOpsQueueStateText,
  buildOpsTaskSummaryText,
  getBuildOpsHeaderLines,
  getBuildOpsVillageOverviewRows,
} from './overview.ts';

type VillageRow = BuildOpsVillageOverviewRow & { isSelected: boolean; nextVisit: string | undefined };

/** The technical view of building: every village in a line, and the one shown in full. */
export function startOperations(frame: BuildFrame): (status: StatusSnapshot) => void {
  const drawVillages = createRows<VillageRow>(byId('buildOpsVillageList'), {
    keyOf: ({ id }) => id,
    createRow: ({ id }) => createVillageRow(() => frame.page.village.pick(id)),
  });
  const drawPrimary = createFacts('buildOpsPrimaryStatus');
  const drawNextTask = createFacts('buildOpsNextTask');
  const drawCapacity = createFacts('buildOpsCapacityPanel');
  const drawQueue = createRows<OpsFact[]>(byId('buildOpsQueueRows'), { createRow: createQueueRow });

  return (status) => {
    const { build, villages } = status;
    const rows = getBuildOpsVillageOverviewRows(build, villages);
    const detail = rows.find(({ id }) => id === frame.villageId());
    setText(byId('buildOpsHeader'), getBuildOpsHeaderLines(build, rows).join(' | '));
    showText(byId('buildOpsGlobalNotice'), build.enabled ? null : translate('build.ops.globalDisabled'));
    setHidden(byId('buildOpsVillagesEmpty'), rows.length > 0);
    drawVillages(
      rows.map((row) => ({
        ...row,
        isSelected: row === detail,
        nextVisit: getBuildNextVisitDescriptor(status, row.id, Date.now())?.text,
      })),
    );

    setText(
      byId('buildOpsDetailHeader'),
      detail ? `${detail.name} (${detail.id})` : translate('build.ops.detail.noSelection'),
    );
    setHidden(byId('buildOpsDetail'), !detail);
    if (!detail) return;
    const { queueRows, queueState, attentionTexts } = detail;
    drawPrimary(getPrimaryFacts(detail));
    drawNextTask(getNextTaskFacts(detail));
    drawCapacity(getCapacityFacts(detail.capacity));
    drawQueue(queueRows.map(getQueueCells));
    showText(byId('buildOpsQueueEmpty'), queueRows.length > 0 ? null : buildOpsQueueStateText(queueState));
    setText(byId('buildOpsWarnings'), attentionTexts.join(' | ') || translate('build.ops.attention.none'));
  };
}

function createVillageRow(pick: () => void) {
  const title = make('b');
  const enabled = make('span');
  const room = make('span');
  const attention = make('span');
  const meta = make('span', 'tl-note');
  const element = makeButton('tl-ops-village', title, enabled, room, attention, meta);
  element.addEventListener('click', pick);
  return {
    element,
    draw(row: VillageRow) {
      const { state } = row.capacity;
      setAttribute(element, 'aria-pressed', String(row.isSelected));
      setText(title, `${row.isCapital ? '⭐ ' : ''}${row.name} (${row.id})`);
      drawChip(
        enabled,
        translate(`build.ops.village.${row.buildEnabled ? 'enabled' : 'disabled'}`),
        row.buildEnabled ? 'success' : 'muted',
      );
      drawChip(room, translate(`build.ops.capacity.${state}`), BUILD_OPS_CAPACITY_STATE_TONE[state]);
      drawChip(attention, row.attentionTexts.length > 0 ? translate('build.ops.attention.badge') : null, 'warning');
      setText(meta, describeVillage(row));
    },
  };
}

function describeVillage({ durableWorkState, queueState, capacity, nextTask, nextVisit }: VillageRow): string {
  const checkAt = capacity.nextUsefulBuildCheckAt;
  const segments = [
    `${translate('build.ops.durable.label')}: ${translate(`build.ops.durable.${durableWorkState}`)}`,
    buildOpsQueueStateText(queueState),
    checkAt && `${translate('build.ops.nextCheck.label')}: ${formatBuildOpsTime(checkAt)}`,
    nextTask && buildOpsTaskSummaryText(nextTask.action),
    nextVisit,
  ];
  return segments.filter(Boolean).join(' | ');
}

function drawChip(chip: HTMLElement, text: string | null, tone: OpsTone): void {
  showText(chip, text);
  setClassName(chip, `tl-badge tl-badge--${tone}`);
}

function createFacts(id: string) {
  return createRows<OpsFact>(byId(id), {
    createRow() {
      const term = make('dt');
      const value = make('dd');
      return {
        element: make('div', '', term, value),
        draw([label, text, tone]) {
          setText(term, translate(label));
          setText(value, text);
          setClassName(value, tone ? `is-${tone}` : '');
        },
      };
    },
  });
}

function createQueueRow() {
  const element = make('tr');
  const draw = createRows<OpsFact>(element, {
    keyOf: ([label]) => label,
    createRow() {
      const cell = make('td');
      return {
        element: cell,
        draw([label, text]) {
          setText(cell, text);
          setAttribute(cell, 'data-label', translate(label));
        },
      };
    },
  });
  return { element, draw };
}
