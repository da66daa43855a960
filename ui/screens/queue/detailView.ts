/*
 * Fills and opens the one dialog that describes a queue step or a finished task. Opening asks the
 * surroundings for the current moment, derives the details from it and writes all fields; after
 * that, tick rewrites only the times of a step. What is open is remembered in a shared variable,
 * which close clears and the delete button reads.
 */
import { setDisabled, setHidden, setText, setTitle } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { keepFiguresWhole } from '../../parts/format.ts';
import { createOverlay, makeDismissible } from '../../parts/overlay.ts';
import type { QueueMoment } from './model/countdowns.ts';
import { DETAIL_NAMES, getBotTaskDetails, getQueueStepDetails, type TaskDetails } from './model/details.ts';
import { orUnknown } from './model/words.ts';

export type DetailSurroundings = {
  getMoment(): QueueMoment | null;
  describeVillage(): string;
  isInspecting(): boolean;
  forceDelete(details: TaskDetails): void;
};

/** All that is known of one step or one finished task. Once open, only its times move. */
export function createQueueTaskDetail({ getMoment, describeVillage, isInspecting, forceDelete }: DetailSurroundings) {
  const overlay = byId('queueTaskDetailOverlay');
  const closeButton = buttonById('queueTaskDetailClose');
  const forceButton = buttonById('queueTaskDetailForceDelete');
  const show = createOverlay(overlay, byId('queueTaskDetailDialog'));
  const field = (name: string) => byId(`queueTaskDetail${name}`);
  // Null while closed. A finished task has a null stepId, which keeps tick away from it.
  let shown: { details: TaskDetails; stepId: string | null } | null = null;

  closeButton.addEventListener('click', close);
  makeDismissible(overlay, close);
  forceButton.addEventListener('click', () => {
    // Taken before close, which sets shown to null. These are the details from the time of
    // opening, since tick doesn't replace them.
    const details = shown?.details;
    close();
    if (details) forceDelete(details);
  });

  return {
    openStep: (stepId: string) => open((moment) => getQueueStepDetails(moment, stepId), stepId),
    openTask: (taskId: string) => open((moment) => getBotTaskDetails(moment, taskId), null),
    tick(moment: QueueMoment) {
      // When the step is no longer in the queue there are no details, and the dialog keeps its
      // last times.
      const details = shown?.stepId && getQueueStepDetails(moment, shown.stepId);
      if (details) drawTimes(details);
    },
  };

  function open(describe: (moment: QueueMoment) => TaskDetails | null, stepId: string | null): void {
    const moment = getMoment();
    const details = moment && describe(moment);
    // Without a moment, or with an id that is not found, nothing opens and an already open dialog
    // stays as it was.
    if (!details) return;
    shown = { details, stepId };
    const values = { ...details.values, Village: describeVillage() };
    // Goes through the full list of names, so a value that these details lack is written as
    // unknown and doesn't linger from the previous opening.
    for (const name of DETAIL_NAMES) setText(field(name), keepFiguresWhole(orUnknown(values[name])));
    for (const [name, { text, tooltip }] of Object.entries({ Reason: details.reason, Evidence: details.evidence })) {
      setText(field(name), text);
      setTitle(field(name), tooltip);
    }
    drawTimes(details);
    setHidden(forceButton, !details.forceDeleteEligible);
    // Decided at opening; tick doesn't look at it again.
    setDisabled(forceButton, isInspecting());
    show(true);
  }

  function drawTimes({ values, attemptFinishLabel }: TaskDetails): void {
    setText(field('RemainingTime'), orUnknown(values.RemainingTime));
    setText(field('AttemptFinish'), attemptFinishLabel ?? '');
    setHidden(field('AttemptFinishRow'), !attemptFinishLabel);
  }

  function close(): void {
    shown = null;
    show(false);
  }
}
