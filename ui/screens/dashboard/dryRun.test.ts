/*
 * Checks that a dodge is marked as a dry run wherever the dashboard speaks of it, and stays
 * unmarked in live mode. One moment is fed to four projections, so the lines can't disagree about
 * the mode.
 */
import { expect, test } from 'vitest';
import type { ExecutionHolder } from '../../../src/control/status/executionStatus.ts';
import { projectDodgeCard } from '../attackProtection/statusModel.ts';
import { projectExecution } from './execution.ts';
import { lookAheadAutoDodge } from './lookAhead/guards.ts';
import { momentWith, NOW, sectionWith } from './moment.fixture.ts';
import { getDashboardNext } from './nextAction.ts';

/**
 * The times agree with each other: an attack in 65 seconds with troops sent 60 seconds before it
 * gives a dispatch in 5 seconds, which is the 00:00:05 expected below.
 */
const nearestJob = {
  attackKey: '1:7',
  villageDid: '1',
  villageName: 'Holt',
  attackArrivalAt: NOW + 65_000,
  selectedSendBeforeAttackSeconds: 60,
  dispatchAt: NOW + 5_000,
  secondsUntilDispatch: 5,
  targetX: -13,
  targetY: 3,
  status: 'waiting',
} as const;

const dodging: ExecutionHolder = {
  module: 'autoDodge',
  action: 'dodge',
  label: 'AUTO_DODGE',
  priority: 'CRITICAL',
  villageId: null,
  villageName: null,
  startedAt: NOW,
  expectedMs: null,
};

test.each([
  { mode: 'live', wasDryRun: {}, added: '' },
  { mode: 'confirm-dry-run', wasDryRun: { latestWasDryRun: true }, added: ' · dry run' },
] as const)('of a dodge in mode $mode every line ends with "$added"', ({ mode, wasDryRun, added }) => {
  // The live case leaves latestWasDryRun out altogether instead of setting it to false.
  const latest = { latestTerminalStatus: 'executed', ...wasDryRun } as const;
  const moment = momentWith(sectionWith('autoDodge', { enabled: true, mode, nearestJob, ...latest }));
  const { status } = moment;
  // The order matches the expected list: current work, next action, look-ahead task, last result.
  expect([
    projectExecution(status, { holder: dodging, releasedAt: null }, null, NOW).action,
    getDashboardNext(moment)?.text,
    lookAheadAutoDodge(moment)[0]?.task,
    projectDodgeCard(status, []).lastResult,
  ]).toEqual(
    ['Moving troops to safety', 'Troops leave in 00:00:05', 'Troops leave', 'Completed'].map((line) => line + added),
  );
});
