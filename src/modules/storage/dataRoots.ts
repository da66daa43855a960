import { join } from 'node:path';
import { resolveStorageCategoryDir, STORAGE_CATEGORY } from './categories.ts';
import { createDataRootBoundary } from './dataRootBoundary.ts';

const stateDir = (folder = '') => join(resolveStorageCategoryDir(STORAGE_CATEGORY.STATE), folder);

/** The boundary of a store that has a folder in the state category. */
const stateRoot = (label: string, folder: string, envVar: string) =>
  createDataRootBoundary({ label, envVar, productionDir: () => stateDir(folder) });

export const SETTINGS_ROOT = createDataRootBoundary({
  label: 'Settings',
  envVar: 'QUELMAR_SETTINGS_ROOT',
  productionDir: () => resolveStorageCategoryDir(STORAGE_CATEGORY.CONFIG),
});

export const VILLAGES_ROOT = stateRoot('Village store', 'villages', 'QUELMAR_VILLAGES_ROOT');
export const FARM_ROOT = stateRoot('Farm state', 'farm', 'QUELMAR_FARM_ROOT');
export const BUILD_ROOT = stateRoot('Build data', 'build', 'QUELMAR_BUILD_ROOT');
export const MILITARY_ROOT = stateRoot('MILITARY building state', 'military', 'QUELMAR_MILITARY_ROOT');
export const HERO_ROOT = stateRoot('Hero state', 'hero', 'QUELMAR_HERO_ROOT');
export const MARKET_ROOT = stateRoot('Market journal', 'market', 'QUELMAR_MARKET_ROOT');
export const ATTACK_DETECTION_ROOT = stateRoot(
  'Incoming attack registry',
  'attackDetection',
  'QUELMAR_ATTACK_DETECTION_ROOT',
);
/** The dodge jobs lie in the state folder itself. */
export const AUTO_DODGE_ROOT = stateRoot('Auto-Dodge jobs', '', 'QUELMAR_AUTO_DODGE_ROOT');
export const WORKSPACE_ROOT = stateRoot('Workspace data', 'workspace', 'QUELMAR_WORKSPACE_ROOT');
export const ACTIVITY_ROOT = stateRoot('Activity journal', 'activity', 'QUELMAR_ACTIVITY_ROOT');
export const TELEMETRY_ROOT = stateRoot('Game telemetry state', 'telemetry', 'QUELMAR_TELEMETRY_ROOT');

/** The folder of the build tasks, whose store makes its own boundary: it answers with errors of its own. */
export const BUILD_TASKS_DIR = () => stateDir(join('build', 'tasks'));
