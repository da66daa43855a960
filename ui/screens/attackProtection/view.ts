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
      draw();
      if (status) settings.showVillages(status.villages);
    },
    enter: draw,
    tick: draw,
  };

  function draw(): void {
    const status = page.status.current();
    if (status && page.navigation.current() === 'attackProtection') drawCards(status, Date.now());
  }
};
