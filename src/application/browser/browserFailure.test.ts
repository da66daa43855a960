/*
 * Feeds made-up launch errors through `explainLaunchFailure` and checks the code and the owner's
 * message that come back. Rows with a code of their own cover recognised causes; the others cover
 * the fallback, which quotes one line of the browser's output.
 */
import { expect, test } from 'vitest';
import { explainLaunchFailure } from './browserFailure.ts';

/**
 * Only lines marked `[err]` can be quoted; a known sign is found anywhere in the text, `[out]`
 * included.
 */
const report = (...lines: string[]) => new Error(['browser has been closed', 'Call log:', ...lines].join('\n'));

// Order within a report matters: the FATAL and snap lines must win over later ones, and the `$`
// after "no space left" fails if the escape code stays.
test.each([
  { error: new Error("Failed to launch chromium because executable doesn't exist at /gone"), code: 'browser-missing' },
  {
    error: report(
      '[pid=1][err] Failed to create /data/profile/SingletonLock: Permission denied (13)',
      '[pid=1][err] Failed to create a ProcessSingleton for your profile directory.',
    ),
    code: 'browser-profile-unwritable',
    says: /\/data\/profile can't be written \(Permission denied\)/,
  },
  { error: report('[pid=1][out] Opening in existing browser session.'), code: 'browser-profile-in-use' },
  {
    error: report(
      '[pid=1][err] The profile appears to be in use by another Chromium process (7) on another computer (old-name).',
      "[pid=1][err] Error: Can't open display:",
    ),
    code: 'browser-profile-locked',
    says: /SingletonLock/,
  },
  { error: report('[pid=1][err] Missing X server or $DISPLAY'), code: 'browser-without-display' },
  { error: report('<launching> chromium --a-flag', '[pid=1][err] no space left\x1b[22m'), says: /: no space left$/ },
  {
    error: report(
      '[pid=1][err] [7:7:1229/081541.696773:FATAL:sandbox/suid/setuid_sandbox_host.cc:172] The helper has lost its rights.',
      '[pid=1][err] [1229/081541.777679:ERROR:third_party/crashpad/file_io.cc:145] open /sys/scaling_max_freq: gone (2)',
    ),
    says: /: The helper has lost its rights\.$/,
  },
  {
    error: report(
      "[pid=1][err] Command '/usr/bin/chromium-browser' requires the chromium snap to be installed.",
      '[pid=1][err] Please install it with:',
    ),
    says: /requires the chromium snap to be installed\.$/,
  },
  { error: new Error('Timeout 30000ms exceeded.\nCall log:\n--a-flag'), says: /: Timeout 30000ms exceeded\.$/ },
])('explains a failed start: $code $says', ({ error, code = 'browser-launch-failed', says = /\.$/ }) => {
  // Rows without `says` still need a message ending in a full stop; the attached cause isn't
  // compared.
  expect(explainLaunchFailure(error, '/data/profile')).toMatchObject({ code, message: expect.stringMatching(says) });
});
