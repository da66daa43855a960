/** The built control page in a real browser, with a made-up back end and no port open. */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { buildControlPage } from '../build.mjs';

const ORIGIN = 'https://control.page';

/** The planner runs inside the page: its building data come with the bundle, and a digest need only tell texts apart. */
const WITHOUT_NODE = {
  name: 'without-node',
  setup({ onLoad }) {
    const data = (name) => readFileSync(new URL(`../../src/game/data/buildings/${name}`, import.meta.url), 'utf8');
    onLoad({ filter: /buildingDataFile\.ts$/ }, () => ({
      contents: `export const readBuildingDataFile = (name) => name === 'levels.json' ? ${data('levels.json')} : ${data('shared.json')};`,
    }));
    onLoad({ filter: /sha256\.ts$/ }, () => ({
      contents: `export const sha256 = (text) => [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 0).toString(16).padStart(8, '0').repeat(8);`,
    }));
  },
};

/** Builds the page into a folder of its own; `remove` takes it away again. */
export async function buildPreview() {
  const folder = mkdtempSync(join(tmpdir(), 'taloven-page-'));
  const entry = fileURLToPath(new URL('install.ts', import.meta.url));
  const [, { outputFiles }] = await Promise.all([
    buildControlPage(folder),
    build({
      entryPoints: [entry],
      bundle: true,
      format: 'iife',
      write: false,
      charset: 'utf8',
      plugins: [WITHOUT_NODE],
    }),
  ]);
  return { folder, commands: outputFiles[0].text, remove: () => rmSync(folder, { recursive: true, force: true }) };
}

/** Opens the page in a browser context, whose size, colours and time zone are the caller's. */
export async function openControlPage(context, { folder, commands }, options = {}) {
  const { state = 'calm', language = 'en', answers = {} } = options;
  const page = await context.newPage();
  const preview = JSON.stringify({ state, language, answers });
  await page.addInitScript(`globalThis.controlPagePreview = ${preview};\n${commands}`);
  await page.route(`${ORIGIN}/**`, (route) =>
    route.fulfill({ path: join(folder, new URL(route.request().url()).pathname) }),
  );
  await page.goto(`${ORIGIN}/index.html`);
  await page.waitForFunction((wanted) => document.documentElement.lang === wanted, language);
  return page;
}
