/*
 * Gives task and step statuses their label, explanation and badge classes. A status without a text
 * of its own gets the unknown or uncertain wording, and its badge then takes the unknown look as
 * well, so an unexpected value from the host still draws.
 */
import type { BotBuildTaskStatus } from '../../../../src/modules/economy/tasks/botBuildTask.ts';
import type { QueueStepDisplayStatus } from '../../../../src/modules/economy/tasks/queuePresentationTypes.ts';
import { findText, translate } from '../../../i18n/translate.ts';

export type Badge = { label: string; className: string };

const BADGE_TONES: Readonly<Record<string, string>> = {
  ready: 'tl-status--success',
  running: 'tl-status--accent',
  blocked: 'tl-badge--warning',
  failed: 'tl-badge--danger',
  completed: 'tl-status--success',
  held: 'tl-badge--danger',
};

/** A step's status is drawn as the task status that is nearest to it. */
const STEP_LOOKS_LIKE: Partial<Record<QueueStepDisplayStatus, BotBuildTaskStatus>> = {
  building: 'running',
  uncertain: 'waiting',
};

export function getTaskBadge(status: BotBuildTaskStatus): Badge {
  const label = findText(`queue.bot.status.${status}`);
  return label ? badge(label, status) : badge(translate('queue.bot.status.unknown'), 'unknown');
}

export function getStepBadge(status: QueueStepDisplayStatus): Badge {
  // Step wording goes first; a status that steps share with tasks can borrow the task's text.
  const label = findText(`queue.step.displayStatus.${status}`) ?? findText(`queue.bot.status.${status}`);
  return label
    ? badge(label, STEP_LOOKS_LIKE[status] ?? status)
    : badge(translate('queue.step.displayStatus.uncertain'), 'unknown');
}

export function explainTaskStatus(status: BotBuildTaskStatus): string {
  return findText(`queue.bot.statusExplanation.${status}`) ?? translate('queue.bot.statusExplanation.unknown');
}

/**
 * A failed task isn't counted as history here, so callers that treat it as ended must test for it
 * themselves.
 */
export function isHistoryStatus(status: BotBuildTaskStatus): boolean {
  return status === 'completed' || status === 'skipped';
}

function badge(label: string, look: string): Badge {
  // A look without a tone, such as waiting, would leave a space at the end, which trim removes. A
  // building step gets queue-status-running with the accent tone.
  return { label, className: `badge-pill queue-status-${look} ${BADGE_TONES[look] ?? ''}`.trim() };
}
