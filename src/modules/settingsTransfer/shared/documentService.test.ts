/*
 * Tests how shared settings are built, checked, compared, applied and patched, mostly between two
 * devices from the fixture. The busy device acts as the source, since its values can be told from
 * the defaults of a fresh one. A payload is built from a device, often altered at a few paths, and
 * handed to another or to the same one. What must hold throughout is that a device's own switches
 * stay at home, that world-bound values stay within their world, and that an apply succeeds as a
 * whole or is taken back.
 */
import { createHash } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { templateOf } from '../../economy/templates/templates.fixture.ts';
import { changed, createDevice, type Device, diskFull, HOST, nested, succeeded } from '../device.fixture.ts';

const OTHER_HOST = 'ts2.example.com';
const BARRACKS = { type: 'barracks', buildingId: '19', unitId: '1' };
/**
 * This type passes the check of the document and is refused only when village 2 is written. That
 * makes it the means to fail late, after the other sections have been saved.
 */
const UNKNOWN_BUILDING = { 'military.villages.2.trainingBuildings': [{ ...BARRACKS, type: 'shipyard' }] };
const SWITCHES = { 1: { give: false, receive: true } };

/** A device on which every section differs from its defaults. */
function busyDevice(host = HOST): Device {
  const device = createDevice(host);
  const saves = [
    device.farm.update({
      farmListCount: 11,
      sendAllStartMode: 'start-all',
      yellowSwordFarmListNames: ['A'],
    }),
    device.npc.update({ dailyMaxSpendGold: 12 }),
    device.protection.update({
      autoDodgeMode: 'live',
      telegramChatIds: ['4711'],
      targetsByVillageId: { 1: { x: 3, y: 4 } },
    }),
    device.breaks.update({ durationMaxMinutes: 77 }),
    device.market.update({ enabled: true, mode: 'live', donorReservePercent: 45, villages: SWITCHES }),
    device.villages.updateVillageSettings('1', {
      military: { enabled: true, trainingBuildings: [BARRACKS], resourceMode: 'military', cropThreshold: 50 },
    }),
  ];
  // An update answers a refusal instead of throwing it, so without this check a device could keep
  // its defaults unnoticed.
  for (const saved of saves) succeeded(saved);
  // The version 3 template is one that doesn't travel; its id is looked for in the payload later
  // on.
  device.library.saveBuildTemplates([templateOf('a'), templateOf('mine', 3)]);
  return device;
}

/**
 * Index 0 is village 1, the one that busyDevice sets up, and index 1 is village 2.
 */
const militaryOf = (device: Device, index = 0) => device.villages.getVillageSettingsSnapshot()[index]?.military;

test('carries every shared value to a device of the same world, and nothing that is a device’s own', () => {
  const source = busyDevice();
  const target = createDevice();
  // Read before the apply, to show afterwards that the target's own modes are still there.
  const { autoDodgeMode } = target.protection.effective();
  const { scheduleMode } = target.npc.effective();
  const payload = source.shared.buildPayload();
  expect(payload.meta).toEqual({ schema: 'taloven-shared-settings', schemaVersion: 3, sourceWorldHost: HOST });
  // Searching the whole text finds a private field at whatever depth it might slip in: the chat
  // id, the modes and the newer template.
  expect(JSON.stringify(payload)).not.toMatch(
    /4711|telegram|autoDodgeMode|sendAllStartMode|scheduleMode|offersMode|mine/,
  );

  expect(target.shared.applyPayload(payload)).toMatchObject({
    appliedSections: ['farm', 'npcExchange', 'attackProtection', 'buildTemplates', 'longBreak', 'market', 'military'],
    skippedWorldBound: [],
  });
  // Both digests leave out what is a device's own, so they agree although the two devices still
  // differ in their switches.
  expect(target.shared.localDigest()).toBe(source.shared.comparableDigest(payload));
  expect(target.npc.effective()).toMatchObject({ dailyMaxSpendGold: 12, scheduleMode });
  // The market is on and live at the source, yet off and in dry-run here: the reserve and the
  // villages travelled, the two switches did not.
  expect(target.config).toMatchObject({
    accountFarmListCount: 11,
    autoDodge: { mode: autoDodgeMode, targetsByVillageId: { 1: { x: 3, y: 4 } } },
    humanBehavior: { longBreak: { durationMaxMinutes: 77 } },
    market: { enabled: false, mode: 'dry-run', donorReservePercent: 45, villages: SWITCHES },
  });
});

