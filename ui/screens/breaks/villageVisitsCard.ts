import { translate } from '../../i18n/translate.ts';
import { setDisabled, setText } from '../../parts/draw.ts';
import { byId, inputById } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { drawSwitchWord } from '../../parts/moduleSwitch.ts';
import { type ErrorTexts, settingsErrorKey } from '../../parts/settingsForm.ts';
import type { Page } from '../../shell/page.ts';
import { INSPECTION_MODE_REFUSAL_CODE } from '../../shell/refusals.ts';

const ERROR_TEXTS: ErrorTexts = {
  errors: { [INSPECTION_MODE_REFUSAL_CODE]: 'breaks.errors.inspection' },
  otherError: 'breaks.villageVisits.error',
};

/** A switch of this device, saved at once. */
export function startVillageVisitsCard({ commands }: Page): { load(): Promise<void>; render(): void } {
  const toggle = inputById('combineVillageVisitsEnabled');
  const word = byId('combineVillageVisitsState');
  const error = byId('combineVillageVisitsError');
  toggle.addEventListener('change', () => letGo(save(toggle.checked)));

  return {
    async load() {
      const answer = await commands.getAppSettings();
      if (answer.success) show(answer.settings.combineVillageVisits);
    },
    render: drawWord,
  };

  async function save(wanted: boolean): Promise<void> {
    setText(error, '');
    setDisabled(toggle, true);
    drawWord();
    const answer = await commands.setCombineVillageVisits(wanted).catch(() => null);
    if (answer?.success) {
      show(answer.settings.combineVillageVisits);
    } else {
      setText(error, translate(settingsErrorKey(answer?.error ?? null, ERROR_TEXTS)));
      show(!wanted);
    }
    setDisabled(toggle, false);
  }

  function show(isOn: boolean): void {
    toggle.checked = isOn;
    drawWord();
  }

  function drawWord(): void {
    drawSwitchWord(word, toggle.checked);
  }
}
