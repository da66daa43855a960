/*
 * Runs checkMachine against shell scripts that behave like browsers, good and bad. All tests share
 * one temporary home, where the scripts are written again before each test and the data folder is
 * removed after it. A script that is to succeed creates SingletonLock in its profile and stays
 * alive; the others print an error and exit, or crash.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { checkMachine } from './machine.ts';

const home = mkdtempSync(join(tmpdir(), 'home-'));
const dataFolder = join(home, '.local', 'Taloven');
const profiles = join(dataFolder, 'profiles');
/**
 * The whole profiles path is repeated below taloven-browser. The snap script refuses only what has
 * a dot right after the home, so it accepts this folder despite the .local further down.
 */
const elsewhere = join(home, 'taloven-browser', profiles);

/** As they behave on other people's computers, each called "chromium". */
const BROWSERS = {
  usual: 'touch "$profile/SingletonLock"; sleep 60',
  snap: `case "$profile" in "$HOME"/.*) echo "Failed to create $profile/SingletonLock: Keine Berechtigung (13)" >&2; exit 21
    esac; touch "$profile/SingletonLock"; sleep 60`,
  broken: 'echo "Command requires the chromium snap to be installed." >&2; exit 1',
  unlucky: '[ -e "$HOME/met" ] || { touch "$HOME/met"; kill -SEGV $$; }; touch "$profile/SingletonLock"; sleep 60',
  // Meanwhile another program begins to use the folder's parent, which the trial has made.
  crowded: 'touch "$profile/../../other"; echo "Failed to create $profile/SingletonLock: Denied (13)" >&2; exit 21',
  downloaded: 'echo "No usable sandbox!" >&2; exit 1',
};
type Name = keyof typeof BROWSERS;
const pathOf = (name: Name) => join(home, name, 'chromium');

describe.skipIf(process.platform !== 'linux')('on Linux a browser is tried out', () => {
  beforeEach(() => {
    for (const [name, script] of Object.entries(BROWSERS)) {
      mkdirSync(join(home, name), { recursive: true });
      // Gives each script its $profile: from --user-data-dir=/tmp/p it keeps /tmp/p.
      const findProfile =
        'for arg; do case "$arg" in --user-data-dir=*) profile=$(echo "$arg" | cut -d= -f2);; esac; done';
      writeFileSync(join(home, name, 'chromium'), `#!/bin/sh\n${findProfile}\n${script}\n`, { mode: 0o755 });
    }
    // checkMachine does not pass its env on to the search for a profile folder, so these two must
    // be set in the process itself.
    for (const [name, value] of Object.entries({ HOME: home, TRAVIAN_APP_DATA_DIR: dataFolder }))
      vi.stubEnv(name, value);
  });
  afterEach(() => {
    vi.unstubAllEnvs();
    // Some tests never make the folder, hence force; in the last one it is a plain file, which
    // goes as well.
    rmSync(dataFolder, { recursive: true, force: true });
  });

  // "unlucky" crashes on its first start only and is still chosen. A named "broken" has no rival
  // and is answered as the last resort, with the folder it failed in. A named "snap" is shut out
  // of the first folder and wins in the second.
  test.each<{ installed: Name[]; named?: Name; chosen: Name; folder: string }>([
    { installed: ['usual', 'snap'], chosen: 'usual', folder: profiles },
    { installed: ['snap', 'downloaded', 'usual'], chosen: 'usual', folder: profiles },
    { installed: ['unlucky', 'usual'], chosen: 'unlucky', folder: profiles },
    { installed: ['broken', 'usual'], chosen: 'usual', folder: profiles },
    { installed: ['usual'], named: 'broken', chosen: 'broken', folder: profiles },
    { installed: ['usual'], named: 'snap', chosen: 'snap', folder: elsewhere },
  ])('of $installed, with $named named, $chosen plays', async ({ installed, named, chosen, folder }) => {
    const PATH = installed.map((name) => join(home, name)).join(delimiter);
    const env = { PATH, ...(named && { TALOVEN_BROWSER: pathOf(named) }) };
    expect(await checkMachine(env)).toEqual({ browserPath: pathOf(chosen), profilesFolder: folder });
  });

  test('of the folders made for a trial, only empty ones go', async () => {
    const PATH = [join(home, 'crowded'), join(home, 'usual')].join(delimiter);
    expect((await checkMachine({ PATH })).browserPath).toBe(pathOf('usual'));
    // "crowded" put "other" here before it failed, so clearing up after its trial must spare this
    // folder.
    expect(readdirSync(dataFolder)).toEqual(['other', 'profiles']);
  });

  test('another kind of browser is refused at once, under whatever name', async () => {
    const [real, link] = ['firefox-esr', 'browser'].map((name) => join(home, name));
    writeFileSync(String(real), '', { mode: 0o755 });
    symlinkSync(String(real), String(link));
    // The link is called "browser", so only its target tells that it is Firefox.
    for (const named of [real, link]) {
      await expect(checkMachine({ TALOVEN_BROWSER: named })).rejects.toThrow('is no Chromium, Chrome or Edge');
    }
  });

  test('without a sandbox it says what to install', async () => {
    const refused = checkMachine({ TALOVEN_BROWSER: pathOf('downloaded') });
    // The advice depends on the machine the test runs on, so either ending will do.
    await expect(refused).rejects.toThrow(/no usable sandbox on this system: .*(run "sudo|install Chromium)/);
  });

  test('a data folder that can not be written is named', async () => {
    mkdirSync(join(dataFolder, '..'), { recursive: true });
    // A file where the folder should be stops even root, whom permission bits would not.
    writeFileSync(dataFolder, '');
    await expect(checkMachine({ TALOVEN_BROWSER: pathOf('usual') })).rejects.toThrow(`${profiles} can't be written`);
  });
});
