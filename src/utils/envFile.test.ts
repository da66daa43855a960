/*
 * Checks how loadEnvFile reads single lines, which value wins, and which encodings it takes. Each
 * test writes its own file in one shared temporary folder and passes its own environment, so
 * process.env stays untouched.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { loadEnvFile } from './envFile.ts';

const folder = mkdtempSync(join(tmpdir(), 'env-'));

// In the row with mixed quotes, the apostrophe in it's can't close the value, because more than a
// comment follows it; the last one does.
test.each([
  { line: 'NAME=Ada', value: 'Ada' },
  { line: '\uFEFFexport NAME = Ada  ', value: 'Ada' },
  { line: 'NAME="Ada of Oakford" # the capital', value: 'Ada of Oakford' },
  { line: `NAME='it's "quoted" #1'`, value: `it's "quoted" #1` },
  { line: 'NAME=pa#ss=word # changed in May', value: 'pa#ss=word' },
  { line: 'NAME=#1pass # changed in June', value: '#1pass' },
  { line: 'NAME= # nobody yet', value: '' },
  { line: '# NAME=Ada', value: undefined },
])('$line', ({ line, value }) => {
  const path = join(folder, 'env');
  // The second line shows that a Windows line end stays out of the value.
  writeFileSync(path, `${line}\r\nOTHER=1\r\n`);
  const env: NodeJS.ProcessEnv = {};
  loadEnvFile(path, env);
  expect(env).toEqual({ OTHER: '1', ...(value !== undefined && { NAME: value }) });
});

test('the environment has the last word, and the file need not exist', () => {
  const path = join(folder, 'other');
  const env = { NAME: '' };
  loadEnvFile(path, env);
  writeFileSync(path, 'NAME=Ada');
  loadEnvFile(path, env);
  // An empty string counts as set: only a missing name is filled in.
  expect(env).toEqual({ NAME: '' });
});

test('reads the file that PowerShell writes', () => {
  const path = join(folder, 'wide');
  const env = {};
  writeFileSync(path, '\uFEFFNAME=Åda\r\n', 'utf16le');
  loadEnvFile(path, env);
  expect(env).toEqual({ NAME: 'Åda' });
});
