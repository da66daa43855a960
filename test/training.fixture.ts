/*
 * Starts a bot in a practice world and works its military screen through the same fields and
 * buttons an owner would use. startTrainer returns the started bot itself with a few readers and
 * nextCycle added, so a test reads the world, the log and the orders through one object. On the
 * screen, setUp fills and saves the card that cardOf finds, and switchMilitary flips the worker's
 * switch. A typical test saves a card, switches training on and lets nextCycle report what was
 * ordered.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { LONG_BREAK_SETTINGS_DEFAULTS } from '../src/modules/longBreaks/longBreakDefaults.ts';
import type { Scenario } from '../world/scenario.ts';
import { type BotSetting, seldomScans, startBot } from './rig/rig.ts';

export type Trainer = Awaited<ReturnType<typeof startTrainer>>;

/** By the names of the screen's fields. */
export type Setup = {
  mode?: 'live' | 'dry-run';
  resourceMode?: 'economy' | 'military';
  cropThreshold?: number;
  /**
   * Keyed by building type. setUp looks up barracks, stable, workshop and greatBarracks, and
   * ignores an entry under another key.
   */
  rows: Record<string, { targetHours?: number; amountPerOrder?: number; share?: number }>;
};

export const OAKFORD = '20001';
export const MILLBROOK = '20002';
export const BARRACKS = 19;
export const STABLE = 20;
export const WORKSHOP = 21;
export const GREAT_BARRACKS = 29;
/** It costs 100 wood and 130 clay; a pathfinder 170 and 150. */
export const PHALANX_MS = 260_000;

const BUILDINGS = {
  22: ['barracks', 1],
  23: ['stable', 1],
  27: ['greatBarracks', 1],
  28: ['workshop', 1],
} as const;

/** A bot at rest with training still off, in a world whose units take whole seconds. */
export async function startTrainer({ switches, ...setting }: BotSetting & Pick<Scenario, 'switches'> = {}) {
  const oakford = { fields: 10, buildings: BUILDINGS, troops: { t1: 0 }, orders: [], deliveries: [], offers: [] };
  // The test's own settings are spread in last and replace these whole: with a scenario of its
  // own, this village, the speed and the switches are gone.
  const bot = await startBot({
    scenario: { speed: 4, incoming: [], villages: { [OAKFORD]: oakford }, switches: switches ?? {} },
    tune(config) {
      seldomScans?.(config);
      // A long break could otherwise fall into the hours that a test lets pass.
      config.humanBehavior.longBreak = { ...LONG_BREAK_SETTINGS_DEFAULTS, enabled: false };
    },
    pagePace: 20,
    ...setting,
  });
  await bot.atRest();
  const village = () => bot.world.state().villages[0] ?? expect.unreachable();
  const lines = (text: string) => bot.log.filter((line) => line.includes(text));
  const orders = () => bot.changes('training ordered');

  return Object.assign(bot, {
    village,
    lines,
    orders,
    trainPresses: () => bot.presses().filter(({ element }) => element.includes('startTraining')),
    /** Lets the worker's next cycle run, and answers its orders by the building's number. */
    async nextCycle(whileWaiting: () => unknown = () => {}) {
      // Both counts are taken before the wait, so earlier cycles and orders are not mistaken for
      // this one's.
      const cycles = lines('MILITARY worker cycle completed').length;
      const known = orders().length;
      await bot.until(() => {
        whileWaiting();
        return lines('MILITARY worker cycle completed').length > cycles;
      });
      return orders()
        .slice(known)
        .map(({ gid, count }) => [gid, count]);
    },
  });
}

export function cardOf(screen: Page, villageId = OAKFORD) {
  const card = screen.locator(`#militaryEditorVillages [data-village-id="${villageId}"]`);
  const field = (name: string, row?: string) =>
    card.locator(`${row ? `[data-building-row="${row}"] ` : ''}[data-military-field="${name}"]`);
  return { card, field };
}

/** As an owner does it; the rows that are not named are switched off. */
export async function setUp(screen: Page, setup: Setup, villageId = OAKFORD): Promise<void> {
  const { mode = 'live', resourceMode = 'economy', cropThreshold = '', rows } = setup;
  const { field } = cardOf(screen, villageId);
  if (!(await field('enabled').isVisible())) await field('name').click();
  await field('enabled').check();
  await field('mode').locator(`[value="${mode}"]`).click();
  await field('resourceMode').locator(`[value="${resourceMode}"]`).click();
  await field('cropThreshold').fill(String(cropThreshold));
  for (const type of ['barracks', 'stable', 'workshop', 'greatBarracks']) {
    const row = rows[type];
    await field('rowEnabled', type).setChecked(row !== undefined);
    if (!row) continue;
    // Emptied so that targetHours alone sets the length; options left out are emptied below, so
    // nothing of an earlier setup stays.
    await field('targetMinutes', type).fill('');
    for (const name of ['targetHours', 'amountPerOrder', 'share'] as const)
      await field(name, type).fill(String(row[name] ?? ''));
  }
  await field('save').click();
  await expect.poll(() => field('result').innerText()).toBe('Saved.');
}

/**
 * The click flips the switch without reading it first, so call this only to change the state.
 */
export async function switchMilitary(screen: Page, isOn: boolean): Promise<void> {
  await screen.locator('#militaryPageToggle').click();
  await expect.poll(() => screen.locator('#militaryPageToggleState').innerText()).toBe(isOn ? 'ON' : 'OFF');
}
