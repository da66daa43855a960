import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { ControlCommandName } from '../../src/control/controlCommands.ts';
import { createCommandRunner } from '../parts/commandRunner.ts';
import { setText } from '../parts/draw.ts';
import { byId } from '../parts/elements.ts';
import { letGo } from '../parts/letGo.ts';
import type { CommandOptions, Page } from './page.ts';
import { describeCommandFailure } from './refusals.ts';
import type { StatusFeed } from './statusFeed.ts';

type Control = Pick<Page, 'runner' | 'runCommand' | 'showError'>;

/** How the owner's presses reach the back end, and how its refusals come back. */
export function createControl({ executeCommand }: Pick<CommandObject, 'executeCommand'>, status: StatusFeed): Control {
  const errorLine = byId('commandError');
  const showError = (text: string) => {
    setText(errorLine, text);
    errorLine.classList.remove('is-read');
  };
  // Whoever presses something else has read it.
  document.addEventListener('click', () => errorLine.classList.add('is-read'), { capture: true });
  const runner: Page['runner'] = createCommandRunner({
    executeCommand,
    onSettled: () => letGo(status.refresh()),
  });

  return { runner, showError, runCommand: runFeatureCommand };

  async function runFeatureCommand(name: ControlCommandName, options?: CommandOptions): Promise<void> {
    showError('');
    const answering = runner.runCommand(name, options);
    // Every switch shows at once that something is on its way.
    status.redraw();
    const answer = await answering;
    if (!answer.accepted) showError(describeCommandFailure(answer));
    else if (answer.outcome.success !== true) showError(describeCommandFailure(answer.outcome));
  }
}
