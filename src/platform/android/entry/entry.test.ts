import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test, vi } from 'vitest';
import { makeFolder } from '../../../modules/workspace/device.fixture.ts';
import { bootstrapAndroidHost } from './bootstrap.ts';
import { seedAndroidFirstRunDefaults } from './firstRun.ts';

const NO_FOLDER = '--app-data must be an absolute app-private directory';

test.each([
  ['--in=3 --out=4', NO_FOLDER],
  ['--app-data=data --in=3 --out=4', NO_FOLDER],
  ['--app-data=/a/.. --in=3 --out=4', NO_FOLDER],
  ['--app-data=/a --in=3 --in=3 --out=4', '--in given more than once'],
  ['--app-data=/a --in=3x --out=4', '--in must be a pipe file descriptor'],
  ['--app-data=/a --in= --out=4', '--in must be a pipe file descriptor'],
  ['--app-data=/a --in=3 --out=9007199254740992', '--out must be a pipe file descriptor'],
  ['--app-data=/a --in=3 --out=4', 'the app-data root could not be bound to the app-private directory (taken)'],
])('"%s" is refused: %s', (line, message) => {
  const configureRoot = () => ({ applied: false, code: 'taken', root: resolve('/b') }) as const;
  expect(() =>
    bootstrapAndroidHost({ argv: line.split(' '), platform: 'android', configureRoot, loadComposition: vi.fn() }),
  ).toThrow(expect.objectContaining({ code: 'android-host-arguments-invalid', message }));
});

test('attack detection is stored as off in an empty folder, and in no other', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const fresh = makeFolder();
  const used = makeFolder();
  writeFileSync(join(used, 'state'), '');
  for (const folder of [fresh, used]) seedAndroidFirstRunDefaults(folder, () => folder);
  expect(JSON.parse(readFileSync(join(fresh, 'attackProtection.json'), 'utf8'))).toEqual({
    attackDetectionEnabled: false,
  });
  expect(readdirSync(used)).toEqual(['state']);
});
