/*
 * Checks which state and time the dashboard shows for the next farm run. Each row describes a
 * situation in minutes from a fixed now; `runOf` lays it over the calm preview scene and passes
 * status, settings and clock to the code under test. The rows pit the published pause against the
 * fallback, which works the break out from the account's session and the settings.
 */
import { expect, test } from 'vitest';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { SCENES } from '../preview/scenes.ts';
import { getDashboardFarmRun } from './farmRun.ts';

const NOW = Date.UTC(2026, 11, 26, 13);
const MINUTE = 60_000;
const at = (minutes: number) => NOW + minutes * MINUTE;
const { status, longBreakSettings } = SCENES.calm({ now: NOW });

type Scene = {
  /** In minutes from now. */
  nextRun: number | null;
  /** The back end says that the farm is held by a long break until then. */
  heldUntil?: number;
  /** What the back end publishes of the farm's breaks, and what it has to fall back on. */
  isPublished?: false;
  /**
   * Minutes left of the account's break; when left out, the session is active.
   */
  accountBreakLeft?: number;
  earlyReturn?: number;
  /**
   * Matters only for a run that is due: a later one stays a countdown.
   */
  isInspecting?: true;
};

/**
 * Overrides just the fields a row names and spreads the rest from the scene, which the rows share
 * and which must therefore not be mutated.
 */
function runOf({ nextRun, heldUntil, isPublished, accountBreakLeft, earlyReturn = 0, isInspecting }: Scene) {
  const { liveStatus } = status;
  // With `longBreak` null no mode is published, and only then do the session and the early return
  // count. That is why the same 20-minute account break is ignored in one row and holds the farm
  // in the next.
  const scene: StatusSnapshot = {
    ...status,
    inspection: { ...status.inspection, active: isInspecting ?? false },
    longBreak: isPublished === false ? null : status.longBreak,
    farm: {
      ...status.farm,
      nextRunAt: nextRun === null ? null : at(nextRun),
      pause: heldUntil === undefined ? null : { reason: 'long-break', resumeAt: at(heldUntil) },
    },
    liveStatus: liveStatus && {
      ...liveStatus,
      session: {
        ...liveStatus.session,
        state: accountBreakLeft === undefined ? 'active' : 'break',
        timeLeft: { kind: 'break-remaining', ms: (accountBreakLeft ?? 0) * MINUTE },
      },
    },
  };
  const { modules } = longBreakSettings;
  const farm = { ...modules.farm, earlyReturnMinutes: earlyReturn };
  return getDashboardFarmRun(scene, { ...longBreakSettings, modules: { ...modules, farm } }, NOW);
}

// `due` is the expected timer in minutes. Coming back 8 minutes early from a break with 20 left
// gives 20 - 8 = 12, later than the run at 5, so the break holds it. With 30 the return lies 10
// minutes in the past, and the run at 5 counts again.
test.each<Scene & { state: string; due: number | null; why: string }>([
  { nextRun: 24, state: 'countdown', due: 24, why: 'later' },
  { nextRun: 0, state: 'now', due: 0, why: 'due' },
  { nextRun: 0, isInspecting: true, state: 'inspection', due: 0, why: 'due, but nobody may play' },
  { nextRun: null, state: 'unknown', due: null, why: 'nobody knows' },
  { nextRun: 5, heldUntil: 20, state: 'after-break', due: 20, why: 'falls into the break' },
  { nextRun: null, heldUntil: 20, state: 'after-break', due: 20, why: 'planned once the break is over' },
  { nextRun: 30, heldUntil: 20, state: 'countdown', due: 30, why: 'the break ends first' },
  { nextRun: 0, heldUntil: -1, state: 'now', due: 0, why: 'the break is over' },
  { nextRun: 5, accountBreakLeft: 20, state: 'countdown', due: 5, why: 'what is published counts alone' },
  { nextRun: 5, isPublished: false, accountBreakLeft: 20, state: 'after-break', due: 20, why: 'told by the account' },
  {
    nextRun: 5,
    isPublished: false,
    accountBreakLeft: 20,
    earlyReturn: 8,
    state: 'after-break',
    due: 12,
    why: 'back early',
  },
  {
    nextRun: 5,
    isPublished: false,
    accountBreakLeft: 20,
    earlyReturn: 30,
    state: 'countdown',
    due: 5,
    why: 'back already',
  },
])('the farm run is $state: $why', ({ state, due, why: _, ...scene }) => {
  // Compares `state` and `at` alone; `mode`, `published` and `resumeMs` are left unchecked.
  expect(runOf(scene)).toMatchObject({ state, at: due === null ? null : at(due) });
});
