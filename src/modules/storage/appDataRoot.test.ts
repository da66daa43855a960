/*
 * Checks where the application's data goes: the usual folder of each platform, the precedence
 * between an environment override and an injected root, and what may still change after the
 * decision. Each case builds its own root object with a made-up environment, so no decision
 * carries over from one to the next.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createAppDataRoot, type RootInjection, resolveDefaultAppDataRoot } from './appDataRoot.ts';

/**
 * The made-up environments below name no platform folder either, so their default root equals this
 * one.
 */
const USUAL = resolveDefaultAppDataRoot({});

test.each([
  { platform: 'darwin', env: {}, expected: join(homedir(), 'Library/Application Support/Taloven') },
  { platform: 'win32', env: { APPDATA: '/Roaming' }, expected: '/Roaming/Taloven' },
  { platform: 'linux', env: {}, expected: join(homedir(), '.local/share/Taloven') },
  { platform: 'linux', env: { XDG_DATA_HOME: '/data' }, expected: '/data/Taloven' },
] as const)('on $platform with $env data lies in $expected', ({ platform, env, expected }) => {
  expect(resolveDefaultAppDataRoot(env, platform)).toBe(expected);
});

/**
 * Unpackaged, the environment wins over the injected root; packaged, it is ignored. A relative
 * path or the filesystem root is rejected and the default stands. "/own/" comes out as "/own"
 * because roots are normalised.
 */
const cases: { named?: string; injection?: RootInjection; root: string; source: string; override: string | null }[] = [
  { root: USUAL, source: 'platform-default', override: null },
  { named: '/own/', root: '/own', source: 'environment-override', override: 'applied' },
  { named: 'own', root: USUAL, source: 'platform-default', override: 'rejected' },
  { named: '/', root: USUAL, source: 'platform-default', override: 'rejected' },
  { injection: { injectedRoot: '/app' }, root: '/app', source: 'injected-user-data', override: null },
  {
    named: '/own',
    injection: { injectedRoot: '/app' },
    root: '/own',
    source: 'environment-override',
    override: 'applied',
  },
  {
    named: '/own',
    injection: { injectedRoot: '/app', packaged: true },
    root: '/app',
    source: 'injected-user-data',
    override: 'ignored',
  },
];
test.each(cases)('named $named, injected $injection: $root', ({ named, injection, root, source, override }) => {
  const appDataRoot = createAppDataRoot(() => ({ TRAVIAN_APP_DATA_DIR: named }));
  // Rows without an injection skip this, so getDecision decides on its own.
  if (injection) expect(appDataRoot.configure(injection)).toEqual({ applied: true, code: null, root });
  expect(appDataRoot.getDecision()).toMatchObject({ root, source, isolatedProfile: root !== USUAL });
  expect(appDataRoot.getDecision().override.decision).toBe(override);
});

test('a root in use stays: another one is refused and remembered, the same one may still become packaged', () => {
  const appDataRoot = createAppDataRoot(() => ({ TRAVIAN_APP_DATA_DIR: '/own' }));
  // Fixes the root at "/own". Without this call the packaged request below would come first,
  // ignore the environment and settle on "/app".
  appDataRoot.getDecision();
  const refused = { applied: false, code: 'app-data-root-injection-conflict', root: '/own' };
  expect(appDataRoot.configure({ injectedRoot: '/app', packaged: true })).toEqual(refused);
  // The same root, so the decision is replaced by a packaged one.
  expect(appDataRoot.configure({ injectedRoot: '/own', packaged: true })).toMatchObject({ applied: true });
  // Accepted, yet it doesn't take the packaged state back, as the last check shows; the conflict
  // noted earlier survives too.
  expect(appDataRoot.configure({ injectedRoot: '/own' })).toMatchObject({ applied: true });
  expect(appDataRoot.getDecision()).toMatchObject({ root: '/own', packaged: true, injectionConflict: true });
});

test('an injected root must be an absolute folder', () => {
  // The root is null because nothing has been decided when the injection is refused.
  const invalid = { applied: false, code: 'app-data-root-injection-invalid', root: null };
  expect(createAppDataRoot(() => ({})).configure({ injectedRoot: 'app' })).toEqual(invalid);
});
