/*
 * Runs the token functions against a real temporary folder, then checks which folders are refused
 * and which presented texts match. The first test follows one file through its life: created, kept
 * with its permissions narrowed, then replaced once its content is no longer a valid token. The
 * other two write nothing.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { resolveDefaultAppDataRoot } from '../modules/storage/appDataRoot.ts';
import { REPOSITORY_ROOT_DIR } from '../modules/storage/appManifest.ts';
import { expectMode } from '../modules/storage/fileMode.fixture.ts';
import {
  ensureLifecycleControlToken,
  resolveLifecycleControlTokenPath,
  verifyLifecycleControlToken,
} from './lifecycleControlToken.ts';

const root = mkdtempSync(join(tmpdir(), 'token-'));
/**
 * Two levels that don't exist yet, so the first call also has to create the parents.
 */
const folder = join(root, 'made', 'here');

afterEach(() => {
  // Runs after each test, and force keeps it from failing once the root is already gone.
  rmSync(root, { recursive: true, force: true });
});

test('makes a token that only its owner reads, and keeps it until it is damaged', () => {
  const made = ensureLifecycleControlToken(folder);
  expect(made).toMatchObject({ created: true, rotated: false });
  expect(readFileSync(made.tokenPath, 'utf8')).toMatch(/^[0-9a-f]{64}\n$/);
  expectMode(folder, 0o700);

  // Loosened on purpose: the next call must return the same token and still bring the mode back to
  // 0600.
  chmodSync(made.tokenPath, 0o644);
  expect(ensureLifecycleControlToken(folder)).toEqual({ ...made, created: false });
  expectMode(made.tokenPath, 0o600);

  // The mode given to writeFileSync counts only for a file it creates, so the old one goes first.
  rmSync(made.tokenPath);
  writeFileSync(made.tokenPath, made.token.toUpperCase(), { mode: 0o644 });
  const rotated = ensureLifecycleControlToken(folder);
  expect(rotated).toMatchObject({ created: false, rotated: true });
  expect(rotated.token).not.toBe(made.token);
  expectMode(made.tokenPath, 0o600);
});

// The path '/tmp/..' is absolute but resolves to '/', so it is the check for a filesystem root
// that catches it.
test.each([
  { dir: ' ', code: 'lifecycle-token-dir-invalid' },
  { dir: 'tokens', code: 'lifecycle-token-dir-invalid' },
  { dir: '/tmp/..', code: 'lifecycle-token-dir-invalid' },
  { dir: join(REPOSITORY_ROOT_DIR, 'tokens'), code: 'lifecycle-token-dir-inside-repository' },
  { dir: resolveDefaultAppDataRoot(), code: 'lifecycle-token-dir-real-app-data-root-in-test' },
])('keeps no token in "$dir"', ({ dir, code }) => {
  expect(() => resolveLifecycleControlTokenPath(dir)).toThrow(expect.objectContaining({ code }));
});

test('knows only the very token', () => {
  const token = 'ab'.repeat(32);
  // The variant with é has 64 characters like the token but 65 bytes in UTF-8, so it shows that
  // lengths are compared in bytes.
  const shown = [token, token.slice(1), `${token.slice(1)}x`, `${token.slice(1)}é`, ''];
  expect(shown.map((presented) => verifyLifecycleControlToken(token, presented))).toEqual([
    true,
    false,
    false,
    false,
    false,
  ]);
  // Equal texts are not enough when the expected one is no valid token itself.
  expect(verifyLifecycleControlToken('weak', 'weak')).toBe(false);
});
