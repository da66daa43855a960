import { readdirSync } from 'node:fs';
import { createAttackProtectionSettings } from '../../../modules/attackProtection/attackProtectionSettings.ts';
import { errorCode } from '../../../utils/errors.ts';
import { readOr } from '../../../utils/readOr.ts';
import { log } from '../log.ts';

/** On a phone nothing plays until the owner says so. Only attack detection is on where nothing is stored. */
export function seedAndroidFirstRunDefaults(appDataDir: string, settingsFolder: () => string): void {
  if (!isFreshAppData(appDataDir)) return;
  try {
    createAttackProtectionSettings(settingsFolder).store.save({ attackDetectionEnabled: false });
    log.info('fresh install: every module starts OFF (Attack Detection stored OFF)');
  } catch (error) {
    log.warn(`fresh install: the Attack Detection OFF default could not be stored (${errorCode(error) ?? 'error'})`);
  }
}

function isFreshAppData(appDataDir: string): boolean {
  return readOr(() => readdirSync(appDataDir).length === 0, false);
}
