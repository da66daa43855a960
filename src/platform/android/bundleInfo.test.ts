/*
 * Feeds manifests to the reader and compares the one-line description, so that parsing, fallback
 * and wording are checked together.
 */
import { expect, test } from 'vitest';
import { describeAndroidBundleInfo, readAndroidBundleInfo } from './bundleInfo.ts';

const UNKNOWN = 'unknown version (?), build unknown, module profile';
/**
 * What remains when profile or modules are unusable. `Wide` fails for its capital, `npc-exchange`
 * for its hyphen, and that one bad name costs `farm` as well.
 */
const LEAST = `${UNKNOWN} beta-default: attackDetection`;

test.each([
  [undefined, LEAST],
  [{ moduleProfile: 'Wide', modules: ['farm'] }, LEAST],
  [{ moduleProfile: 'wide', modules: ['farm', 'npc-exchange'], versionName: '1.2', versionCode: 0 }, LEAST],
  [{ moduleProfile: 'a-b', modules: ['farm', 'hero', 'farm'], versionCode: 1.5 }, `${UNKNOWN} a-b: farm, hero`],
  [
    { moduleProfile: 'bare', modules: [], versionName: '1.2.3-beta.4', versionCode: 7 },
    '1.2.3-beta.4 (7), build unknown, module profile bare: none',
  ],
])('reads %j', (android, described) => {
  const info = readAndroidBundleInfo({ readManifest: () => ({ taloven: { android }, buildId: 'no hash' }) });
  expect(describeAndroidBundleInfo(info)).toBe(`TALOVEN ${described}`);
});

test('our own manifest allows all four modules', () => {
  // Reads the real manifest through the default reader; the order counts too.
  expect(readAndroidBundleInfo().modules).toEqual(['attackDetection', 'farm', 'npcExchange', 'hero']);
});
