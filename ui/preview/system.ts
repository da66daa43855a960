/*
 * Canned answers to the settings export, settings import and browser proxy commands. Each command
 * returns the constants declared above it and keeps no state, so saving the proxy settings or
 * applying an import changes nothing that a later command answers. Choosing an import file and
 * applying it share one summary, so what is shown before the import matches what is reported after
 * it.
 */
import type { CommandTargets } from '../../src/control/commandObject.ts';
import type { ProxyCheck } from '../../src/modules/proxy/browserProxyService.ts';
import type { PublicProxySettings } from '../../src/modules/proxy/proxySettingsStore.ts';
import type { ImportSummary } from '../../src/modules/settingsTransfer/portable/importPlan.ts';

const FILE_NAME = 'taloven-settings-2026-03-14.json';

/**
 * The sample covers several outcomes at once: two fields skipped because the export came from a
 * different world, three changed settings with live impact, and template counts that add up (2
 * added + 1 replaced = 3).
 */
const SUMMARY: ImportSummary = {
  schemaVersion: 1,
  exportedAt: '2026-03-14T18:42:00.000Z',
  appVersion: '0.1.0',
  sections: ['general', 'farm', 'npcExchange', 'attackProtection', 'buildTemplates'],
  worldBound: {
    status: 'different-world',
    applied: false,
    skipped: [
      { section: 'farm', field: 'yellowSwordFarmListNames' },
      { section: 'attackProtection', field: 'targetsByVillageId' },
    ],
  },
  liveImpactChanges: [
    { section: 'farm', field: 'sendAllEnabled', from: false, to: true },
    { section: 'npcExchange', field: 'dailyMaxSpendGold', from: 30, to: 60 },
    { section: 'attackProtection', field: 'autoDodgeMode', from: 'confirm-dry-run', to: 'live' },
  ],
  buildTemplates: { total: 3, added: 2, replaced: 1 },
};

const PROXY: PublicProxySettings = {
  enabled: true,
  type: 'http',
  host: 'gate.example.net',
  port: 8080,
  username: 'northwatch',
  hasPassword: true,
  unreadable: false,
  secureStorageAvailable: true,
};

const CHECK: ProxyCheck = {
  ok: true,
  code: null,
  tunnelEstablished: true,
  source: 'launch',
  checkedAt: SUMMARY.exportedAt,
  ip: '203.0.113.24',
  country: 'NL',
  city: 'Utrecht',
  org: 'Example Networks',
};

/**
 * `satisfies` checks the commands against CommandTargets without widening them to it, so callers
 * still see the exact answer types.
 */
export const SYSTEM_COMMANDS = {
  exportSettings: () => ({ success: true, fileName: FILE_NAME }),
  chooseSettingsImportFile: () => ({ success: true, token: 'preview', summary: SUMMARY, fileName: FILE_NAME }),
  applySettingsImport: () => ({
    success: true,
    summary: SUMMARY,
    backupFileName: 'taloven-settings-backup-2026-03-15T08-05-12-204Z.json',
    restartRequired: false,
  }),
  getBrowserProxySettings: () => ({ success: true, settings: PROXY, lastCheck: CHECK }),
  // The last check is null here, unlike in the other two proxy answers: a check made before the
  // save says nothing about the settings just saved.
  saveBrowserProxySettings: () => ({ success: true, code: 'proxy-settings-saved', settings: PROXY, lastCheck: null }),
  checkBrowserProxy: () => ({ success: true, check: CHECK, settings: PROXY, lastCheck: CHECK }),
} satisfies CommandTargets;
