/** A screen with real windows, and keys that go to whichever has the keyboard. One road needs it. */
import { existsSync } from 'node:fs';

const PACKAGES = { Xvfb: 'xvfb', openbox: 'openbox', xdotool: 'xdotool' };

/** The Debian packages of the programs that are not there. */
export const missingForScreen = () =>
  Object.entries(PACKAGES).flatMap(([program, name]) => (existsSync(`/usr/bin/${program}`) ? [] : name));
