import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { translate } from '../i18n/translate.ts';
import type { CommandOptions, Page } from '../shell/page.ts';
import { describeDodgeReserved, frameFailure } from '../shell/refusals.ts';
import { setDisabled } from './draw.ts';
import { buttonById } from './elements.ts';
import { fieldsOf } from './fields.ts';
import { letGo } from './letGo.ts';
import { createModuleSwitch } from './moduleSwitch.ts';
import { describeNpcRun } from './npcOutcomes.ts';
import { describeNpcQuestion } from './npcQuestion.ts';

/** The switch of Auto NPC and the button "NPC now", wherever they stand. */
export function createNpcControls(page: Page, ids: { toggle: string; runNow: string }) {
  const runNow = buttonById(ids.runNow);
  runNow.addEventListener('click', () => letGo(handleNpcRunNowClick(page)));

  return {
    drawSwitch: createModuleSwitch(page, {
      id: ids.toggle,
      name: 'npc.autoTitle',
      command: 'npcExchange.auto.toggle',
      press: () => handleNpcAutoToggleClick(page),
    }),
    drawRunNow({ bot, npcExchange }: StatusSnapshot): void {
      setDisabled(runNow, page.runner.isPending() || npcExchange.manual.running || bot.state !== 'running');
    },
  };
}

/** Auto NPC may spend gold by itself, so switching it on is asked first. */
async function handleNpcAutoToggleClick({ status, confirm, runCommand }: Page): Promise<void> {
  const isOn = () => status.current()?.npcExchange.automatic.autoEnabled === true;
  const wasOn = isOn();
  const isWanted =
    wasOn ||
    (await confirm({
      title: translate('npc.enableWarning.title'),
      body: translate('npc.enableWarning.body'),
      cancelLabel: translate('npc.enableWarning.cancel'),
      confirmLabel: translate('npc.enableWarning.confirm'),
    }));
  // Switched on elsewhere while the question stood open, it would now be switched off.
  if (isWanted && isOn() === wasOn) await runCommand('npcExchange.auto.toggle');
}

/** One exchange at once; where the gold budget objects, the owner decides. */
async function handleNpcRunNowClick(page: Page): Promise<void> {
  const { runner, status, confirm, showError } = page;
  let answer = await run();
  if (answer.reason === 'confirmation-required') {
    const isConfirmed = await confirm({
      title: translate('npc.confirmNow.title'),
      body: describeNpcQuestion(answer.decision, status.current()?.npcExchange),
      cancelLabel: translate('npc.confirmNow.cancel'),
      confirmLabel: translate('npc.confirmNow.confirm'),
    });
    if (!isConfirmed) return;
    answer = await run({ confirmed: true });
  }
  if (answer.success === true) return tellIfNotExchanged(page);
  const reason = String(answer.reason ?? 'unknown-error');
  showError(reason === 'dodge-reserved' ? describeDodgeReserved(answer.retryAtMs) : frameFailure(reason), reason);

  async function run(options?: CommandOptions) {
    showError('');
    const answering = runner.runCommand('npcExchange.run-now', options);
    status.redraw();
    const answered = await answering;
    return fieldsOf(answered.accepted ? answered.outcome : answered);
  }
}

/** A run that took place is no refusal, whatever came of it. */
async function tellIfNotExchanged({ status, showError }: Page): Promise<void> {
  await status.refresh();
  const result = status.current()?.npcExchange.manual.lastResult;
  if (result && !result.redeemed) showError(describeNpcRun(result));
}
