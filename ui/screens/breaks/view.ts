import { letGo } from '../../parts/letGo.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startLongBreakSettingsCard } from './settingsCard.ts';
import { startVillageVisitsCard } from './villageVisitsCard.ts';

export const startBreaks: StartScreen = (page) => {
  const settings = startLongBreakSettingsCard(page);
  const villageVisits = startVillageVisitsCard(page);
  letGo(settings.load());
  letGo(villageVisits.load());

  return {
    render: villageVisits.render,
    enter() {
      letGo(settings.refresh());
      letGo(villageVisits.load());
    },
  };
};
