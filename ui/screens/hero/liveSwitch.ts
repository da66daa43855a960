/*
 * Switches the hero between dry run and live, and returns the function that draws the controls
 * from a LivePanel. Both directions go through setHeroMode and are saved under the kind 'mode', so
 * one running request disables both buttons when they are next drawn.
 */
import { setDisabled, setHidden } from '../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../parts/elements.ts';
import { type HeroScreen, showFeedback } from './heroScreen.ts';
import { describeModeAnswer, type LivePanel } from './model/live.ts';

/** Between the dry run and sending for real. */
export function startLiveSwitch({ commands, save, isSaving }: HeroScreen): (live: LivePanel) => void {
  const arm = buttonById('heroLiveArm');
  const disarm = buttonById('heroLiveDisarm');
  const confirmation = inputById('heroLiveConfirm');
  arm.addEventListener('click', () => setHeroMode({ mode: 'live', confirmation: confirmation.value }));
  // Goes through the button, because click() on a disabled button does nothing: Enter keeps to the
  // same lock as the mouse.
  confirmation.addEventListener('keydown', ({ key }) => key === 'Enter' && arm.click());
  disarm.addEventListener('click', () => setHeroMode({ mode: 'dry-run' }));

  return ({ canArm, offersArming, isLive }) => {
    setHidden(byId('heroLiveArmRow'), !canArm);
    setHidden(arm, !offersArming);
    setDisabled(arm, !canArm || isSaving('mode'));
    setHidden(disarm, !isLive);
    setDisabled(disarm, isSaving('mode'));
  };

  function setHeroMode(request: Parameters<typeof commands.setHeroMode>[0]): void {
    save(
      'mode',
      () => commands.setHeroMode(request),
      (answer) => {
        // After a refusal or no answer the typed confirmation stays and can be sent again.
        if (answer?.success) confirmation.value = '';
        showFeedback('heroLiveFeedback', describeModeAnswer(answer), answer?.success);
      },
    );
  }
}
