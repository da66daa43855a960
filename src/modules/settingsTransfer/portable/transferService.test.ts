/*
 * Runs exports and imports against a device from the fixture. Most tests export that device's own
 * settings, change a few paths in the document and import the result, so whatever a case doesn't
 * name is valid and equal to what is stored. From there they follow the two steps, a preview that
 * hands out a token and an apply that spends it, and then look at the stores, the running config
 * and the backup folder.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { templateOf } from '../../economy/templates/templates.fixture.ts';
import { expectMode } from '../../storage/fileMode.fixture.ts';
import { changed, createDevice, type Device, diskFull, HOST, nested, succeeded } from '../device.fixture.ts';

/**
 * The time stamp has hyphens where colons and the dot stood. It can be written out here because
 * the device's clock stands still, which also makes a second backup collide with the first.
 */
const BACKUP = 'taloven-settings-backup-2026-03-14T12-00-00-000Z';
const TEMPLATES = 'settings.buildTemplates.templates';

const exported = (device: Device) => succeeded(device.transfer.exportSettings()).document;
/**
 * A key of the changes is a path into the document. A value of undefined leaves the field out, as
 * JSON text can't hold it.
 */
const preview = (device: Device, changes: Record<string, unknown>) =>
  device.transfer.previewImport(JSON.stringify(changed(exported(device), changes)));
/**
 * The preview has to succeed, since apply needs its token. The answer of apply is returned
 * unchecked, so a test may expect a failure as well.
 */
const importing = (device: Device, changes: Record<string, unknown>) =>
  device.transfer.applyImport(succeeded(preview(device, changes)).token);

// Several rows hold two faults and so fix the order of the checks: format before version, version
// before unknown fields, reserved keys before unknown fields. The pair nested(16) and nested(15)
// marks the depth limit, as the shallower one gets past it and is refused merely for its unknown
// name.
test.each<[Record<string, unknown>, string, object | null]>([
  [{ format: 'other', schemaVersion: 2 }, 'wrong-format', null],
  [{ schemaVersion: 2, more: 1 }, 'unsupported-version', { schemaVersion: 2 }],
  [{ schemaVersion: 1.5 }, 'invalid-structure', { field: 'schemaVersion' }],
  [{ more: 1, 'settings.farm.__proto__': {} }, 'invalid-structure', { field: '__proto__' }],
  [{ more: nested(16) }, 'invalid-structure', { field: null }],
  [{ more: nested(15) }, 'unsupported-field', { field: 'more' }],
  [{ exportedAt: 'soon' }, 'invalid-value', { field: 'exportedAt' }],
  [{ appVersion: undefined }, 'invalid-value', { field: 'appVersion' }],
  [{ appVersion: '1'.repeat(65) }, 'invalid-value', { field: 'appVersion' }],
  [{ sourceWorld: undefined }, 'invalid-structure', { field: 'sourceWorld' }],
  [{ 'sourceWorld.host': HOST.toUpperCase() }, 'invalid-value', { field: 'sourceWorld' }],
  [{ 'sourceWorld.host': `${HOST}.` }, 'invalid-value', { field: 'sourceWorld' }],
  [{ 'sourceWorld.port': 1 }, 'invalid-value', { field: 'sourceWorld' }],
  [{ 'settings.login': {} }, 'unsupported-field', { section: 'login' }],
  [{ 'settings.npcExchange': undefined }, 'invalid-structure', { section: 'npcExchange' }],
  [{ 'settings.general.language': 'EN' }, 'invalid-value', { reason: 'invalid-language' }],
  [{ 'settings.farm.farmEnabled': true }, 'unsupported-field', { section: 'farm', field: 'farmEnabled' }],
  [{ 'settings.farm.farmListCount': undefined }, 'invalid-structure', { field: 'farmListCount' }],
  [{ 'settings.farm.farmListCount': '3' }, 'invalid-value', { field: 'farmListCount' }],
  [{ 'settings.farm.intervalMinMinutes': 999 }, 'invalid-value', { field: null, reason: 'invalid-interval-range' }],
  [{ 'settings.npcExchange.ratioWeights.gold': 1 }, 'invalid-value', { field: 'ratioWeights' }],
  [{ 'settings.attackProtection.targetsByVillageId.1': { x: 1 } }, 'invalid-value', { field: 'targetsByVillageId' }],
  [{ [TEMPLATES]: {} }, 'invalid-structure', { field: 'templates' }],
  [{ [TEMPLATES]: Array.from({ length: 501 }, (_, n) => templateOf(`t${n}`)) }, 'invalid-value', {}],
  [{ [TEMPLATES]: [{}] }, 'invalid-value', { index: 0, reason: 'id-required' }],
  [{ [TEMPLATES]: [templateOf('a', 3)] }, 'invalid-value', { reason: 'template-schema-not-portable' }],
  [{ [TEMPLATES]: [templateOf('direct-a')] }, 'invalid-value', { reason: 'template-id-reserved' }],
  [{ [TEMPLATES]: [templateOf('a'), templateOf('a')] }, 'invalid-value', { index: 1, reason: 'template-id-duplicate' }],
])('refuses faulty file %#', (changes, code, details) => {
  expect(preview(createDevice(), changes)).toMatchObject({ error: `settings-file-${code}`, details });
});

