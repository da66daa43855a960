import type { PlanFinding } from '../../../src/modules/economy/planning/planFinding.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { fieldsOf, filledText } from '../fields.ts';
import { type Facts, wholeNumber } from './facts.ts';
import { getWorkLabel } from './labels.ts';
import { getBuildReasonDescriptor } from './reasons.ts';

/** What only the planner refuses; the rest has its sentence among the reasons of all building. */
const PLANNER_SENTENCES: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ['current-level-unknown', 'buildReason.slotLevelUnknown'],
  ['target-below-current', 'buildReason.targetLevelNotAboveCurrent'],
  ['projected-state-invalid', 'buildReason.observationUnknown'],
]);

/** Why a plan can't be made, with the row and the work that it means: "2. Academy: Already in this village." */
export function describePlanRefusal({ code, details, stepIndex, subject }: PlanFinding): string {
  const reason = describeRefusal(code, fieldsOf(details));
  const row = wholeNumber(stepIndex);
  const { buildingKey, group } = fieldsOf(subject);
  const work = [filledText(buildingKey), filledText(group)] as const;
  if (row === null || work.every((name) => name === null)) return reason;
  return `${row + 1}. ${getWorkLabel(...work)}: ${reason}`;
}

function describeRefusal(code: string, facts: Facts): string {
  if (code === 'resource-field-effective-max-exceeded') {
    const values = {
      target: wholeNumber(facts.requestedLevel) ?? '-',
      max: wholeNumber(facts.effectiveMaxLevel) ?? '-',
    };
    return translate('buildReason.targetLevelExceedsMaxDetail', values);
  }
  if (code === 'building-identity-mismatch') {
    return translate(facts.actualBuildingKey ? 'buildReason.slotOccupied' : 'buildReason.slotNotOccupied');
  }
  const key = PLANNER_SENTENCES.get(code);
  return key ? translate(key) : (getBuildReasonDescriptor(code, facts).text ?? code);
}
