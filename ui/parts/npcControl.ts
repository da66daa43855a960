import { translate } from '../i18n/translate.ts';
import type { Page } from '../shell/page.ts';
import { describeCommandFailure } from '../shell/refusals.ts';
import { fieldsOf } from './fields.ts';
import type { ModuleStatus } from './moduleSections.ts';

/** Auto NPC may spend gold by itself, so switching it on is asked first. */
export async function handleNpcAutoToggleClick({ status, confirm, runCommand }: Page): Promise<void> {
  const snapshot: ModuleStatus | null = status.current();
  const isOn = snapshot?.npcExchange?.automatic.autoEnabled;
  const isWanted =
    isOn ||
    (await confirm({
      title: translate('npc.enableWarning.title'),
      body: translate('npc.enableWarning.body'),
      cancelLabel: translate('npc.enableWarning.cancel'),
      confirmLabel: translate('npc.enableWarning.confirm'),
    }));
  if (isWanted) await runCommand('npcExchange.auto.toggle');
}

/** One exchange at once; where the gold budget objects, the owner decides. */
export async function handleNpcRunNowClick(page: Page): Promise<void> {
  const { runner, status, confirm, showError, runCommand } = page;
  showError('');
  const answering = runner.runCommand('npcExchange.run-now');
  status.redraw();
  const answer = await answering;
  const outcome = answer.accepted ? answer.outcome : { success: false, reason: answer.reason };
  if (outcome.success === true) return;
  if (fieldsOf(outcome).reason !== 'confirmation-required') return showError(describeCommandFailure(outcome));

  const { reason } = fieldsOf(fieldsOf(outcome).decision);
  const isLimitReached = reason === 'daily-limit-reached';
  const isConfirmed = await confirm({
    title: translate('npc.confirmNow.title'),
    body: translate(isLimitReached ? 'npc.confirmNow.limitReachedBody' : 'npc.confirmNow.noLimitBody'),
    cancelLabel: translate('npc.confirmNow.cancel'),
    confirmLabel: translate('npc.confirmNow.confirm'),
  });
  if (isConfirmed) await runCommand('npcExchange.run-now', { confirmed: true });
}