// An unknown world is treated like a foreign one: null is no licence to take world-bound values.
test.each([OTHER_HOST, null])('a device in world %s keeps its own world-bound values', (host) => {
  const target = createDevice(host);
  const before = militaryOf(target);
  expect(succeeded(target.shared.applyPayload(busyDevice().shared.buildPayload())).skippedWorldBound).toEqual([
    'farm.yellowSwordFarmListNames',
    'attackProtection.targetsByVillageId',
    'market.villages',
    'military',
  ]);
  // Skipping goes by field and not by section, so the count from the same farm section still
  // arrives.
  expect(target.config.accountFarmListCount).toBe(11);
  expect([target.config.market.villages, target.config.autoDodge.targetsByVillageId]).toEqual([{}, {}]);
  expect(militaryOf(target)).toEqual(before);
});

// A row with undefined for its message must be accepted. These are the last two: further fields in
// a village entry, a village the device doesn't have, odd values in fields that don't travel and a
// source world that is no text are all put up with.
test.each<[Record<string, unknown>, string | undefined]>([
  [{ general: {} }, 'Unsupported shared section(s): general.'],
  [{ 'farm.constructor': 1 }, 'The shared settings contain a reserved key.'],
  [{ market: nested(16) }, 'The shared settings contain a reserved key.'],
  [{ 'meta.schemaVersion': '3' }, 'The shared settings carry no recognised schema.'],
  [{ 'meta.schemaVersion': 4 }, 'The shared settings were saved by a newer TALOVEN version.'],
  [{ 'attackProtection.telegramChatIds': ['1'] }, 'The shared "attackProtection" section is malformed.'],
  [{ 'farm.farmListCount': undefined }, 'Section "farm" is missing field(s): farmListCount.'],
  [{ 'military.more': 1 }, 'The military section is malformed.'],
  [
    { 'military.villages': Object.fromEntries(Array.from({ length: 501 }, (_, id) => [id, {}])) },
    'The military section lists too many villages.',
  ],
  [{ 'military.villages.x': { trainingBuildings: [] } }, 'A military village entry is malformed.'],
  [{ 'military.villages.1.trainingBuildings': undefined }, 'A military village entry is malformed.'],
  [{ 'military.villages.1.cropThreshold': 1_000_001 }, 'A military village entry is malformed.'],
  [{ 'military.villages.1.more': 1, 'military.villages.999': { trainingBuildings: [] } }, undefined],
  [{ 'farm.sendAllStartMode': 'odd', 'attackProtection.autoDodgeMode': 'odd', 'meta.sourceWorldHost': 7 }, undefined],
])('judges document %# before it writes anything', (changes, message) => {
  const device = createDevice();
  const answer = device.shared.applyPayload(changed(device.shared.buildPayload(), changes));
  expect(answer.success ? undefined : answer.message).toBe(message);
  // A backup comes before the first write, so an empty folder proves that a refused document was
  // judged before that.
  expect(device.listBackups().length > 0).toBe(answer.success);
});

test('only an upload is measured, in bytes', () => {
  const { shared } = createDevice();
  const padded = (padding: string) => changed(shared.buildPayload(), { 'military.villages.1.padding': padding });
  // Brings the document to 262,143 bytes. One x more makes 262,144 and passes; é takes two bytes
  // in UTF-8, makes 262,145 and is refused, although both texts have the same number of
  // characters.
  const filling = 'x'.repeat(262_143 - Buffer.byteLength(JSON.stringify(padded(''))));
  expect(shared.validateForUpload(padded(`${filling}x`)).success).toBe(true);
  expect(shared.validateForUpload(padded(`${filling}é`))).toMatchObject({ error: 'shared-settings-too-large' });
  // The same oversized document is valid when it comes in, as the limit is for uploads alone.
  expect(shared.validatePayload(padded(`${filling}é`)).success).toBe(true);
  expect(shared.validatePayload({})).toMatchObject({ error: 'shared-settings-empty' });
});

test('the digest is that of the canonical sections, without stamp, legacy fields and defaults', () => {
  const { shared, breaks, market } = createDevice();
  // The switch is a device's own. Apart from it the section equals the defaults, and such a
  // section is left out of the payload.
  market.update({ enabled: true });
  expect(Object.keys(shared.buildPayload())).not.toContain('market');
  // Just two values count here. The stamp goes, so does the mode that doesn't travel, the breaks
  // equal their defaults and the market is no valid section. Sorting the keys then gives a before
  // b, whatever order they came in.
  const payload = { meta: {}, farm: { b: 1, a: 2, sendAllStartMode: 'x' }, longBreak: breaks.defaults, market: 'odd' };
  expect(shared.comparableDigest(payload)).toBe(createHash('sha256').update('{"farm":{"a":2,"b":1}}').digest('hex'));
  // A list is no document, so there is nothing to compare and the answer is null, not a digest of
  // nothing.
  expect(shared.comparableDigest([])).toBeNull();
});