test('takes a byte order mark, keeps what an older file lacks, and makes values canonical', () => {
  const device = createDevice();
  // The file below leaves this field out, so the value found after the import must be the device's
  // own.
  device.farm.update({ sendAllStartMode: 'start-all' });
  const older = changed(exported(device), {
    appVersion: null,
    'settings.farm.sendAllStartMode': undefined,
    'settings.farm.yellowSwordFarmListNames': [' Oases '],
    'settings.attackProtection.sendBeforeAttackSecondsMin': 5,
  });
  // The mark in front would make JSON.parse throw if it weren't removed first.
  const { token } = succeeded(device.transfer.previewImport(`\uFEFF${JSON.stringify(older)}`));
  succeeded(device.transfer.applyImport(token));
  // Canonical means here that the list name lost its outer spaces and that the 5 seconds were
  // raised to 15.
  expect(exported(device).settings).toMatchObject({
    farm: { sendAllStartMode: 'start-all', yellowSwordFarmListNames: ['Oases'] },
    attackProtection: { sendBeforeAttackSecondsMin: 15 },
  });
});

// Two unknown hosts are equal as values and still don't count as the same world, which is what the
// third row is for.
test.each([
  { source: HOST, current: HOST, status: 'same-world' },
  { source: 'ts2.example.com', current: HOST, status: 'different-world' },
  { source: null, current: null, status: 'source-world-unknown' },
  { source: HOST, current: null, status: 'current-world-unknown' },
])('$status: targets arrive only in their own world', ({ source, current, status }) => {
  const device = createDevice(current);
  const targets = { 1: { x: 3, y: 4 } };
  const { summary } = succeeded(
    importing(device, {
      sourceWorld: source && { host: source },
      'settings.attackProtection.targetsByVillageId': targets,
    }),
  );
  // A skipped target must also be missing from the announced changes: one change from {} to the
  // targets in the same world, none in the other cases.
  const applied = status === 'same-world';
  expect(summary.worldBound).toMatchObject({ status, applied });
  expect(summary.liveImpactChanges.map(({ from, to }) => [from, to])).toEqual(applied ? [[{}, targets]] : []);
  expect(device.config.autoDodge.targetsByVillageId).toEqual(applied ? targets : {});
});

// The rows differ by village ids alone. Villages 1 and 2 count as this account's, 8 and 9 as
// another's. A target for 9 is held back when it would replace one for 1, but taken when it would
// replace one for 8.
test.each([
  { whose: "another account's", own: '1', incoming: '9', applied: false },
  { whose: "this account's", own: '1', incoming: '2', applied: true },
  { whose: "another account's, with nothing to lose here", own: '8', incoming: '9', applied: true },
])('dodge targets in the same world: $whose', ({ own, incoming, applied }) => {
  const device = createDevice();
  const [ownTargets, incomingTargets] = [{ [own]: { x: 3, y: 4 } }, { [incoming]: { x: 5, y: 6 } }];
  // The config is passed along so that the running bot starts with its own targets too, and the
  // check below can tell kept from replaced.
  device.protection.update({ targetsByVillageId: ownTargets }, device.config);
  const { summary } = succeeded(importing(device, { 'settings.attackProtection.targetsByVillageId': incomingTargets }));
  expect(device.config.autoDodge.targetsByVillageId).toEqual(applied ? incomingTargets : ownTargets);
  expect(summary.worldBound).toMatchObject({ status: 'same-world', applied });
  expect(summary.liveImpactChanges).toHaveLength(applied ? 1 : 0);
});

