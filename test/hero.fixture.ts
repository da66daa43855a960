import { expect } from 'vitest';
import type { DecisionState } from '../src/modules/hero/state/decisionState.ts';
import type { Scenario } from '../world/scenario.ts';
import { type Bot, type BotSetting, DAY, HOUR, loadBot, seldomScans } from './rig/rig.ts';

export type HeroSetting = Omit<BotSetting, 'scenario'> & {
  scenario?: Scenario;
  /** As the hero's screen would save them. */
  settings?: object;
  /** False leaves his switch to the test. */
  isOn?: boolean;
};

export const HOME_NAME = 'Oakford';
export const BEST = '-11|10';
export const SECOND_BEST = '-15|8';
export const TOO_COSTLY = '-17|10';

/** A playing bot whose hero is switched on, in a dry run, early on a day without attacks and breaks. */
export async function startHero({ scenario, settings, isOn = true, tune, ...setting }: HeroSetting = {}) {
  const bot = await loadBot({
    pagePace: 20,
    // He decides about once an hour, and chance may let him wait for a fresh look at the map first.
    withinMs: DAY,
    ...setting,
    scenario: { incoming: [], herdsGrow: false, ...scenario },
    tune(config) {
      seldomScans?.(config);
      const { longBreak } = config.humanBehavior;
      if (longBreak) config.humanBehavior.longBreak = { ...longBreak, enabled: false };
      tune?.(config);
    },
  });
  // A whole day at least, so that he has healed whenever the test runs.
  await bot.pass(new Date(bot.now()).setHours(48, 0, 0, 0) - bot.now() + HOUR / 2);
  const save = async (values: object) =>
    expect(await bot.commands.saveHeroSettings(values)).toMatchObject({ success: true });
  await save({ radiusFields: 6, ...settings });
  await bot.start();
  if (isOn) await bot.run('hero.toggle');

  const stored = () => bot.files.read<DecisionState>('state/hero/WORLD/decision.json');
  return Object.assign(bot, {
    save,
    stored,
    /** Possible once his page has shown where he lives. */
    async arm() {
      await bot.until(() => stored()?.home);
      const answer = await bot.commands.setHeroMode({ mode: 'live', confirmation: HOME_NAME });
      expect(answer).toEqual({ success: true, mode: 'live' });
    },
    /** Until the game's simulator has approved a raid that is not sent yet. */
    untilApproved: () => bot.until(() => !bot.pageHolder() && stored()?.pendingSend),
    simulated: () => (stored()?.simulatorRuns ?? []).map(({ x, y, verdict }) => `${x}|${y} ${verdict}`),
    raids: () => journeys(bot, 'raid'),
    adventures: () => journeys(bot, 'adventure'),
  });
}

/** Where to; whoever sets out, it must be the hero alone. */
function journeys(bot: Bot, kind: string): string[] {
  return bot
    .changes('troops set out')
    .filter((change) => change.kind === kind && change.village !== null)
    .map(({ to, troops }) => {
      expect(troops).toEqual({ t11: 1 });
      return Object.values(Object(to)).join('|');
    });
}
