/*
 * Runs the hero page: builds its panels, switches and forms once, then redraws them together from
 * the page status and the hero overview. The overview is loaded on entering, by a poll that runs
 * until the page is left, after a save, and when the followed parts of the status change. A save
 * is marked by its kind until its answer is handled, and the forms lock themselves by that mark.
 */
import { letGo } from '../../parts/letGo.ts';
import { createModuleSwitch } from '../../parts/moduleSwitch.ts';
import { createPoll } from '../../parts/poll.ts';
import { whenChanged } from '../../parts/whenChanged.ts';
import type { StartScreen } from '../../shell/page.ts';
import { dropForeignFeedback, type HeroScreen, type SaveKind } from './heroScreen.ts';
import { startLiveSwitch } from './liveSwitch.ts';
import { projectHeroPage } from './model/heroPage.ts';
import { startPanels } from './panels.ts';
import { startAdventureSettings, startDecisionSettings, startOasesSwitch } from './settingsForms.ts';

const HERO_OVERVIEW_REFRESH_MS = 30_000;

export const startHero: StartScreen = (page) => {
  const { commands, heroSwitch } = page;
  const saving = new Set<SaveKind>();
  let isArmingBlocked = false;

  const screen: HeroScreen = {
    commands,
    overview: heroSwitch.overview,
    isSaving: (kind) => saving.has(kind),
    save: (...args) => letGo(save(...args)),
  };
  const drawPanels = startPanels();
  const drawLiveSwitch = startLiveSwitch(screen);
  const forms = [startOasesSwitch(screen), startDecisionSettings(screen), startAdventureSettings(screen)];
  const drawSwitch = createModuleSwitch(page, {
    id: 'heroPageToggle',
    name: 'nav.hero',
    command: 'hero.toggle',
    press: heroSwitch.toggle,
    isLocked: () => isArmingBlocked,
  });
  const refresh = createPoll(HERO_OVERVIEW_REFRESH_MS, loadHeroOverview);
  const followStatus = whenChanged(() => letGo(loadHeroOverview()));

  return {
    render() {
      if (page.navigation.current() !== 'hero') return;
      renderHeroPage();
      const { hero, execution } = page.status.current() ?? {};
      // A save brings its own overview, which no other read may overtake.
      if (hero && saving.size === 0) followStatus([hero, execution?.holder?.module === 'hero']);
    },
    enter() {
      renderHeroPage();
      refresh.keepRunning(true);
      letGo(loadHeroOverview());
    },
    leave: () => refresh.keepRunning(false),
  };

  function renderHeroPage(): void {
    const isEnabled = page.status.current()?.hero.enabled ?? null;
    const overview = heroSwitch.overview();
    const refusalReason = page.refusalOf('hero.toggle');
    // An unknown status counts as off for the projection, while the switch below still gets the
    // null.
    const shown = projectHeroPage({ isEnabled: isEnabled === true, overview, refusalReason, nowMs: Date.now() });
    // Has to be set before the switch is drawn, since its isLocked reads this variable.
    isArmingBlocked = shown.module.armingBlocked;
    drawSwitch(isEnabled);
    drawPanels(shown);
    drawLiveSwitch(shown.live);
    for (const draw of forms) draw();
    dropForeignFeedback();
  }

  async function loadHeroOverview(): Promise<void> {
    await heroSwitch.load();
    renderHeroPage();
  }

  /** The lock lasts until the stored values are back, or the form would show the old ones in between. */
  async function save<Answer>(
    kind: SaveKind,
    request: () => Promise<Answer>,
    onAnswer: (answer: Answer | null) => void,
  ) {
    saving.add(kind);
    renderHeroPage();
    // A failed request becomes null, so the overview is still loaded and onAnswer still hears of
    // it.
    const answer = await request().catch(() => null);
    await loadHeroOverview();
    // The order counts: onAnswer may declare a form stored, and the last drawing, with the lock
    // gone, then fills it from the new overview.
    saving.delete(kind);
    onAnswer(answer);
    renderHeroPage();
  }
};
