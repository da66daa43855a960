/*
 * Pure helpers for a build template that is being edited: they make ids, steps and new drafts,
 * change step lists by id, and work out what saving would send. Nothing here alters its arguments;
 * a change comes back as a new object or array, which lets callers detect edits by identity. The
 * savable form is the centre: the check for unsaved changes compares two of them, so whatever that
 * form drops can't make a draft count as changed.
 */
import type { ResourceGroup } from '../../../../src/game/catalog/buildAction.ts';
import type {
  BuildingStep,
  BuildTemplate,
  BuildTemplateStep,
  NoteStep,
  ResourceGroupStep,
} from '../../../../src/modules/economy/templates/buildTemplate.ts';
import { isSame } from '../../../parts/isSame.ts';

export type TribeApplicability = BuildTemplate['tribeApplicability'];
export type ReorderOperation = (typeof BUILD_TEMPLATE_STEP_REORDER_OPERATION)[number];
/** A step that the bot builds. */
export type WorkStep = BuildingStep | ResourceGroupStep;

type Steps = readonly BuildTemplateStep[];

export const TEMPLATE_TRIBE_APPLICABILITY: readonly TribeApplicability[] = ['any', 'roman', 'teuton', 'gaul'];
export const TEMPLATE_RESOURCE_GROUP: readonly ResourceGroup[] = ['all', 'wood', 'clay', 'iron', 'crop'];
export const SLOT_PREFERENCE_MODE = { AUTO: 'auto', FIXED: 'fixed' } as const;
const BUILD_TEMPLATE_STEP_REORDER_OPERATION = ['up', 'down', 'top', 'bottom'] as const;
export const TEMPLATE_ORDINARY_SLOT_MIN = 19;

/**
 * Both ends are included: 19 to 38 gives 38 - 19 + 1 = 20 options.
 */
const TEMPLATE_ORDINARY_SLOT_MAX = 38;
const BUILD_TEMPLATE_UNMARKED_SCHEMA_VERSION = 1;
const BUILD_TEMPLATE_SCHEMA_VERSION = 2;
const BUILD_TEMPLATE_COUNT_NOTE_SCHEMA_VERSION = 3;

export const generateTemplateId = () => `tpl-${randomSegment()}`;
export const generateStepId = () => `step-${randomSegment()}`;

/**
 * The version set here is provisional, because saving works it out again from the contents: an
 * empty draft without marks is sent as version 1.
 */
export function createNewTemplateDraft({ id, name }: { id: string; name: string }): BuildTemplate {
  const schemaVersion = BUILD_TEMPLATE_SCHEMA_VERSION;
  return { schemaVersion, id, name, tribeApplicability: 'any', finishWithGold: false, steps: [] };
}

export function createBuildingStep(id: string, buildingKey: string): BuildingStep {
  return { id, type: 'building', buildingKey, slotPreference: { mode: SLOT_PREFERENCE_MODE.AUTO }, targetLevel: 1 };
}

export function createResourceGroupStep(id: string): ResourceGroupStep {
  return { id, type: 'resource-group', group: 'all', targetLevel: 1 };
}

export function buildDuplicateName(sourceName: string, copySuffix: string): string {
  return `${sourceName} ${copySuffix}`;
}

export function getFixedSlotOptions(): number[] {
  const length = TEMPLATE_ORDINARY_SLOT_MAX - TEMPLATE_ORDINARY_SLOT_MIN + 1;
  return Array.from({ length }, (_, index) => TEMPLATE_ORDINARY_SLOT_MIN + index);
}

export function removeStepById(steps: Steps, stepId: string): Steps {
  return steps.filter(({ id }) => id !== stepId);
}

export function replaceStepById(steps: Steps, changed: BuildTemplateStep): Steps {
  return steps.map((step) => (step.id === changed.id ? changed : step));
}

/**
 * The whole preference is replaced, so a slot id from an earlier fixed choice doesn't linger.
 */
export function setStepBuildingSlotAuto(step: BuildingStep): BuildingStep {
  return { ...step, slotPreference: { mode: SLOT_PREFERENCE_MODE.AUTO } };
}

