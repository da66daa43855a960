/** Chromium without its own windows and bars: the roads cost a quarter less in it. They run without it too. */
import { existsSync } from 'node:fs';

const PATH = '/usr/bin/chromium-headless-shell';

export const findHeadlessShell = () => (existsSync(PATH) ? PATH : null);
