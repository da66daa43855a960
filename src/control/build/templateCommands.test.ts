import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import type { TemplateList } from '../../modules/economy/templates/libraryOperations.ts';
import { createStarterSeedRecord } from '../../modules/economy/templates/starterSeedRecord.ts';
import { templateOf, temporaryLibrary } from '../../modules/economy/templates/templates.fixture.ts';
import { createStoragePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import type { SharedSettings } from '../settings/sharedSettings.ts';
import { NO_SHARED_SETTINGS } from '../settings/unshared.fixture.ts';
import { createSeedStarterBuildTemplatesCommand } from './starterSeedCommand.ts';
import { createBuildTemplateCommands } from './templateCommands.ts';
import { createTemplateFileCommands } from './templateFileCommands.ts';

const STARTER_ID = 'taloven-starter-new-village';

vi.spyOn(console, 'log').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

function device(templates: TemplateList = [], { shared = NO_SHARED_SETTINGS, status = 'ready' } = {}) {
  const { library, folder } = temporaryLibrary();
  if (templates.length > 0) library.saveBuildTemplates(templates);
  const persistencePolicy = createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status }));
  const commands = createBuildTemplateCommands({ library, shared, persistencePolicy });
  const saved: { fileName: string; text: string }[] = [];
  const chosen = join(folder, 'chosen.json');
  const dialogs = {
    saveText: async (file: (typeof saved)[number]): Promise<string | null> => (saved.push(file) ? file.fileName : null),
    chooseFile: async (): Promise<string | null> => chosen,
  };
  const files = createTemplateFileCommands({ commands, dialogs });
  const seedRecord = createStarterSeedRecord({ folder: () => folder });
  return {
    ...commands,
    ...files,
    folder,
    dialogs,
    saved,
    stored: () => library.loadBuildTemplates().templates,
    seed: createSeedStarterBuildTemplatesCommand({
      library,
      seedRecord,
      persistencePolicy,
      isWorkspaceShared: shared.isSharedModeActive,
    }),
    importFile(content: string | Buffer, nameLabel: unknown = 'import') {
      writeFileSync(chosen, content);
      return files.importBuildTemplate(nameLabel);
    },
  };
}

type Device = ReturnType<typeof device>;

const fileOf = (template: object, more: object = {}) =>
  JSON.stringify({ format: 'taloven-build-template', schemaVersion: 1, template, ...more });

test('new templates go to the end, a saved one keeps its place', async () => {
  const here = device([templateOf('a'), templateOf('b')]);
  expect(await here.createBuildTemplateCommand(templateOf('c'))).toMatchObject({
    success: true,
    template: { id: 'c' },
  });
  await here.duplicateBuildTemplateCommand('a', { id: 'd', name: 'Copy' });
  await here.saveBuildTemplateCommand('a', templateOf('a', 3, 'Edited'));
  const templates = [templateOf('a', 3, 'Edited'), templateOf('c'), templateOf('d', 1, 'Copy')];
  expect(await here.deleteBuildTemplateCommand('b')).toEqual({ success: true, templates });
  expect(here.getBuildTemplatesCommand()).toEqual({ success: true, templates });
});

test.each<[string, (here: Device) => Promise<unknown>]>([
  ['template-invalid', (here) => here.createBuildTemplateCommand({ ...templateOf('b'), name: ' ' })],
  ['template-invalid', (here) => here.saveBuildTemplateCommand('a', null)],
  ['template-id-duplicate', (here) => here.duplicateBuildTemplateCommand('a', { id: 'a' })],
  ['template-id-reserved', (here) => here.createBuildTemplateCommand(templateOf('direct-1'))],
  ['template-not-found', (here) => here.deleteBuildTemplateCommand('b')],
  ['template-id-mismatch', (here) => here.saveBuildTemplateCommand('a', templateOf('b'))],
  ['name-invalid', (here) => here.duplicateBuildTemplateCommand('a', { id: 'b', name: '' })],
  ['argument-invalid', (here) => here.duplicateBuildTemplateCommand('a', undefined)],
])('%s changes nothing', async (fault, ask) => {
  const here = device([templateOf('a')]);
  expect(await ask(here)).toMatchObject({
    success: false,
    reason: 'blocked',
    blocker: { code: `build-template-library-crud-${fault}` },
  });
  expect(here.stored()).toEqual([templateOf('a')]);
});

