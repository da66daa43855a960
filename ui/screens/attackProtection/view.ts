import { letGo } from '../../parts/letGo.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startProtectionSettings } from './settingsCard.ts';
import { startStatusCards } from './statusCards.ts';

export const startAttackProtection: StartScreen = (page) => {
  const settings = startProtectionSettings(page);
  const drawCards = startStatusCards(page, settings.isDetectionUnsaved);
  letGo(settings.load());

  return {
    render(status) {
      if (!status) return;
      drawCards(status, Date.now());
      settings.showVillages(status.villages);
    },
    tick(nowMs) {
      const status = page.status.current();
      if (status) drawCards(status, nowMs);
    },
  };
};
