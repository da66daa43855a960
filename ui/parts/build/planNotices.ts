/*
 * Puts the findings of a build plan into words: blockers and warnings of the whole work, and notes
 * under single entries. Blockers go to the shared refusal sentences, apart from a few handled
 * here. A warning that storage cut a target is matched with the entries of its step, which tell
 * how far the step really got. Warnings and notes then share one function for the capacity
 * sentence, with that reach as its argument.
 */
import type { PlanFinding } from '../../../src/modules/economy/planning/planFinding.ts';
import type { ExpandedBuildWork, PlanEntry } from '../../../src/modules/economy/proposals/materializedPlan.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { fieldsOf, filledText } from '../fields.ts';
import { formatLiveAmount, NOT_AVAILABLE } from '../format.ts';
import { type Facts, finiteNumber, isFacts, wholeNumber } from './facts.ts';
import { getGroupLabel, resolveBuildingLabel } from './labels.ts';
import { describePlanRefusal } from './planRefusals.ts';

/** How far a step got whose target the storage cannot reach: to the cut level, nowhere, or no entry tells. */
type Reach = 'planned' | 'none' | 'untraced';

const TRUNCATED_CODE = 'target-truncated-capacity';
const BUILDING_CUT_KEYS = {
  planned: 'buildProposal.capacity.truncated',
  none: 'buildProposal.capacity.nothingReachable',
  untraced: 'buildProposal.capacity.truncatedTarget',
} as const;

/** By the storage building that a step would need. */
const REQUIREMENT_KEYS = new Map<unknown, TextKey>([
  ['warehouse', 'buildProposal.capacity.requirementWarehouse'],
  ['granary', 'buildProposal.capacity.requirementGranary'],
]);

/** Each text once, at its first place, with the code behind it. */
export function getBuildProposalWorkNoticeLines({
  blockers,
  warnings,
  entries,
}: Pick<ExpandedBuildWork, 'blockers' | 'warnings' | 'entries'>) {
  // Keyed by the text, so findings that read the same become one line. A Map keeps the place of
  // the first and the value of the last, so the code shown is that of the last one.
  return {
    blockers: new Map(blockers.map((blocker) => [describeBuildProposalBlocker(blocker), blocker.code])),
    warnings: new Map(warnings.map((warning) => [describeBuildProposalWarning(warning, entries), warning.code])),
  };
}

export function getBuildProposalEntryNoteLines(entry: PlanEntry): string[] {
  // A note on an entry belongs to work that is in the plan, so its reach is always planned.
  return notesOf(entry).map((note) => describeBuildProposalCapacityNote(note, 'planned'));
}

function describeBuildProposalBlocker(blocker: PlanFinding): string {
  const { code, details } = blocker;
  if (code === 'materialized-plan-nothing-reachable') return translate('buildProposal.blocker.nothingReachable');
  if (!code) return translate('buildProposal.unknownCode');
  if (code !== 'resource-group-count-exceeds-fields') return describePlanRefusal(blocker);
  const { count, fieldCount } = fieldsOf(details);
  return translate('buildProposal.blocker.countExceedsFields', {
    count: levelText(count),
    fieldCount: levelText(fieldCount),
  });
}

/** The warnings are those of the last planning pass, to which work of earlier passes looks unreachable: the entries tell. */
function describeBuildProposalWarning(warning: PlanFinding, entries: readonly PlanEntry[]): string {
  // The capacity details may sit one level down in source, while the step id and index are still
  // read from the warning itself.
  const note = isFacts(warning.source) ? warning.source : warning;
  const fallback = warning.code || translate('buildProposal.unknownCode');
  if (note.code !== TRUNCATED_CODE) return fallback;
  const stepId = filledText(warning.stepId);
  // Steps that were added for others are left out. An absent index is turned into null, because
  // the comparison is strict and undefined would match no entry that holds null.
  const ofStep = entries.filter(({ origin, action }) => {
    return (
      origin === 'original' &&
      action.templateStepId === stepId &&
      action.expandedIndex === (warning.expandedIndex ?? null)
    );
  });
  // Only a warning that names its step can show that nothing was planned; without a step id the
  // empty list proves nothing.
  if (stepId !== null && ofStep.length === 0) return describeBuildProposalCapacityNote(note, 'none');
  // With several notes for one step the last in plan order counts, as it tells the furthest
  // planning got.
  const planned = ofStep.flatMap(notesOf).at(-1);
  if (planned) return describeBuildProposalCapacityNote(planned, 'planned');
  // Reached when no entry of the step carries a note. The sentence then needs both levels from the
  // warning, or the bare code is shown.
  const hasLevels = wholeNumber(note.requestedTargetLevel) !== null && wholeNumber(note.truncatedTargetLevel) !== null;
  return hasLevels ? describeBuildProposalCapacityNote(note, 'untraced') : fallback;
}

function describeBuildProposalCapacityNote(note: Facts, reach: Reach): string {
  const group = filledText(note.group);
  // Groups have one text for both planned and untraced; only buildings tell the two apart.
  const groupKey =
    reach === 'none' ? 'buildProposal.capacity.groupNothingReachable' : 'buildProposal.capacity.groupTruncated';
  // All values are passed whichever text is chosen, so the texts can differ in the places they
  // use.
  return translate(group ? groupKey : BUILDING_CUT_KEYS[reach], {
    group: group ? getGroupLabel(group) : '',
    name: resolveBuildingLabel(filledText(note.buildingKey)),
    from: levelText(note.currentLevel),
    to: levelText(note.truncatedTargetLevel),
    requested: levelText(note.requestedTargetLevel),
    requirement: describeBuildProposalCapacityRequirement(note),
  });
}

function describeBuildProposalCapacityRequirement(note: Facts): string {
  const key = REQUIREMENT_KEYS.get(note.storageBuildingKey) ?? 'buildProposal.capacity.requirementStorage';
  // The level named is the first that no longer fits: a target cut to 12 gives 13.
  const lastThatFits = wholeNumber(note.truncatedTargetLevel);
  return translate(key, {
    level: lastThatFits === null ? NOT_AVAILABLE : lastThatFits + 1,
    required: formatLiveAmount(finiteNumber(note.requiredCapacity)),
    maximum: formatLiveAmount(finiteNumber(note.maximumCapacity)),
  });
}

function notesOf(entry: PlanEntry): readonly Facts[] {
  // Only original entries are asked for warnings; generated ones give an empty list.
  return entry.origin === 'original' ? (entry.warnings ?? []) : [];
}

/**
 * A level of 0 stays 0, since only null is replaced.
 */
function levelText(value: unknown): string | number {
  return wholeNumber(value) ?? NOT_AVAILABLE;
}