test('nothing is written over an unreadable library, or while storage is withheld', async () => {
  const broken = device();
  writeFileSync(join(broken.folder, 'templates.json'), '{');
  const withheld = device([], { status: 'storage-invalid' });
  for (const [here, reason] of [
    [broken, 'load-failed'],
    [withheld, 'storage-persistence-blocked-storage-invalid'],
  ] as const) {
    const before = readdirSync(here.folder);
    const answers = [
      await here.createBuildTemplateCommand(templateOf('a')),
      await here.restoreDefaultBuildTemplateCommand(),
      here.seed(),
    ];
    expect(answers).toMatchObject([{ reason }, { reason }, { reason }]);
    expect(readdirSync(here.folder)).toEqual(before);
  }
});

test('in a workspace only what it has taken is saved, and no starter is seeded', async () => {
  const published: unknown[] = [];
  const shared: SharedSettings = {
    ...NO_SHARED_SETTINGS,
    isSharedModeActive: () => true,
    publishSection: async ({ sectionKey, nextValue, commitLocal }) =>
      published.push([sectionKey, nextValue]) === 1
        ? { success: false, error: 'shared-settings-conflict' }
        : commitLocal(),
  };
  const here = device([], { shared });
  expect(here.seed()).toEqual({ success: true, seeded: [], deferred: 'shared-workspace' });
  expect(await here.createBuildTemplateCommand(templateOf('a'))).toMatchObject({ error: 'shared-settings-conflict' });
  expect(readdirSync(here.folder)).toEqual([]);
  await here.createBuildTemplateCommand(templateOf('b'));
  expect(published.at(-1)).toEqual(['buildTemplates', { templates: [templateOf('b')] }]);
  expect(here.stored()).toEqual([templateOf('b')]);
});

test('the starter is seeded once; only the owner brings it back', async () => {
  const here = device();
  expect(here.seed()).toEqual({ success: true, seeded: [{ id: STARTER_ID, outcome: 'added' }] });
  await here.deleteBuildTemplateCommand(STARTER_ID);
  expect([here.seed(), here.stored()]).toEqual([{ success: true, seeded: [] }, []]);
  await here.restoreDefaultBuildTemplateCommand();
  await here.restoreDefaultBuildTemplateCommand({ nameLabel: ' ' });
  expect(here.stored()).toMatchObject([
    { id: STARTER_ID, name: 'New village' },
    { id: expect.stringMatching(/^tpl-[0-9a-z]+-[0-9a-f]{12}$/), name: 'New village (default)' },
  ]);
});

test('seeding replaces neither a template with its id nor a record that it cannot read', () => {
  const here = device([templateOf(STARTER_ID)]);
  expect(here.seed()).toMatchObject({ seeded: [{ outcome: 'id-taken' }] });
  expect(here.stored()).toEqual([templateOf(STARTER_ID)]);
  writeFileSync(join(here.folder, 'starterTemplateSeed.json'), '{"seeded":{"a":1}}');
  expect(here.seed()).toMatchObject({
    reason: 'seed-record-unreadable',
    code: 'build-starter-template-seed-malformed',
  });
});

const marked = {
  ...templateOf('a', 2),
  finishWithGold: false,
  steps: templateOf('a').steps.map((step) => ({ ...step, finishWithGold: true })),
};

test.each([
  { stored: templateOf('a', 3, '../My: "best"\\plan\n'), fileName: '-My-best-plan' },
  { stored: { ...marked, name: '???' }, fileName: 'a' },
  { stored: { ...templateOf('a', 2), finishWithGold: false }, arrives: templateOf('a', 1), fileName: 'a' },
])(
  'exported as $fileName, a template arrives the same on another device',
  async ({ stored, arrives = stored, fileName }) => {
    const here = device([stored]);
    expect(await here.exportBuildTemplate('a')).toEqual({
      success: true,
      fileName: `taloven-build-template-${fileName}.json`,
    });
    const there = device();
    await there.importFile(Buffer.from(`\ufeff${here.saved[0]?.text}`, 'utf16le'));
    expect(there.stored()).toEqual([{ ...arrives, id: expect.stringMatching(/^tpl-/) }]);
  },
);

