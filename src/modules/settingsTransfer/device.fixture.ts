/*
 * Sets up a throwaway device for tests: settings stores that share one temporary folder, a config
 * with two villages, and the portable and shared services wired over them. Both services take the
 * current host from the mutable `world` object and write backups to one folder, so a test can
 * switch worlds or inspect backups between two calls. The helpers below prepare altered documents,
 * unwrap successful answers and supply deep or failing input.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { vi } from 'vitest';
import { createConfig } from '../../config/config.ts';
import { createAppSettings } from '../appSettings/appSettings.ts';
import { createAttackProtectionSettings } from '../attackProtection/attackProtectionSettings.ts';
import { temporaryLibrary } from '../economy/templates/templates.fixture.ts';
import { createFarmSettings } from '../farm/farmSettings.ts';
import { createLongBreakSettings } from '../longBreaks/longBreakSettings.ts';
import { createMarketSettings } from '../market/settings/marketSettings.ts';
import { createNpcSettings } from '../npcExchange/settings/npcSettings.ts';
import { buildSafeDefaultVillage } from '../villages/defaultVillage.ts';
import { createVillageSettings } from '../villages/villageSettings.ts';
import { createVillageStore } from '../villages/villageStore.ts';
import {
  createFarmSection,
  createGeneralSection,
  createNpcExchangeSection,
  createProtectionSection,
} from './portable/flatSections.ts';
import { createBuildTemplatesSection } from './portable/templatesSection.ts';
import { createSettingsTransferService } from './portable/transferService.ts';
import { createSharedSettingsDocumentService } from './shared/documentService.ts';
import { createMilitarySection } from './shared/militarySection.ts';
import { createLongBreakSection, createMarketSection } from './shared/recordSections.ts';

export type Device = ReturnType<typeof createDevice>;

/**
 * The default for the selected world. The village store is tied to it too, and stays so even when
 * createDevice is given another host or null.
 */
export const HOST = 'ts1.example.com';

/** Every module's real settings store in a folder that goes with the test, two villages, and both services. */
export function createDevice(host: string | null = HOST) {
  // Silences log output. The spy stays until the test run restores its mocks.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const { folder: root, library } = temporaryLibrary();
  const folder = () => root;
  const config = createConfig();
  config.villages = [buildSafeDefaultVillage('1', 'Oakford'), buildSafeDefaultVillage('2', 'Millbrook')];
  const cleared = () => ({ ok: true, cleared: [] });
  const stores = {
    library,
    app: createAppSettings(folder),
    farm: createFarmSettings(folder),
    npc: createNpcSettings(folder),
    protection: createAttackProtectionSettings(folder),
    breaks: createLongBreakSettings({ folder, longBreaks: { dropSharedWindow() {} } }),
    market: createMarketSettings(folder),
    villages: createVillageSettings({
      config,
      store: createVillageStore({ folder, getSelectedGameWorldUrl: () => `https://${HOST}` }),
      getTrainingBuildingStates: () => ({
        clearVillageBuildingStates: vi.fn().mockImplementation(cleared),
        clearBuildingSchedule: vi.fn().mockImplementation(cleared),
        makeVisitDue: vi.fn().mockImplementation(cleared),
      }),
      onSettingsChanged() {},
    }),
  };
  // Made at each use, so that a test can put a fault into a store.
  const getPortableSections = () => [
    createGeneralSection(stores.app),
    createFarmSection(stores.farm, config),
    createNpcExchangeSection(stores.npc, config),
    createProtectionSection(stores.protection, config, () => config.villages),
    createBuildTemplatesSection(library),
  ];
  // An object rather than a bare string: the services read `world.host` at call time, so a test
  // can change the host after the device is built, for example between preview and import.
  const world = { host };
  const backups = join(root, 'backups');
  const resolveBackupDir = () => backups;

  return {
    ...stores,
    root,
    backups,
    config,
    world,
    // The backup folder may not exist before the first backup, and that counts as an empty list.
    // Sorting gives a stable order, which the directory listing doesn't promise.
    listBackups: () => (existsSync(backups) ? readdirSync(backups).sort() : []),
    readBackup: (name: string) => readFileSync(join(backups, name), 'utf8'),
    transfer: createSettingsTransferService({
      getSections: getPortableSections,
      // Has a hyphen and a plus sign, both of which asAppVersion accepts, so the version survives
      // an export unchanged.
      getAppVersion: () => '1.2.3-beta+7',
      getSelectedWorldHost: () => world.host,
      resolveBackupDir,
      // Months count from zero, so 2 is March. Noon UTC keeps the local day at the 14th in zones
      // from UTC-12 to just under UTC+12, which matters where a file name follows the local
      // calendar.
      now: () => Date.UTC(2026, 2, 14, 12),
    }),
    shared: createSharedSettingsDocumentService({
      getPortableSections,
      getSharedSections: () => [
        createMilitarySection(stores.villages),
        createMarketSection(stores.market, config),
        createLongBreakSection(stores.breaks, config),
      ],
      getWorldProvenance: () => ({ host: world.host, source: 'workspace-binding', reason: null }),
      resolveBackupDir,
    }),
  };
}

/**
 * Narrows an answer to its success form or throws. The whole refusal goes into the error text, so
 * a failing test shows its code and details.
 */
export function succeeded<Answer extends { success: boolean }>(answer: Answer): Extract<Answer, { success: true }> {
  const isSuccess = (one: Answer): one is Extract<Answer, { success: true }> => one.success;
  if (isSuccess(answer)) return answer;
  throw new Error(`Refused: ${JSON.stringify(answer)}`);
}

/** A copy with the values at these dotted paths; undefined takes one away. */
export function changed(document: object, changes: Record<string, unknown>): object {
  // Works on a clone, so one base document can serve several cases.
  const copy = structuredClone(document);
  for (const [path, value] of Object.entries(changes)) {
    const steps = path.split('.');
    // Walks to the parent of the last step: `settings.farm.farmListCount` stops at
    // `settings.farm`, and a path of one step stops at the copy itself. A parent that doesn't
    // exist makes the next step throw.
    const holder = steps.slice(0, -1).reduce((record, step) => Reflect.get(record, step), copy);
    // Defined rather than assigned, because assigning to `__proto__` would swap the prototype
    // instead of adding a key. It must be enumerable, or the JSON step below would lose it.
    Object.defineProperty(holder, steps.at(-1) ?? '', { value, enumerable: true, configurable: true, writable: true });
  }
  // The round trip drops keys whose value is undefined and leaves what a file could really hold;
  // NaN, for instance, becomes null.
  return JSON.parse(JSON.stringify(copy));
}

/**
 * nested(0) is 0 and nested(2) is [[0]]: one array for each level. A negative or fractional count
 * would never reach the end.
 */
export function nested(levels: number): unknown {
  return levels === 0 ? 0 : [nested(levels - 1)];
}

export function diskFull(): never {
  throw new Error('disk full');
}
