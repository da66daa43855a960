import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createStatusScene } from '../src/control/status/statusScene.fixture.ts';
import { createFarmSettings } from '../src/modules/farm/farmSettings.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const VILLAGES = 30;

/** The control page asks for the whole status every second. */
export async function bench(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-status-'));
  const farmSettings = createFarmSettings(() => folder);
  farmSettings.setSendAllEnabled(true);
  const { getSendAllEnabled } = farmSettings;
  const { buildControlStatusSnapshot } = createStatusScene({ villageCount: VILLAGES, getSendAllEnabled });
  try {
    const value = medianMs(buildControlStatusSnapshot, 300);
    return [{ name: `status of ${VILLAGES} villages`, value, unit: 'ms', limit: 2 }];
  } finally {
    rmSync(folder, { recursive: true });
  }
}
