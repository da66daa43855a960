/*
 * Runs the hero read task against a faked hero page and a test store, and checks the code, the
 * home and the stored state that come out. The fake counts how often the page was opened, and that
 * count picks the top bar it shows. Each test opens its store with `using`, so it is disposed of
 * when the test ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tileAt } from '../map/map.fixture.ts';
import { HOME } from '../oases/oases.fixture.ts';
import { NOON, openTestStore } from '../state/hero.fixture.ts';
import { runHeroReadTask } from './heroReadTask.ts';
import type { ReadHeroOptions } from './readHero.ts';

/**
 * The link carries the map id of HOME's own coordinates, so the read can match it to the village
 * handed in.
 */
const HOME_LINK = { href: `/karte.php?d=${tileAt(HOME.x, HOME.y).mapId}`, text: HOME.name };

// `void` makes the hook return nothing: Vitest would take a returned function, which a spy is, for
// a cleanup step.
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

/** His page with this icon, and the icons of two top bars: the one it was opened from, and its own. */
function heroPageShowing(icon: string, bars = ['heroHome', 'heroHome']): ReadHeroOptions['heroPage'] {
  const bar = (shown = '') => ({
    topBarHeroPresent: true,
    statusLinks: [{ href: null, icons: [shown] }],
    observedAtMs: NOON,
  });
  // With bars ['heroRunning', 'heroHome'], a hint read before the opening shows him running, one
  // read after it shows him home.
  let pages = 0;
  return {
    readTopBarHint: async () => ({ ok: true, code: null, reason: null, evidence: bar(bars[pages]) }),
    async openHeroAttributes() {
      pages += 1;
      const evidence = {
        pathname: '/hero/attributes',
        observedAtMs: NOON,
        heroPagePresent: true,
        attributesPresent: true,
        stats: [],
        ratios: [],
        pointsAvailable: null,
        benefitsPresent: false,
        benefits: [],
        heroState: { iconClasses: [icon], links: [HOME_LINK], timerText: null, timerLineText: null },
        hideOnAttack: null,
      };
      return { ok: true, code: null, reason: null, portraitClicked: true, tabClicked: false, evidence };
    },
  };
}

test.each([
  {
    why: 'only the page before still showed him on his way',
    bars: ['heroRunning', 'heroHome'],
    code: 'HERO_READ_DONE',
  },
  { why: 'its own top bar shows him on his way', bars: ['heroRunning', 'heroRunning'], code: 'HERO_AWAY_HINT' },
])('at home by his page, $code when $why', async ({ bars, code }) => {
  using files = openTestStore();
  const heroPage = heroPageShowing('statusHome_medium', bars);
  const read = await runHeroReadTask({ heroPage, store: files.store, villages: [HOME], shouldStop: () => null });
  expect(read).toMatchObject({ code, home: { villageId: HOME.id } });
});

test('his death takes no home away', async () => {
  using files = openTestStore();
  const { store } = files;
  // All three reads share one store, so the second death starts from a state which a death has
  // already written.
  for (const icon of ['statusHome_medium', 'statusDead_medium', 'statusDead_medium']) {
    await runHeroReadTask({ heroPage: heroPageShowing(icon), store, villages: [HOME], shouldStop: () => null });
  }
  expect(store.readDecision()).toMatchObject({
    state: { home: { villageId: HOME.id }, heroInputs: { heroState: { status: 'unknown', homeMapId: null } } },
  });
});
