import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { translate } from '../i18n/translate.ts';
import type { Page } from '../shell/page.ts';
import { setAttribute, setDisabled } from './draw.ts';
import { buttonById } from './elements.ts';
import { letGo } from './letGo.ts';

/** The button that sends the farm lists at once, and shows for how long that takes. */
export function createFarmRunNow(
  { runner, runCommand, refusalOf, status, showError }: Page,
  id: string,
): (farm: Pick<StatusSnapshot['farm'], 'manualCycle'>) => void {
  const button = buttonById(id);
  button.addEventListener('click', () => letGo(runNow()));

  return ({ manualCycle: { inFlight } }) => {
    setAttribute(button, 'aria-busy', inFlight || runner.isPending('farm.run-now') ? 'true' : null);
    setDisabled(button, inFlight || runner.isPending());
  };

  /** A run that sends nothing, as while the lists rest, is no refusal. */
  async function runNow(): Promise<void> {
    await runCommand('farm.run-now');
    if (refusalOf('farm.run-now')) return;
    await status.refresh();
    const result = status.current()?.farm.manualCycle.lastResult;
    const hasSent = result?.action === 'farm_sent' || result?.action === 'farm_dry_run';
    if (result && !hasSent) showError(translate('farm.nothingSent'));
  }
}
