/*
 * Gives the dodge tests a frozen clock, sample attacks and a scheduler that keeps its jobs in a
 * temporary folder. Tests move the fake clock from NOON, and may restart the scheduler or edit the
 * stored jobs in between to play a new run of the program.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { autoDodgeDefaults } from '../../config/protection.ts';
import type { DodgeConfig } from './dodgeTarget.ts';
import type { DetectedAttack } from './jobs/dodgeJob.ts';
import { createDodgeScheduler } from './jobs/dodgeScheduler.ts';
import { createJobsFile } from './jobs/jobsFile.ts';

export const NOON = Date.UTC(2027, 0, 5, 12);
/**
 * at(40) is 40 s after NOON, in milliseconds.
 */
export const at = (seconds: number): number => NOON + seconds * 1000;

export const attackIn = (seconds: number, attackKey = 'A'): DetectedAttack => ({
  attackKey,
  movementId: '70411',
  targetVillageDid: '20001',
  targetVillageName: 'Oakford',
  detectedAt: NOON,
  secondsUntilArrival: seconds,
  exactArrivalTime: '14:05:09',
});

/** A scheduler on a folder of its own, at noon of a clock that the test moves; its leads are 60 s. */
export function setUpScheduler({ random = Math.random } = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'dodge-'));
  const path = join(folder, 'auto-dodge-jobs.json');
  // Set before the scheduler is created, so that it starts at NOON.
  vi.useFakeTimers({ now: NOON });
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  onTestFinished(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
    rmSync(folder, { recursive: true });
  });

  const config: DodgeConfig = { autoDodge: autoDodgeDefaults(), villages: [{ x: -12, y: 7 }] };
  config.autoDodge.mode = 'live';
  config.autoDodge.targetsByVillageId = { 20001: { x: -13, y: 3 } };
  // Equal ends leave no span to draw from: an attack in 100 s has its troops leave at second 40.
  config.autoDodge.sendBeforeAttackSecondsRange = { min: 60, max: 60 };
  // Same config and folder but a new scheduler, so jobs carry over through the file alone.
  const restart = () => createDodgeScheduler({ config, random, file: createJobsFile(() => folder) });
  const stored = () => JSON.parse(readFileSync(path, 'utf8'));

  return {
    config,
    path,
    restart,
    stored,
    scheduler: restart(),
    /** Changes a job in the file, as an earlier run may have left it. */
    leave(jobKey: string, fields: object) {
      // Needs a file that was written before. Other jobs, and fields not named, stay as they are.
      const { jobs } = stored();
      writeFileSync(path, JSON.stringify({ jobs: { ...jobs, [jobKey]: { ...jobs[jobKey], ...fields } } }));
    },
  };
}
