import type { ResourceGroup } from '../../../game/catalog/buildAction.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import {
  type BuildingStep,
  type BuildTemplate,
  isValidBuildTemplate,
  type NoteStep,
  type ResourceGroupStep,
} from './buildTemplate.ts';
import { hasTemplate, type TemplateList } from './libraryOperations.ts';
import { findFreeTemplateId, findFreeTemplateName } from './newTemplateIdentity.ts';
import type { PreparedTemplate } from './templateTransfer.ts';

type StarterSeedOutcome = (typeof STARTER_SEED_OUTCOME)[keyof typeof STARTER_SEED_OUTCOME];

export type StarterSeedDecision = { readonly id: string; readonly outcome: StarterSeedOutcome };

export type StarterSeedPlan = {
  templates: TemplateList;
  changed: boolean;
  decisions: StarterSeedDecision[];
  newlySeeded: StarterSeedDecision[];
};

export const STARTER_SEED_OUTCOME = { ADDED: 'added', ALREADY_SEEDED: 'already-seeded', ID_TAKEN: 'id-taken' } as const;

/**
 * Production comes first, since every level pays for the next: at the start clay, which is soonest short, then crop, or
 * the village eats more than it grows and can pay for nothing. Storage grows just before the fields need it, the main
 * building just before they get slow, and the cranny stands before there is anything to raid.
 */
const NEW_VILLAGE: BuildTemplate = {
  id: 'taloven-starter-new-village',
  name: 'New village',
  schemaVersion: 3,
  tribeApplicability: 'any',
  steps: [
    fields(1, 'clay'),
    fields(1, 'crop'),
    fields(1),
    building('mainBuilding', 3),
    fields(2, 'crop'),
    fields(2),
    building('warehouse', 1),
    building('granary', 1),
    building('cranny', 3),
    note('rally-point', { buildingKey: 'rallyPoint', textKey: 'buildTemplates.starterNote.rallyPoint' }),
    fields(3),
    building('marketplace', 1),
    building('mainBuilding', 5),
    building('warehouse', 3),
    building('granary', 2),
    fields(4),
    building('cranny', 6),
    fields(5),
    building('warehouse', 5),
    building('granary', 4),
    building('mainBuilding', 7),
    note('wall', { textKey: 'buildTemplates.starterNote.wall' }),
    fields(6),
    building('cranny', 10),
    building('warehouse', 7),
    building('granary', 5),
    fields(7),
    building('mainBuilding', 10),
    building('marketplace', 3),
    building('warehouse', 8),
    building('granary', 7),
    fields(8),
    building('warehouse', 10),
    building('granary', 8),
    fields(9),
    building('warehouse', 12),
    building('granary', 10),
    fields(10),
  ],
};

const STARTERS: TemplateList = [NEW_VILLAGE];

/** Each starter is offered once: one that the owner has deleted doesn't come back by itself. */
export function planStarterTemplateSeed(templates: TemplateList, seededIds: readonly string[]): StarterSeedPlan {
  const { ADDED, ALREADY_SEEDED, ID_TAKEN } = STARTER_SEED_OUTCOME;
  const outcomeOf = (id: string) => {
    if (seededIds.includes(id)) return ALREADY_SEEDED;
    return hasTemplate(templates, id) ? ID_TAKEN : ADDED;
  };
  const decisions = STARTERS.map(({ id }) => ({ id, outcome: outcomeOf(id) }));
  const added = STARTERS.filter(({ id }) => outcomeOf(id) === ADDED);
  return {
    templates: [...templates, ...jsonCopy(added)],
    changed: added.length > 0,
    decisions,
    newlySeeded: decisions.filter(({ outcome }) => outcome !== ALREADY_SEEDED),
  };
}

/** A fresh copy beside whatever the owner has made of the first one. */
export function prepareRestoredStarterTemplate(
  templates: TemplateList,
  { nameLabel }: { nameLabel?: unknown },
): PreparedTemplate {
  const id = hasTemplate(templates, NEW_VILLAGE.id) ? findFreeTemplateId(templates) : NEW_VILLAGE.id;
  if (!id) return { ok: false, code: 'build-starter-template-id-unavailable' };
  const name = findFreeTemplateName(templates, NEW_VILLAGE.name, nameLabel, 'default');
  const template = { ...jsonCopy(NEW_VILLAGE), id, name };
  return isValidBuildTemplate(template)
    ? { ok: true, template }
    : { ok: false, code: 'build-starter-template-invalid' };
}

function fields(targetLevel: number, group: ResourceGroup = 'all'): ResourceGroupStep {
  return { id: `${group}-fields-${targetLevel}`, type: 'resource-group', group, targetLevel };
}

function building(buildingKey: string, targetLevel: number): BuildingStep {
  return {
    id: `${buildingKey}-${targetLevel}`,
    type: 'building',
    buildingKey,
    slotPreference: { mode: 'auto' },
    targetLevel,
  };
}

/** Nothing is ever constructed on the slots of the rally point and the wall, so the owner is only reminded. */
function note(id: string, words: Pick<NoteStep, 'buildingKey' | 'textKey'>): NoteStep {
  return { id, type: 'note', ...words };
}
