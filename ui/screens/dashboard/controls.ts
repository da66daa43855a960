/*
 * Wires the dashboard's switches, run-now buttons and links once, and returns a function that
 * redraws them from each new status. Presses go out through the page's commands and shared switch
 * objects, while drawing depends only on the status passed in. Lock checks are the exception: they
 * read the status feed at the time they are called. Attack detection has a switch-like element
 * here that is drawn but never wired to a press.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setText, setTitle } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { createFarmRunNow } from '../../parts/farmRunNow.ts';
import { isHeroUnsupported } from '../../parts/heroSwitch.ts';
import { getDashboardModuleFlags } from '../../parts/moduleFlags.ts';
import { createModuleSwitch, createSwitch, type DrawSwitch, switchWord } from '../../parts/moduleSwitch.ts';
import { createNpcControls } from '../../parts/npcControl.ts';
import type { Page } from '../../shell/page.ts';
import { MODULE_KEYS, type ModuleKey } from './modules.ts';

/** Everything that the owner presses on the dashboard. */
export function createDashboardControls(page: Page): (status: StatusSnapshot) => void {
  const { navigation, status: feed } = page;
  const drawFarmRunNow = createFarmRunNow(page, 'dashFarmRunNow');
  // One call supplies both NPC parts: the switch goes into the table below, and the run-now button
  // is drawn separately with the whole status.
  const npc = createNpcControls(page, { toggle: 'dashNpcAutoToggle', runNow: 'dashNpcRunNow' });

  // The Record type asks for one draw function per module key, so a key added to ModuleKey doesn't
  // compile until it has an entry here.
  const switches: Readonly<Record<ModuleKey, DrawSwitch>> = {
    farm: createModuleSwitch(page, { id: 'dashFarmToggle', name: 'common.farm', command: 'farm.toggle' }),
    build: createModuleSwitch(page, { id: 'dashBuildToggle', name: 'nav.build', command: 'build.toggle' }),
    military: createModuleSwitch(page, { id: 'dashMilitaryToggle', name: 'nav.military', command: 'military.toggle' }),
    hero: createModuleSwitch(page, {
      id: 'dashHeroToggle',
      name: 'nav.hero',
      command: 'hero.toggle',
      press: page.heroSwitch.toggle,
      // The lock applies only while the hero is off or no status has come yet. A hero who is
      // already on can still be switched off, even where he is unsupported.
      isLocked: () =>
        !feed.current()?.hero.enabled && isHeroUnsupported(page.heroSwitch.overview(), page.refusalOf('hero.toggle')),
    }),
    market: createSwitch(page, {
      id: 'dashMarketToggle',
      name: 'nav.market',
      press: page.marketSwitch.toggleEnabledLatest,
      isPending: page.marketSwitch.isBusy,
      // The strict comparison keeps the switch unlocked while there is no status, since undefined
      // is not true.
      isLocked: () => feed.current()?.inspection.active === true,
    }),
    attackDetection: createDetectionIndicator(),
    autoDodge: createModuleSwitch(page, {
      id: 'dashAutoDodgeToggle',
      name: 'attackProtection.autoDodge.title',
      command: 'autoDodge.toggle',
    }),
    npc: npc.drawSwitch,
  };

  // Listeners go on the elements present at this moment; a link added to the page later would get
  // none.
  for (const link of document.querySelectorAll<HTMLElement>('[data-dash-open]')) {
    // The target is read at the click, so a changed data attribute takes effect without wiring
    // again.
    link.addEventListener('click', () => navigation.show(link.dataset.dashOpen));
  }

  return (status) => {
    const flags = getDashboardModuleFlags(status);
    for (const module of MODULE_KEYS) switches[module](flags[module]);
    drawFarmRunNow(status.farm);
    npc.drawRunNow(status);
  };
}

/** Attack detection is switched on its own screen; here the owner only sees it. */
function createDetectionIndicator(): DrawSwitch {
  const indicator = byId('dashAttackDetectionSwitch');
  const word = byId('dashAttackDetectionSwitchState');

  return (isOn) => {
    const state = switchWord(isOn);
    setText(word, state);
    // Null means unknown and reads as "false" here; the is-unavailable class below tells it apart
    // from off.
    setAttribute(indicator, 'aria-checked', String(isOn === true));
    setAttribute(indicator, 'aria-label', `${translate('dashboard.security.detection')}: ${state}`);
    setTitle(indicator, translate('dashboard.attackDetection.readOnlyHint'));
    indicator.classList.toggle('is-unavailable', isOn === null);
  };
}
