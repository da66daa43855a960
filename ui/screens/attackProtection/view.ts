import { letGo } from '../../parts/letGo.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startProtectionSettings } from './settingsCard.ts';
import { startStatusCards } from './statusCards.ts';

export const startAttackProtection: StartScreen = (page) => {
  const settings = startProtectionSettings(page);
  const drawCards = startStatusCards(page, settings.isDetectionUnsaved);
  let wasDetecting: boolean | null = null;
  letGo(settings.load());

  return {
    render(status) {
      draw();
      if (!status) return;
      settings.showVillages(status.villages);
      followDetection(status.attackDetection.enabled);
    },
    enter() {
      draw();
      letGo(settings.refresh());
    },
    tick: draw,
  };

  /** "Stop all" switches it off past the form, whose next save would switch it on again. */
  function followDetection(isDetecting: boolean): void {
    if (wasDetecting !== null && wasDetecting !== isDetecting) {
      settings.followDetection(isDetecting);
      letGo(settings.refresh());
    }
    wasDetecting = isDetecting;
  }

  function draw(): void {
    const status = page.status.current();
    if (status && page.navigation.current() === 'attackProtection') drawCards(status, Date.now());
  }
};
