import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { ControlCommandName } from '../../src/control/controlCommands.ts';
import { createCommandRunner } from '../parts/commandRunner.ts';
import { setText, setTitle } from '../parts/draw.ts';
import { byId } from '../parts/elements.ts';
import { letGo } from '../parts/letGo.ts';
import type { CommandOptions, Page } from './page.ts';
import { describeCommandFailure } from './refusals.ts';
import type { StatusFeed } from './statusFeed.ts';

type Control = Pick<Page, 'runner' | 'runCommand' | 'refusalOf' | 'showError'>;

/** How the owner's presses reach the back end, and how its refusals come back. */
export function createControl({ executeCommand }: Pick<CommandObject, 'executeCommand'>, status: StatusFeed): Control {
  const errorLine = byId('commandError');
  const showError: Page['showError'] = (text, code = '') => {
    setText(errorLine, text);
    setTitle(errorLine, code);
    errorLine.classList.remove('is-read');
  };
  // On a phone it lies over what is pressed next; once read it waits in the top bar.
  document.addEventListener('click', () => errorLine.classList.add('is-read'), { capture: true });
  const runner: Page['runner'] = createCommandRunner({
    executeCommand,
    onSettled: () => letGo(status.refresh()),
  });

  const refusals = new Map<ControlCommandName, string>();

  return { runner, showError, runCommand: runFeatureCommand, refusalOf: (name) => refusals.get(name) ?? null };

  async function runFeatureCommand(name: ControlCommandName, options?: CommandOptions): Promise<void> {
    showError('');
    refusals.delete(name);
    const answering = runner.runCommand(name, options);
    // Every switch shows at once that something is on its way.
    status.redraw();
    const answer = await answering;
    const outcome = answer.accepted ? answer.outcome : { ...answer, success: false as const };
    if (outcome.success === true) return;
    refusals.set(name, outcome.reason);
    showError(describeCommandFailure(outcome), outcome.reason);
  }
}