test('absent or invalid breaks and market mean the defaults, and the backup keeps what they were', () => {
  const device = busyDevice();
  const before = { longBreak: device.breaks.effective(), market: device.market.effective() };
  const { military } = device.shared.buildPayload();
  // The fresh device's payload has no market section, as it would hold defaults, and the 7 is no
  // valid break. Both end in the defaults, but only the invalid one is reported as a fallback.
  const answer = succeeded(device.shared.applyPayload(changed(createDevice().shared.buildPayload(), { longBreak: 7 })));

  expect(answer).toMatchObject({ longBreakFellBackToDefaults: true, marketFellBackToDefaults: false });
  expect(device.breaks.effective()).toEqual(device.breaks.defaults);
  expect(device.breaks.incomingNotice()).not.toBeNull();
  // Falling back stops at the device's own switches: the market stays on and live.
  expect(device.market.effective()).toEqual({ ...device.market.defaults, enabled: true, mode: 'live' });
  // These three have no place in a settings file, so each gets a file beside the backup with the
  // values from before the apply.
  for (const [name, content] of Object.entries({ ...before, military })) {
    expect(JSON.parse(device.readBackup(answer.backupFileName.replace('.json', `.${name}.json`)))).toEqual(content);
  }
  expect(device.transfer.previewImport(device.readBackup(answer.backupFileName)).success).toBe(true);
});

// What a missing threshold means depends on the schema: under 1 it says nothing and the stored 50
// stays, under 2 it means that none is set.
test.each([
  { schemaVersion: 1, cropThreshold: 50 },
  { schemaVersion: 2, cropThreshold: undefined },
])('under schema $schemaVersion a bare village entry leaves the threshold at $cropThreshold', (row) => {
  const device = busyDevice();
  // Gives village 2 the older flag in place of a military record. Such a village is skipped and
  // named in the answer, while village 1 is applied.
  delete device.config.villages[1]?.military;
  Object.assign(device.config.villages[1] ?? {}, { isMilitaryEnabled: true });
  const bare = { trainingBuildings: [] };
  const changes = { 'meta.schemaVersion': row.schemaVersion, 'military.villages': { 1: bare, 2: bare } };
  const answer = succeeded(device.shared.applyPayload(changed(device.shared.buildPayload(), changes)));
  expect([militaryOf(device)?.enabled, militaryOf(device)?.cropThreshold]).toEqual([true, row.cropThreshold]);
  expect(answer.skippedMilitaryVillages).toEqual([{ villageId: '2', reason: 'legacy-military-record' }]);
});

test('a village that refuses takes everything back, and trying again writes no second backup', () => {
  // The spy is undone at the end of the test by using, also when an expectation throws.
  using _warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const device = createDevice();
  // A template that the payload can't carry, so a rollback that restored shared values alone would
  // lose it.
  device.library.saveBuildTemplates([templateOf('a', 3)]);
  const state = () =>
    structuredClone([device.shared.buildPayload(), device.library.loadBuildTemplates(), device.config.market]);
  const before = state();
  const payload = changed(busyDevice().shared.buildPayload(), UNKNOWN_BUILDING);

  const first = device.shared.applyPayload(payload);
  expect(first).toMatchObject({ message: 'Applying shared military settings failed.', details: { rolledBack: true } });
  expect(state()).toEqual(before);
  // The state compared above is mostly that of the stores; this looks at the running config, which
  // must not have seen the 11.
  expect(device.config.accountFarmListCount).not.toBe(11);
  const backups = device.listBackups();
  // Equal answers include the backup's name, so the second attempt used the file of the first.
  expect(device.shared.applyPayload(payload)).toEqual(first);
  expect(device.listBackups()).toEqual(backups);

  // Any change to the current settings makes the old backup stale. The next attempt fails as
  // before, but first writes a full new set of files, which doubles the count.
  device.farm.update({ farmListCount: 9 });
  device.shared.applyPayload(payload);
  expect(device.listBackups()).toHaveLength(2 * backups.length);
});

test('a restore that fails is answered and logged', () => {
  using warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const device = createDevice();
  const payload = changed(busyDevice().shared.buildPayload(), UNKNOWN_BUILDING);
  const { write } = device.breaks;
  // The section's restore goes through the same write. The first call applies the breaks, the
  // military section then fails, and the second call, meant to take the breaks back, throws.
  vi.spyOn(device.breaks, 'write').mockImplementationOnce(write).mockImplementation(diskFull);
  expect(device.shared.applyPayload(payload)).toMatchObject({
    details: { rolledBack: false, notRestored: ['longBreak'] },
  });
  expect(warnings.mock.calls.join()).toContain('Not restored: longBreak');
});

