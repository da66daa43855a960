/*
 * Changes the bot's build queue on the owner's request, taking every action along one path: ask if
 * needed, send the command, refresh the status, redraw. The returned methods merely describe an
 * action, and start and run carry it out. They share one pending flag, one requested order and one
 * result message, which the screen reads back when it draws. A command that fails becomes an
 * answer to be worded, like a refusal.
 */
import type { BuildQueueOrderMode } from '../../../src/modules/economy/tasks/queueOrderMode.ts';
import { translate } from '../../i18n/translate.ts';
import type { Question } from '../../parts/confirmDialog.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../../shell/page.ts';
import { isInspectionModeRefusal, isStoragePersistenceRefusal } from '../../shell/refusals.ts';
import type { QueueCard } from './model/cards.ts';
import type { OrderRequest } from './model/orderMode.ts';
import {
  type DoomedTask,
  getQueueClearConfirmDescriptor,
  getQueueDeleteConfirmDescriptor,
  getQueueForceDeleteConfirmDescriptor,
  getQueueResumeConfirmDescriptor,
} from './model/questions.ts';
import {
  describeBuildGoldMarkResult,
  getQueueClearResultMessage,
  getQueueDeleteResultMessage,
  getQueueForceDeleteResultMessage,
  getQueueOrderModeResultMessage,
  getQueueResumeResultMessage,
  isForceDeletable,
} from './model/results.ts';
import { shortenTaskId } from './model/words.ts';

/** What the owner can change of the bot's queue, one thing at a time. None of it touches the game. */
export type QueueActions = ReturnType<typeof createQueueActions>;

/**
 * NoInfer leaves call alone to fix the type of the answer, so describe and after must accept what
 * the command returns, and FAILED_CALL as well.
 */
type Action<Answer> = {
  question?: Question;
  mode?: BuildQueueOrderMode;
  call(villageId: string): Promise<Answer>;
  describe(answer: NoInfer<Answer> | typeof FAILED_CALL): string;
  /** What the answer leads to. */
  after?(answer: NoInfer<Answer> | typeof FAILED_CALL): void;
};

/**
 * Has the shape of a refusal, so the describing functions need no separate path for a call that
 * threw or gave no answer.
 */
const FAILED_CALL = { ok: false, blocker: { code: 'unknown-error' } };

export function createQueueActions(page: Page, screen: { villageId(): string | null; redraw(): void }) {
  const { commands } = page;
  let isPending = false;
  let requested: OrderRequest | null = null;
  // Keeps a function instead of a text, so the message is worded when the screen asks for it.
  let describeResult = () => '';

  return {
    isPending: () => isPending,
    requestedOrder: () => requested,
    message: () => describeResult(),

    remove: (card: QueueCard) =>
      start({
        question: getQueueDeleteConfirmDescriptor(card),
        call: (villageId) => commands.deleteBotBuildTask({ villageId, taskId: card.taskId }),
        describe: getQueueDeleteResultMessage,
        after(answer) {
          // Its details, where a task can be removed by force, open from its steps.
          if (card.steps.length > 0 || !isForceDeletable(answer)) return;
          const { taskId, label, laterLevels } = card;
          // Starts a second action with its own question. This works because run has already
          // cleared isPending by the time it calls after.
          forceDelete({ taskId, laterLevels, values: { Action: label, TaskId: shortenTaskId(taskId) } });
        },
      }),
    resume: (card: QueueCard) =>
      start({
        question: getQueueResumeConfirmDescriptor(card),
        call: (villageId) => commands.resumeBotBuildTask({ villageId, taskId: card.taskId }),
        describe: getQueueResumeResultMessage,
      }),
    forceDelete,
    clear: () =>
      start({
        question: getQueueClearConfirmDescriptor(),
        call: (villageId) => commands.clearBotBuildQueue({ villageId }),
        describe: getQueueClearResultMessage,
      }),
    // Sends without a question; the same call with the opposite flag changes the mark back.
    markForGold: (taskId: string, finishWithGold: boolean) =>
      start({
        call: (villageId) => commands.setBotBuildTaskFinishWithGold({ villageId, taskId, finishWithGold }),
        describe: describeBuildGoldMarkResult,
      }),
    setOrderMode: (mode: BuildQueueOrderMode) =>
      start({
        mode,
        call: (villageId) => commands.setBotBuildQueueOrderMode({ villageId, mode }),
        describe: getQueueOrderModeResultMessage,
      }),
  };

  function forceDelete(task: DoomedTask): void {
    start({
      question: getQueueForceDeleteConfirmDescriptor(task),
      call: (villageId) => commands.forceDeleteBotBuildTask({ villageId, taskId: task.taskId }),
      describe: getQueueForceDeleteResultMessage,
    });
  }

  function start<Answer>(action: Action<Answer>): void {
    // Redraws however the run ends, even if it stopped at the question. The method is handed over
    // unbound, so redraw must not rely on this.
    letGo(run(action).finally(screen.redraw));
  }

  async function run<Answer>({ question, mode, call, describe, after }: Action<Answer>): Promise<void> {
    // Read before the question is asked, so the command goes to the village it was asked about
    // even if the selection changes meanwhile.
    const villageId = screen.villageId();
    if (!villageId || isPending) return;
    if (question && !(await page.confirm(question))) return;
    isPending = true;
    requested = mode ? { villageId, mode } : null;
    screen.redraw();

    // A rejected call becomes null, and ?? then covers both that and an empty answer.
    const answer = (await call(villageId).catch(() => null)) ?? FAILED_CALL;
    // Cleared before the refresh, so a drawing set off by it no longer shows the action as under
    // way.
    isPending = false;
    requested = null;
    // Refusals that any command may meet are tried first; the action's own wording is the
    // fallback.
    describeResult = () => describeRefusal(answer) ?? describe(answer);
    await page.status.refresh();
    // Runs after the refresh, so a follow-up question appears once the status has been asked for
    // again.
    after?.(answer);
  }
}

function describeRefusal(answer: unknown): string | null {
  if (isInspectionModeRefusal(answer)) return translate('inspection.blocked.build');
  return isStoragePersistenceRefusal(answer) ? translate('storage.blocked.persistence') : null;
}