test('an import replaces nothing, and finds a free name that fits', async () => {
  const long = `${'x'.repeat(190)}😀 tail`;
  const here = device([templateOf('a', 1, 'Farm'), templateOf('b', 1, long)]);
  for (const [name, label] of [
    ['Farm', 'Import'],
    ['Farm', 'Import'],
    ['Farm', 'a\nb'],
    [long, 'import'],
  ]) {
    await here.importFile(fileOf(templateOf('a', 1, name)), label);
  }
  const added = ['Farm (Import)', 'Farm (Import 2)', 'Farm (import)', `${'x'.repeat(190)} (import)`];
  expect(here.stored().map(({ name }) => name)).toEqual(['Farm', long, ...added]);
});

const sound = templateOf('a');

test.each<[string, string, string | Buffer]>([
  ['too-large', 'one byte too much', fileOf(sound).padEnd(1_048_577)],
  ['invalid-json', 'nothing', ''],
  ['invalid-json', 'a picture', Buffer.from([0x89, 0x50, 0x4e, 0x47, 0, 0xff])],
  ['wrong-format', 'bottomless lists', '['.repeat(400_000) + ']'.repeat(400_000)],
  ['wrong-format', 'the settings', fileOf(sound, { format: 'taloven-settings' })],
  ['unsupported-version', 'a newer file', fileOf(sound, { schemaVersion: 4 })],
  ['unsupported-version', 'two versions', fileOf(templateOf('a', 2))],
  ['invalid-structure', 'a further field', fileOf(sound, { run: 'rm -rf' })],
  ['invalid-structure', 'a prototype', fileOf(sound).replace('{', '{"__proto__":{"admin":true},')],
  [
    'template-invalid',
    'a prototype in a step',
    fileOf(sound).replace('{"id":"wood"', '{"__proto__":{"count":1},"id":"wood"'),
  ],
  ['template-invalid', 'a path as id', fileOf({ ...sound, id: '../../config/farm' })],
  ['template-invalid', 'gold that its schema hides', fileOf({ ...sound, finishWithGold: true })],
  [
    'template-invalid',
    'a bottomless name',
    fileOf(sound).replace('"name":"a"', `"name":${'['.repeat(99_999)}${']'.repeat(99_999)}`),
  ],
])('%s: %s is refused and changes nothing', async (fault, _, content) => {
  const here = device([sound]);
  expect(await here.importFile(content)).toMatchObject({ success: false, code: `build-template-file-${fault}` });
  expect(here.stored()).toEqual([sound]);
});

test('a dialog that is closed, fails or names no file is no success', async () => {
  const here = device([sound]);
  expect(await here.exportBuildTemplate('b')).toMatchObject({
    reason: 'export-rejected',
    code: 'build-template-export-not-found',
  });
  mkdirSync(join(here.folder, 'chosen.json'));
  expect(await here.importBuildTemplate('')).toMatchObject({ code: 'build-template-file-unreadable' });
  here.dialogs.saveText = () => Promise.reject(new Error('read-only'));
  expect(await here.exportBuildTemplate('a')).toMatchObject({
    success: false,
    code: 'build-template-export-write-failed',
  });
  Object.assign(here.dialogs, { saveText: async () => null, chooseFile: async () => null });
  const cancelled = { success: false, code: 'build-template-transfer-cancelled' };
  expect([await here.exportBuildTemplate('a'), await here.importBuildTemplate('')]).toEqual([cancelled, cancelled]);
});

test.each([
  ['abc', 'b', 'up', 'bac'],
  ['abc', 'a', 'up', 'abc'],
  ['abc', 'b', 'down', 'acb'],
  ['abc', 'c', 'top', 'cab'],
  ['abc', 'a', 'bottom', 'bca'],
  ['abc', 'a', 'constructor', 'operation-invalid'],
  ['abc', 'd', 'up', 'step-not-found'],
  ['abc', '', 'up', 'step-id-invalid'],
  ['aba', 'b', 'up', 'duplicate-step-id'],
])('steps %s, %s %s: %s', (order, stepId, operation, outcome) => {
  const stepsOf = (ids: string) => [...ids].map((id) => ({ id }));
  expect(device().reorderBuildTemplateStepsCommand(stepsOf(order), stepId, operation)).toEqual(
    outcome.length === order.length
      ? { success: true, steps: stepsOf(outcome), changed: outcome !== order }
      : { success: false, reason: 'blocked', blocker: { code: `build-template-step-order-${outcome}` } },
  );
});
