import { letGo } from '../../parts/letGo.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startFarmControlCard } from './controlCard.ts';
import { createDeactivatedCard } from './deactivatedCard.ts';
import { startFarmSettingsCard } from './settingsCard.ts';

export const startFarm: StartScreen = (page) => {
  const drawControl = startFarmControlCard(page);
  const deactivated = createDeactivatedCard();
  const settings = startFarmSettingsCard(page, deactivated.show);
  letGo(settings.load());

  return {
    render(status) {
      drawControl(status);
      deactivated.render();
    },
    enter: () => letGo(loadDeactivated()),
  };

  /** What the owner is typing into the form stays. */
  async function loadDeactivated(): Promise<void> {
    const answer = await page.commands.getFarmSettings();
    if (answer.success) deactivated.show(answer.deactivatedTargets);
  }
};