test('without a backup nothing is applied', () => {
  const device = createDevice();
  const digest = device.shared.localDigest();
  // A file in place of the folder makes the backup fail, which has to end the apply before its
  // first write.
  writeFileSync(device.backups, 'a file in the way');
  const answer = device.shared.applyPayload(busyDevice().shared.buildPayload());
  expect(answer).toMatchObject({ error: 'shared-settings-backup-failed' });
  expect(device.shared.localDigest()).toBe(digest);
});

// Missing or unusable remote values mostly count as a match: a farm field left out, an empty
// template list, a break of 7. So do world-bound values from another world. An absent break
// section means the defaults, though, and differs from the 77 minutes stored here. An absent
// threshold differs under the current schema but not under schema 1, and naming village 2 keeps
// the difference in village 1 out of sight.
test.each<[string, Record<string, unknown>, boolean, string[]?]>([
  ['farm', { 'farm.farmListCount': 8 }, false],
  ['farm', { 'npcExchange.dailyMaxSpendGold': 1, 'farm.farmListCount': undefined }, true],
  ['farm', { 'farm.yellowSwordFarmListNames': [], 'meta.sourceWorldHost': OTHER_HOST }, true],
  ['buildTemplates', { 'buildTemplates.templates': [] }, true],
  ['buildTemplates', { 'buildTemplates.templates.0.name': 'other' }, false],
  ['longBreak', { longBreak: undefined }, false],
  ['longBreak', { longBreak: 7 }, true],
  ['market', { 'market.villages': {} }, false],
  ['market', { 'market.villages': {}, 'meta.sourceWorldHost': OTHER_HOST }, true],
  ['military', { 'military.villages.1.cropThreshold': undefined }, false],
  ['military', { 'military.villages.1.cropThreshold': undefined }, true, ['2']],
  ['military', { 'military.villages.1.cropThreshold': undefined, 'meta.schemaVersion': 1 }, true],
])('%s after %j still matches: %s', (key, changes, matches, villageIds) => {
  const { shared } = busyDevice();
  expect(shared.remoteSectionMatchesLocal(changed(shared.buildPayload(), changes), key, { villageIds })).toBe(matches);
});

// Each save lists what is sent and the paths that may differ in the remote document afterwards;
// comparing the whole payload shows that the rest stayed as it was.
test('a save replaces its own section, or its own village, and nothing else', () => {
  const remote = busyDevice().shared.buildPayload();
  const { shared, market } = createDevice();
  const entry = { enabled: true, trainingBuildings: [] };
  // Apart from the switch, the market sent equals the defaults, so its section disappears and the
  // schema version drops from 3 to 2.
  const saves: [string, unknown, Record<string, unknown>][] = [
    ['market', { ...market.defaults, enabled: true }, { market: undefined, 'meta.schemaVersion': 2 }],
    ['buildTemplates', { templates: [templateOf('n', 3), {}] }, { 'buildTemplates.templates': [{}] }],
    ['military', { villages: { 1: entry, 2: { ...entry, resourceShares: {} } } }, { 'military.villages.2': entry }],
  ];
  for (const [key, value, changes] of saves) {
    // The military value also names village 1, but just village 2 is to be saved, so the remote
    // entry of village 1 must survive.
    const { payload } = succeeded(shared.composeSectionPatch(remote, key, value, { villageIds: ['2'] }));
    expect(payload).toEqual(changed(remote, changes));
  }
  expect(shared.composeSectionPatch(remote, 'general', {})).toMatchObject({ error: 'shared-settings-section-unknown' });
});

test('a device of another world saves no world-bound value', () => {
  const remote = busyDevice().shared.buildPayload();
  // The device sends its own current values, which have an empty name list and no market villages.
  // Sending those along would wipe what the other world has stored.
  const { shared } = createDevice(OTHER_HOST);
  const save = (key: string) => shared.composeSectionPatch(remote, key, shared.localSectionValue(key));
  expect(save('farm')).toMatchObject({
    payload: { meta: { sourceWorldHost: HOST }, farm: { yellowSwordFarmListNames: ['A'] } },
    keptRemote: ['farm.yellowSwordFarmListNames'],
  });
  // The reserve of 30 is the sender's and is taken; the villages are still those of the remote
  // document.
  expect(save('market')).toMatchObject({ payload: { market: { donorReservePercent: 30, villages: SWITCHES } } });
  // Military settings are bound to a world as a whole, so nothing is left to save and the answer
  // is an error instead of a kept field.
  expect(save('military')).toMatchObject({ error: 'shared-settings-world-unavailable' });
});