export function setStepBuildingSlotFixed(step: BuildingStep, slotId: number): BuildingStep {
  return { ...step, slotPreference: { mode: SLOT_PREFERENCE_MODE.FIXED, slotId } };
}

function isNoteStep(step: BuildTemplateStep): step is NoteStep {
  return step.type === 'note';
}

export function isTemplateFinishWithGold(template: BuildTemplate): boolean {
  return template.finishWithGold === true;
}

export function isStepFinishWithGold(step: BuildTemplateStep): boolean {
  return !isNoteStep(step) && step.finishWithGold === true;
}

/** In the lowest schema that holds it, so that older versions of the app read whatever needs nothing newer. */
export function toSavableTemplate(draft: BuildTemplate): BuildTemplate {
  // A missing mark and a false one are made equal here, so a record without the key and a draft
  // with the switch off compare as the same.
  const { finishWithGold = false, steps, ...rest } = draft;
  const isMarked = finishWithGold || steps.some(isStepFinishWithGold);
  const plainVersion = isMarked ? BUILD_TEMPLATE_SCHEMA_VERSION : BUILD_TEMPLATE_UNMARKED_SCHEMA_VERSION;
  // The presence of the key decides, not its value. Counts and notes outrank marks: a marked step
  // beside a note gives version 3, not 2.
  const hasCountsOrNotes = steps.some((step) => isNoteStep(step) || 'count' in step);
  // The draft's own version comes in with the rest, so the computed one has to be set after it.
  return {
    ...rest,
    ...(isMarked && { finishWithGold }),
    schemaVersion: hasCountsOrNotes ? BUILD_TEMPLATE_COUNT_NOTE_SCHEMA_VERSION : plainVersion,
    steps: steps.map((step) => {
      if (isNoteStep(step)) return step;
      // Once anything is marked, every step except a note carries an explicit true or false;
      // otherwise none carries the key.
      const { finishWithGold: mark = false, ...unmarked } = step;
      return isMarked ? { ...unmarked, finishWithGold: mark } : unmarked;
    }),
  };
}

/** What saving would remove is no change. */
export function isTemplateDraftDirty(draft: BuildTemplate, persisted: BuildTemplate): boolean {
  // The identity test is a shortcut for an untouched draft, which is the stored record itself.
  return draft !== persisted && !isSame(toSavableTemplate(draft), toSavableTemplate(persisted));
}

export function parseTargetLevelInput(raw: string): number | null {
  // The pattern refuses signs, fractions and exponents that Number would accept, such as '1e2'.
  // Number ignores outer spaces by itself, so ' 12 ' gives 12.
  const level = /^\d+$/.test(raw.trim()) ? Number(raw) : 0;
  return level >= 1 ? level : null;
}

export function resolveReorderDisabledState(
  steps: Steps,
  selectedStepId: string | null,
): Record<ReorderOperation, boolean> {
  // Without a selection, or with an id that is gone, the place is -1 and all four moves are
  // disabled.
  const place = steps.findIndex(({ id }) => id === selectedStepId);
  const cannotRise = place <= 0;
  const cannotSink = place < 0 || place === steps.length - 1;
  return { up: cannotRise, top: cannotRise, down: cannotSink, bottom: cannotSink };
}

/** Of the library as it was before: the next one slides into the deleted one's place. */
export function selectAdjacentTemplateIdAfterDelete(
  templates: readonly { id: string }[],
  deletedTemplateId: string,
): string | null {
  // Deleting 'b' of a, b, c: place 1 in the remaining a, c is 'c'. Deleting 'c': place 2 is past
  // the end, so the last one, 'b', is taken. Null means that none is left.
  const place = templates.findIndex(({ id }) => id === deletedTemplateId);
  const left = templates.filter(({ id }) => id !== deletedTemplateId);
  return (left[Math.max(0, place)] ?? left.at(-1))?.id ?? null;
}

/**
 * The fallback joins the time in base 36 with up to eight random characters, so ids made within
 * the same millisecond still differ in all likelihood.
 */
function randomSegment(): string {
  // A page that was not served securely has no random UUIDs.
  return globalThis.crypto?.randomUUID?.() ?? Date.now().toString(36) + Math.random().toString(36).slice(2, 10);
}