test('a token serves one apply of the last preview, in the world it was made for', () => {
  const device = createDevice();
  const tokenOf = () => succeeded(preview(device, {})).token;
  const notPending = { error: 'settings-import-not-pending' };
  const first = tokenOf();
  const second = tokenOf();
  // The wrong token must not use up the pending import, as the second one is applied right after
  // it.
  expect(device.transfer.applyImport(first)).toMatchObject(notPending);
  succeeded(device.transfer.applyImport(second));
  expect(device.transfer.applyImport(second)).toMatchObject(notPending);

  // A preview that fails still drops the import before it, so this good token is worthless
  // afterwards.
  const dropped = tokenOf();
  expect(device.transfer.previewImport('{')).toMatchObject({ error: 'settings-file-invalid-json' });
  expect(device.transfer.applyImport(dropped)).toMatchObject(notPending);

  const moved = tokenOf();
  device.world.host = null;
  expect(device.transfer.applyImport(moved)).toMatchObject({ error: 'settings-import-world-changed' });
  // Of the five applies only one got as far as the backup; the others were turned away before it.
  expect(device.listBackups()).toHaveLength(1);
});

test('a template replaces a newer one of its id, which is counted and backed up as a template file', () => {
  const device = createDevice();
  const newer = templateOf('b', 3);
  // Version 3 is one that exports leave out. Of the two such templates, b is about to be replaced
  // and d is not, so just b needs a file of its own.
  device.library.saveBuildTemplates([templateOf('a'), newer, templateOf('d', 3)]);
  const answer = succeeded(importing(device, { [TEMPLATES]: [templateOf('c'), templateOf('b', 2)] }));

  expect(answer.summary.buildTemplates).toEqual({ total: 2, added: 1, replaced: 1 });
  const stored = device.library.loadBuildTemplates().templates.map(({ id, schemaVersion }) => id + schemaVersion);
  // The merge left a and d alone, added c and put version 2 of b in place of version 3.
  expect(stored.sort()).toEqual(['a1', 'b2', 'c1', 'd3']);
  expect(device.listBackups()).toEqual([`${BACKUP}.json`, `${BACKUP}.template-1.json`]);
  expect(JSON.parse(device.readBackup(`${BACKUP}.template-1.json`)).template).toEqual(newer);
  for (const name of device.listBackups()) expectMode(join(device.backups, name), 0o600);

  // The backup is an ordinary settings file. Importing it makes another backup under the same time
  // stamp, hence the -1.
  const { token } = succeeded(device.transfer.previewImport(device.readBackup(answer.backupFileName)));
  expect(device.transfer.applyImport(token)).toMatchObject({ backupFileName: `${BACKUP}-1.json` });
});

test('a restore that fails is named, and the others still run', () => {
  const device = createDevice();
  const { save } = device.farm.store;
  // The first save is the import's write and works; the next one is the restore and fails. The
  // exchange section, which comes after farm, fails at once and so sets off the rollback.
  vi.spyOn(device.farm.store, 'save').mockImplementationOnce(save).mockImplementation(diskFull);
  vi.spyOn(device.npc.store, 'save').mockImplementation(diskFull);

  expect(importing(device, { 'settings.general.language': 'de', 'settings.farm.farmListCount': 77 })).toMatchObject({
    message: 'Importing section "npcExchange" failed: disk full',
    details: { section: 'npcExchange', rolledBack: false, notRestored: ['farm'], backupFileName: `${BACKUP}.json` },
  });
  // General was written before farm and is restored after it, so this shows that the failed
  // restore didn't end the loop.
  expect(device.app.effective().language).toBe('en');
  // The config is told after the last write, which was never reached here.
  expect(device.config.accountFarmListCount).not.toBe(77);
});

test('without a backup nothing is written, and a damaged library stops export and import', () => {
  const device = createDevice();
  const text = JSON.stringify(exported(device));
  // A file where the folder should be keeps the backup from being written.
  writeFileSync(device.backups, 'a file in the way');
  expect(importing(device, { 'settings.general.language': 'de' })).toMatchObject({
    error: 'settings-import-backup-failed',
  });
  expect(device.app.effective().language).toBe('en');

  // The text was exported while the library could still be read, so the preview fails on the
  // current settings and not on the file.
  writeFileSync(join(device.root, 'templates.json'), '{');
  expect(device.transfer.exportSettings()).toMatchObject({ error: 'settings-current-unreadable' });
  expect(device.transfer.previewImport(text)).toMatchObject({ error: 'settings-current-unreadable' });
});
