/*
 * Works out how the gold checkbox of one task is drawn: its caption, tick, lock and note. The mark
 * comes from the task's execution meta in the given moment, while availability and the lock are
 * supplied by the caller. A mark with a source is captioned with the step it came from, looked up
 * among the groups shown now, or by number when that task isn't among them.
 */
import type { BuildGoldAvailability } from '../../../../src/modules/economy/finishing/goldDecision.ts';
import type { GoldMarkSource } from '../../../../src/modules/economy/tasks/taskMeta.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';
import { listShownGroups, resolveGroupLabel, type ShownGroup } from './cards.ts';
import type { QueueMoment } from './countdowns.ts';
import { isHistoryStatus } from './statuses.ts';

export type BuildGoldTaskMarkDescriptor = {
  label: string;
  checked: boolean;
  disabled: boolean;
  noteText: string | null;
};

export type GoldMarkOptions = { availability: BuildGoldAvailability | null; isLocked: boolean };

export function getBuildGoldTaskMarkDescriptor(
  moment: QueueMoment,
  { taskId, lifecycleStatus }: ShownGroup,
  { availability, isLocked }: GoldMarkOptions,
): BuildGoldTaskMarkDescriptor {
  // A task without meta has an unknown mark: the box is unticked and disabled, and the note says
  // so unless an availability problem takes its place.
  const meta = moment.build.botTaskQueue.executionMetaByTaskId[taskId];
  const checked = meta?.finishWithGold === true;
  const source = checked ? meta.goldMarkSource : null;
  // Only these two answers block the box; a null availability doesn't.
  const isUnavailable = availability === 'plus-required' || availability === 'roman-not-supported';
  const unknownNote = meta ? null : translate('build.gold.mark.unknown');
  // A failed task isn't a history status, so it is named here to lock its mark as well.
  const isTerminal = isHistoryStatus(lifecycleStatus) || lifecycleStatus === 'failed';
  return {
    label: source
      ? translate('build.gold.mark.inherited', { step: buildGoldInheritedStepLabel(moment, source) })
      : translate('build.gold.mark.label'),
    checked,
    disabled: !meta || isTerminal || isUnavailable || isLocked,
    noteText: isUnavailable ? findCodeText('build.gold.mark.', availability) : unknownNote,
  };
}

function buildGoldInheritedStepLabel(moment: QueueMoment, source: GoldMarkSource): string {
  const owner = listShownGroups(moment).find(({ taskId }) => taskId === source.fromTaskId);
  if (owner)
    return owner.group === 'all' ? resolveGroupLabel(owner) : `${resolveGroupLabel(owner)} ${owner.targetLevel}`;
  // The index counts from zero and the caption from one, so index 0 reads as step 1.
  const index = source.fromTemplateStepIndex;
  return index === null ? NOT_AVAILABLE : translate('build.gold.mark.inheritedStepNumber', { number: index + 1 });
}
