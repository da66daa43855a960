/*
 * Words the doubt about queue entries that can't be tied to a slot, both as a refusal of work and
 * as lines for a village's reconciliation. A refusal is joined from up to three sentences: which
 * entries are meant, whether they may be new constructions, and what can't be done meanwhile. The
 * facts arrive untyped and are checked field by field, so a missing one leads to a vaguer
 * sentence. The reconciled state is optional and helps with building names and empty slots.
 */
import type { ReconciledBuildState } from '../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../i18n/translate.ts';
import { findCodeText } from '../codeText.ts';
import { fieldsOf, filledText } from '../fields.ts';
import { NOT_AVAILABLE } from '../format.ts';
import { type Facts, finiteNumber, isFacts, listOf, wholeNumber } from './facts.ts';
import { findBuildingName, getWorkLabel } from './labels.ts';

export type TextOptions = {
  reconciledState?: ReconciledBuildState | null;
  /** The approval was refused for a plan that had changed since its review. */
  proposalChanged?: boolean;
  scope?: 'emptySlot';
};

/** What can't be done while the entry is there. */
type Scope = 'building' | 'group' | 'emptySlot' | 'village' | 'plan' | 'planUnknownStep';

export const DIRECT_UNCLEAR_QUEUE_REASON_CODE = 'direct-request-unclear-queue-entry';

/** The refusal of work that an entry of the game's queue may concern, whose slot nobody can tell. */
export function getDirectUnclearQueueText(details: unknown, options: TextOptions = {}): string {
  const facts = fieldsOf(details);
  const { reconciledState = null } = options;
  // Items that aren't objects are dropped, so a malformed list can end up empty and is then told
  // like a missing one.
  const labels = listOf(facts.unclearQueueEntries)
    .filter(isFacts)
    .map((entry) => formatUnclearQueueEntryLabel(entry, reconciledState));
  // No label at all also takes the singular here; just the lead has a wording of its own for it.
  const form = labels.length > 1 ? 'Many' : 'One';
  const scope = options.scope ?? resolveScope(facts, reconciledState);
  const action = fieldsOf(facts.action);
  // A plan's step aimed at an empty slot gets this sentence too, because the scope alone doesn't
  // tell it.
  const mayBeNew = scope === 'emptySlot' || (scope === 'plan' && isSlotEmpty(reconciledState, action.slotId));
  return [
    translate(`buildDirect.unclearQueue.lead${labels.length === 0 ? 'Unnamed' : form}`, { entries: labels.join('; ') }),
    ...(mayBeNew ? [translate(`buildDirect.unclearQueue.mayBeConstruction${form}`)] : []),
    translate(`buildDirect.unclearQueue.${scope}${form}`, { step: describePlanStep(action) }),
  ].join(' ');
}

/**
 * An absent state and an empty list get different lines: the first means that nothing is known,
 * the second that everything was matched.
 */
export function getUnmatchedQueueEntryLines(state: ReconciledBuildState | null): string[] {
  if (!state) return [translate('build.reconciliation.unavailable')];
  if (state.unmatchedQueueEntries.length === 0) return [translate('build.reconciliation.unmatchedNone')];
  return state.unmatchedQueueEntries.map(({ entry, reason }) =>
    translate('build.reconciliation.unmatchedEntry', {
      name: entry.buildingName || translate('build.slotGrid.unknownBuilding'),
      level: entry.targetLevel ?? translate('common.unknownValue'),
      reason: describeEntryReason(reason),
    }),
  );
}

function formatUnclearQueueEntryLabel(entry: Facts, state: ReconciledBuildState | null): string {
  const id = filledText(entry.queueEntryId) ?? finiteNumber(entry.queueEntryId) ?? '';
  // A slot is told just for an ambiguous entry that carries one. With slot 4 the text speaks of a
  // conflict there; without a slot the reason's general wording is used.
  const slot = entry.reason === 'build-queue-entry-ambiguous' ? wholeNumber(entry.slotId) : null;
  return translate(id === '' ? 'build.reconciliation.unclearEntryNoId' : 'build.reconciliation.unclearEntry', {
    id,
    name: nameEntry(filledText(entry.buildingName), state),
    level: finiteNumber(entry.targetLevel) ?? NOT_AVAILABLE,
    reason:
      slot === null
        ? describeEntryReason(filledText(entry.reason))
        : translate('build.reconciliation.reason.conflictsOnSlot', { slot }),
  });
}

/** A refusal names an entry as the game does; the village's own list may know which building that is. */
function nameEntry(gameName: string | null, state: ReconciledBuildState | null): string {
  if (gameName === null) return translate('build.slotGrid.unknownBuilding');
  // Spacing and case may differ between the two readings of one name, so "Main  Building " matches
  // "main building". An entry without a name gives undefined here and can't match.
  const plain = (name: string | null) => name?.replace(/\s+/g, ' ').trim().toLowerCase();
  const known = state?.unclearQueueEntries.find(
    (one) => one.buildingKey && plain(one.buildingName) === plain(gameName),
  );
  // An unmatched name stays as the game wrote it, in the game's language.
  return findBuildingName(known?.buildingKey) ?? gameName;
}

function describeEntryReason(reason: string | null): string {
  return findCodeText('build.reconciliation.reason.', reason) ?? translate('build.reconciliation.reason.unknown');
}

/**
 * The order goes from the most telling fact to the least: a step with a building or group, a step
 * known just to exist, the whole village, a group, a slot. An action that names neither building
 * nor group still proves that a plan is concerned.
 */
function resolveScope(facts: Facts, state: ReconciledBuildState | null): Scope {
  const action = fieldsOf(facts.action);
  if (filledText(action.buildingKey) || filledText(action.group)) return 'plan';
  if (isFacts(facts.action) || filledText(facts.planEntryId)) return 'planUnknownStep';
  if (facts.villageWide === true) return 'village';
  if (filledText(facts.group)) return 'group';
  return facts.empty === true || isSlotEmpty(state, facts.slotId) ? 'emptySlot' : 'building';
}

/**
 * False also covers a missing state and an unlisted slot, so "empty" is claimed on evidence alone.
 */
function isSlotEmpty(state: ReconciledBuildState | null, slotId: unknown): boolean {
  return state?.slots.some((slot) => slot.slotId === slotId && slot.empty) ?? false;
}

function describePlanStep(action: Facts): string {
  const slot = wholeNumber(action.slotId);
  // Without a whole slot number the wording leaves the slot out: group 'all' with target 10 reads
  // "All fields → level 10".
  return translate(slot === null ? 'buildDirect.unclearQueue.planStepNoSlot' : 'buildDirect.unclearQueue.planStep', {
    building: getWorkLabel(filledText(action.buildingKey), filledText(action.group)),
    level: wholeNumber(action.targetLevel) ?? NOT_AVAILABLE,
    slot: slot ?? '',
  });
}
