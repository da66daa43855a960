/*
 * Turns a village's queued tasks into cards that are built once per task and then redrawn in
 * place. The function from createQueueCards takes each new moment, lists the groups and hands them
 * to keyed rows; a card passes its steps on to nested rows, and those pass on costs and badges.
 * Between the list and each card sits a filter that skips drawing when nothing the card depends on
 * has changed. Clicks go out through the handlers, and their result becomes visible with a later
 * draw.
 */
import { getLanguage, translate } from '../../i18n/translate.ts';
import { setClassName, setDisabled, setHidden, setText, setTitle, showText } from '../../parts/draw.ts';
import { make, makeButton, makeLatch } from '../../parts/elements.ts';
import { createFold } from '../../parts/fold.ts';
import { isSame } from '../../parts/isSame.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import type { QueueActions } from './actions.ts';
import { createCosts } from './costsView.ts';
import {
  getQueueCardDescriptor,
  listShownGroups,
  type QueueCard,
  type ShownGroup,
  type StepBadge,
  type StepRow,
} from './model/cards.ts';
import { QUEUE_ATTEMPT_IN_TRAVIAN_QUEUE_OUTCOME, type QueueMoment } from './model/countdowns.ts';
import { type GoldMarkOptions, getBuildGoldTaskMarkDescriptor } from './model/goldMark.ts';

export type CardHandlers = Pick<QueueActions, 'remove' | 'resume' | 'markForGold'> & { openStep(stepId: string): void };

type CardItem = {
  group: ShownGroup;
  moment: QueueMoment;
  options: GoldMarkOptions;
  /**
   * Worked out from the place in the list and the step states, and given to the fold at each draw.
   */
  opensByItself: boolean;
  /** All that cards show besides their own task. */
  setting: string;
};

/** So many tasks show their steps without being asked; beyond them, only one that is being built does. */
const OPEN_TASKS = 5;

export function createQueueCards(container: HTMLElement, handlers: CardHandlers) {
  const drawCards = createRows<CardItem>(container, {
    keyOf: ({ group }) => group.taskId,
    createRow: ({ group }) => onlyWhenChanged(createCard(group.taskId, handlers)),
  });
  return (moment: QueueMoment, options: GoldMarkOptions): void => {
    const groups = listShownGroups(moment);
    // These values alter a card's texts or buttons without touching its group, so they are part of
    // the comparison in onlyWhenChanged. Leaving out the language, for instance, would keep cards
    // in the old one until their task changed.
    const setting = [getLanguage(), options.availability, options.isLocked, groups.length].join();
    drawCards(
      groups.map((group, index) => {
        // Places count from 0, so the first five cards have indexes 0 to 4. The sixth, at index 5,
        // opens by itself only if one of its steps is being built.
        const isBuilding = group.steps.some(({ displayStatus }) => displayStatus === 'building');
        return { group, moment, options, setting, opensByItself: index < OPEN_TASKS || isBuilding };
      }),
    );
  };
}

/** A queue has hundreds of cards, of which one or two count down. */
function onlyWhenChanged({ element, draw }: Row<CardItem>): Row<CardItem> {
  // Holds the sources of the latest draw call, whether or not that call redrew the card.
  let drawn: unknown = null;
  return {
    element,
    draw(item) {
      const { group, moment, setting, opensByItself } = item;
      const meta = moment.build.botTaskQueue.executionMetaByTaskId[group.taskId];
      // Such a card shows a time that depends on the clock in the moment. The clock is not among
      // the compared sources, so the card has to be redrawn at every call.
      const isCounting =
        meta?.latestAttemptOutcomeCode === QUEUE_ATTEMPT_IN_TRAVIAN_QUEUE_OUTCOME ||
        group.steps.some((step) => step.remainingSeconds !== null || step.buildingEntries.length > 0);
      const sources = { setting, meta, group, opensByItself };
      if (isCounting || !isSame(drawn, sources)) draw(item);
      // Kept up to date while counting too. When the counting ends, meta or the group differs from
      // what is stored here, and that brings the one further drawing which clears the countdown.
      drawn = sources;
    },
  };
}

/**
 * Builds the elements and listeners once; draw then refills them. The task id is fixed for the
 * card's life, which holds because the rows are keyed by it.
 */
