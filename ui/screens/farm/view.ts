/*
 * Puts the farm screen together from its cards and two tabs, and returns the hooks for drawing,
 * entering and leaving. The candidates tab is told when it becomes visible or hidden, which
 * depends on both the selected tab and whether the screen is open.
 */
import { letGo } from '../../parts/letGo.ts';
import { createTabs } from '../../parts/tabs.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startCandidatesTab } from './candidates/tab.ts';
import { startFarmControlCard } from './controlCard.ts';
import { createDeactivatedCard } from './deactivatedCard.ts';
import { startFarmSettingsCard } from './settingsCard.ts';

export const startFarm: StartScreen = (page) => {
  const drawControl = startFarmControlCard(page);
  const deactivated = createDeactivatedCard();
  // show uses no this, so it can be passed on as a bare function.
  const settings = startFarmSettingsCard(page, deactivated.show);
  const candidates = startCandidatesTab(page);
  const tabs = createTabs<'control' | 'candidates'>({
    buttons: { control: 'farmTabControl', candidates: 'farmTabCandidates' },
    first: 'control',
    // Uses candidates, which is why that tab is started before the tabs are created.
    onSelect: (name) => candidates.setVisible(name === 'candidates'),
  });
  letGo(settings.load());

  return {
    render(status) {
      drawControl(status);
      deactivated.render();
      candidates.followLanguage();
    },
    enter() {
      letGo(settings.refresh());
      letGo(loadDeactivated());
      // leave has hidden the candidates whatever the tab, so a return to the screen must restore
      // what the selected tab calls for.
      candidates.setVisible(tabs.current() === 'candidates');
    },
    leave: () => candidates.setVisible(false),
  };

  /** What the owner is typing into the form stays. */
  async function loadDeactivated(): Promise<void> {
    const answer = await page.commands.getFarmSettings();
    if (answer.success) deactivated.show(answer.deactivatedTargets);
  }
};
