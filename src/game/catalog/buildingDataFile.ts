import { readFileSync } from 'node:fs';

/** One of the building data files supplied with the program, not yet checked. */
export function readBuildingDataFile(name: 'levels.json' | 'shared.json'): unknown {
  return JSON.parse(readFileSync(new URL(`../data/buildings/${name}`, import.meta.url), 'utf8'));
}
