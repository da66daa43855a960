import { expect, test, vi } from 'vitest';
import { TASK_PRIORITIES } from '../../../core/tasks.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { HeroPageAdapter } from '../heroPage/heroPageAdapter.ts';
import type { AdventureListEvidence } from '../heroPage/parsers/adventureList.page.ts';
import { openRuntime } from '../heroRuntime.fixture.ts';
import { NOON, TIMING } from '../state/hero.fixture.ts';
import { createHeroContext } from './heroContext.ts';
import { beginHold } from './heroHold.ts';
import { runAdventureStep } from './heroPageRunners.ts';

/**
 * The 600 seconds here and the 0:10:00 in the table row of LIST are the same ten minutes; change
 * them together.
 */
const CAVE = { number: 7, place: 'cave', distance: 2, travelingDuration: 600, difficulty: 0 };
const AT_HOME = { status: { status: 100 }, isRegenerating: false, regenerationTimeLeft: 0 };
const VIEW_DATA = { data: { ownPlayer: { hero: { ...AT_HOME, adventures: [CAVE] } } } };

/** The hero is at home, and the cave can be explored. */
const LIST: AdventureListEvidence = {
  observedAtMs: NOON,
  pathname: '/hero/adventures',
  pagePresent: true,
  scripts: [`HeroAdventure.render({viewData: ${JSON.stringify(VIEW_DATA)}})`],
  tableCount: 1,
  rows: [
    {
      placeClasses: ['cave'],
      placeAlt: null,
      dangerIcons: [['difficulty_normal']],
      exploreButtons: 1,
      exploreDisabled: false,
      durationText: '0:10:00',
    },
  ],
  heroStateIcons: [['statusHome_medium']],
  started: [],
};

type Hero = ReturnType<typeof openRuntime>;

// The first row is the control: a waiter alone must not block, because lastGate leaves waiters
// out, while shouldStop would yield to them.
test.each<[why: string, act: (hero: Hero) => unknown, answer: string]>([
  ['nothing else speaks against it', () => {}, 'pressable'],
  ['he was switched off', ({ scene }) => Object.assign(scene, { isEnabled: false }), 'OASIS_DISABLED'],
  [
    'adventures were switched off',
    ({ settings }) => settings.saveHeroSettings({ features: { adventures: { enabled: false } } }),
    'HERO_ADVENTURES_OFF',
  ],
  ['the bot was told to observe', ({ scene }) => Object.assign(scene, { isInspected: true }), 'HERO_LIVE_INSPECTION'],
  ['he was disarmed', ({ settings }) => settings.saveHeroMode('dry-run'), 'HERO_LIVE_MODE_OFF'],
])('with the pointer on Explore, while others wait for the page: %s', async (_why, act, answer) => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  // The using declaration disposes of the runtime when the row ends, also when the expectation
  // fails.
  using hero = openRuntime();
  hero.settings.saveHeroSettings({ features: { adventures: { enabled: true } } });
  hero.settings.saveHeroMode('live', { serverKey: 'ts1' });
  const context = createHeroContext(hero.surroundings);
  // The hold begins before the row's change. The change still counts, because the gate reads
  // settings and switches through the context at the moment it is asked.
  const hold = beginHold(context, {
    page: {} as GamePage,
    priority: TASK_PRIORITIES.NORMAL,
    timing: TIMING,
    navigation: hero.surroundings.navigation,
  });
  // It never reports a click. A null gate would leave the step without a reason to show, so
  // "pressable" marks that case.
  const pressExplore: HeroPageAdapter['pressExplore'] = async (_target, { lastGate }) => {
    hero.scene.hasWaiter = true;
    act(hero);
    const reason = lastGate() ?? 'pressable';
    return { ok: false, reason, clicked: false, startedSeen: false, evidence: null };
  };
  const openAdventureList = async () =>
    ({ ok: true, code: null, reason: null, clicked: false, evidence: LIST }) as const;
  const heroPage = { ...hold.heroPage, openAdventureList, pressExplore };
  // toMatchObject compares arrays at full length, so a second blocker would fail the row too.
  expect(await runAdventureStep(context, { ...hold, heroPage })).toMatchObject({ blockers: [answer] });
});
