import { isRecord } from '../../../utils/readers.ts';

/** Gold needs both: the template's own switch, and the step's mark. */
export function isTemplateStepMarkedForGold(template: unknown, stepId: string): boolean {
  if (!isRecord(template) || template.finishWithGold !== true || !Array.isArray(template.steps)) return false;
  return template.steps.filter(isRecord).find((step) => step.id === stepId)?.finishWithGold === true;
}