function createCard(taskId: string, handlers: CardHandlers): Row<CardItem> {
  const title = makeButton('');
  const held = make('span');
  const resume = makeButton('tl-btn tl-btn--sm queue-resume-button');
  const remove = makeButton('tl-btn tl-btn--link queue-delete-button');
  const reason = make('p', 'queue-held-reason');
  const evidence = make('p', 'queue-held-evidence tl-note');
  const levels = make('p', 'queue-group-levels tl-note');
  const attempt = make('p', 'queue-attempt-finish tl-note');
  const next = make('p', 'queue-group-next tl-note');
  const goldBox = makeLatch('queue-gold-mark-checkbox');
  const goldLabel = make('span');
  const goldNote = make('span', 'queue-gold-mark-note tl-note');
  const steps = make('div', 'queue-steps');
  const element = make(
    'article',
    'queue-group-card',
    make('header', 'queue-group-header', make('h3', 'queue-group-title tl-cell-name', title), held, resume, remove),
    make('div', 'queue-group-facts', reason, evidence, levels, attempt, next),
    make('label', 'tl-check-row queue-gold-mark', goldBox, goldLabel, goldNote),
    steps,
  );
  const drawSteps = createRows<StepRow>(steps, {
    keyOf: ({ stepId }) => stepId,
    createRow: ({ stepId }) => createStep(() => handlers.openStep(stepId)),
  });
  const fold = createFold(title, steps);
  // Has no value until the first draw. The click listeners read it when clicked, so they pass on
  // the card as last drawn and not as it was at creation.
  let card: QueueCard;

  element.dataset.taskId = taskId;
  resume.addEventListener('click', () => handlers.resume(card));
  remove.addEventListener('click', () => handlers.remove(card));
  goldBox.addEventListener('change', () => {
    // Must be read before the box is set back. Ticking an empty box gives true here, the box
    // returns to empty, and the handler is asked for true; a later draw ticks it once the mark is
    // stored.
    const finishWithGold = goldBox.checked;
    // The box shows what is stored, so a refused change leaves no tick behind.
    goldBox.checked = !finishWithGold;
    handlers.markForGold(taskId, finishWithGold);
  });

  return {
    element,
    draw({ group, moment, options, opensByItself }) {
      card = getQueueCardDescriptor(moment, group);
      fold(opensByItself);
      setDisabled(title, card.steps.length === 0);
      // A task can become held or be released while its card stays, so the hold's texts and
      // classes are written at each draw, with null or an empty string when there is no hold.
      const { hold } = card;
      element.classList.toggle('queue-held-card', hold !== null);
      setText(title, card.label);
      showText(held, hold?.status.label ?? null);
      setClassName(held, hold?.status.className ?? '');
      setText(resume, translate('queue.held.resume'));
      setHidden(resume, !hold);
      setDisabled(resume, options.isLocked);
      setText(remove, translate('queue.manage.delete'));
      // The lock stops removal only for a held task. A task without a hold can still be removed
      // while resume is locked.
      setDisabled(remove, hold !== null && options.isLocked);
      showText(reason, hold?.reason.text ?? null);
      setTitle(reason, hold?.reason.tooltip ?? '');
      showText(evidence, hold?.evidenceLines.join('\n') ?? null);
      setText(levels, card.levelsLine);
      showText(attempt, card.attemptFinishLabel);
      showText(next, card.nextLine);

      // Depends on the options as well as the group, which is why availability and the lock are
      // part of the setting.
      const mark = getBuildGoldTaskMarkDescriptor(moment, group, options);
      goldBox.checked = mark.checked;
      setDisabled(goldBox, mark.disabled);
      setText(goldLabel, mark.label);
      showText(goldNote, mark.noteText);
      drawSteps(card.steps);
    },
  };
}

/**
 * The open callback is bound to one step id at creation, so a row must not be reused for another
 * step; the key in drawSteps sees to that.
 */
function createStep(open: () => void): Row<StepRow> {
  const label = make('span', 'is-default');
  const costs = make('span', 'queue-step-cost');
  const badges = make('span', 'queue-step-right');
  const element = makeButton('queue-step-row', label, costs, badges);
  const drawCosts = createCosts(costs);
  // Badges carry no id, so no key is given, and createBadge takes nothing from its item: all it
  // shows is set in draw.
  const drawBadges = createRows<StepBadge>(badges, { createRow: createBadge });
  element.addEventListener('click', open);
  return {
    element,
    draw(step) {
      setText(label, step.label);
      drawCosts(step.costLines);
      drawBadges(step.badges);
    },
  };
}

function createBadge(): Row<StepBadge> {
  const status = make('span');
  const time = make('span', 'queue-step-time');
  return {
    element: make('span', '', status, time),
    draw({ label, className, remainingTimeLabel }) {
      setText(status, label);
      setClassName(status, className);
      showText(time, remainingTimeLabel);
    },
  };
}
