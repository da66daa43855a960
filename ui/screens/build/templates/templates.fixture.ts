/*
 * Two ready-made steps and a builder that fills a whole template from an id, so a test spells out
 * just the fields it cares about.
 */
import type { BuildTemplate } from '../../../../src/modules/economy/templates/buildTemplate.ts';
import { createBuildingStep, createNewTemplateDraft, createResourceGroupStep } from './draft.ts';

export const CRANNY = createBuildingStep('cranny', 'cranny');
export const FIELDS = createResourceGroupStep('fields');

export function templateOf(id: string, changes: Partial<BuildTemplate> = {}): BuildTemplate {
  // Spread last, so changes may replace even the steps or the name.
  return { ...createNewTemplateDraft({ id, name: id }), steps: [CRANNY, FIELDS], ...changes };
}
