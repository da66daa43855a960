/*
 * Gives tests a fixed noon to count minutes from, a ready snapshot, and a store that works on a
 * real folder on disk. Each call of openTestStore makes a new temporary folder, so stores do not
 * see each other's files. put and textOf go past the store to the raw text, which lets a test
 * plant broken content and look at what is left of it.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { timingDefaults } from '../../../config/timing.ts';
import { toIso } from '../../../utils/isoTime.ts';
import type { HeroStateSnapshot } from './heroSnapshot.ts';
import { createHeroStore } from './heroStore.ts';

export const MINUTE = 60_000;
/**
 * Months count from 0, so this is noon on 5 March in local time.
 */
export const NOON = new Date(2026, 2, 5, 12).getTime();
export const TIMING = timingDefaults().hero;

/** So many minutes after noon. */
export const at = (minutes: number) => toIso(NOON + minutes * MINUTE);

export function heroAt(minutes: number, changes: Partial<HeroStateSnapshot> = {}): HeroStateSnapshot {
  return {
    status: 'home',
    healthPercent: 90,
    fightingStrength: 8_350,
    homeVillageId: null,
    homeMapId: 77_582,
    mounted: true,
    observedAt: at(minutes),
    sourceCode: 'attributes',
    ...changes,
  };
}

/** The real store in a folder of its own. */
export function openTestStore(now: () => number = Date.now) {
  const root = mkdtempSync(join(tmpdir(), 'hero-'));
  // Held in an object so that a test can switch the world, or select none, after the store was
  // made.
  const selected: { url: string | null } = { url: 'https://ts1.example.com/' };
  // put and textOf stay with this first world, whatever is selected later.
  const folder = join(root, 'ts1.example.com');
  return {
    root,
    selected,
    store: createHeroStore({ heroRoot: () => root, getSelectedGameWorldUrl: () => selected.url, now }),
    textOf: (fileName: string) => readFileSync(join(folder, fileName), 'utf8'),
    put(fileName: string, content: string | object) {
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, fileName), typeof content === 'string' ? content : JSON.stringify(content));
    },
    [Symbol.dispose]: () => rmSync(root, { recursive: true, force: true }),
  };
}
