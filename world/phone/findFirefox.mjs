/** Plain JavaScript: the set-up needs it before anything is built. */
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['firefox-esr', 'firefox'];
const ON_A_MAC = '/Applications/Firefox.app/Contents/MacOS/firefox';

export function findFirefox({ TALOVEN_FIREFOX: named, PATH = '' } = process.env) {
  const onPath = NAMES.flatMap((name) => PATH.split(delimiter).map((dir) => join(dir, name)));
  return (named ? [named] : [...onPath, ON_A_MAC]).find(existsSync) ?? null;
}
