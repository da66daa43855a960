import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { Page } from '../shell/page.ts';
import { setAttribute, setDisabled } from './draw.ts';
import { buttonById } from './elements.ts';
import { letGo } from './letGo.ts';

/** The button that sends the farm lists at once, and shows for how long that takes. */
export function createFarmRunNow(
  { runner, runCommand }: Pick<Page, 'runner' | 'runCommand'>,
  id: string,
): (farm: Pick<StatusSnapshot['farm'], 'manualCycle'>) => void {
  const button = buttonById(id);
  button.addEventListener('click', () => letGo(runCommand('farm.run-now')));

  return ({ manualCycle: { inFlight } }) => {
    setAttribute(button, 'aria-busy', inFlight || runner.isPending('farm.run-now') ? 'true' : null);
    setDisabled(button, inFlight || runner.isPending());
  };
}
