/*
 * Adds, duplicates, deletes and replaces templates in a list held in memory, and leaves storing
 * the result to the caller. A success brings a new list, a refusal brings a blocker and null in
 * place of the list. Every operation first requires the whole list to be valid and its ids unique,
 * so a broken library is refused before the arguments are judged. Duplicating ends in the same
 * path as adding, while the other operations start from a shared lookup.
 */
import { canonicalEquals } from '../../../game/catalog/canonicalJson.ts';
import { jsonCopy } from '../../../utils/jsonCopy.ts';
import { asRecord, isNonEmptyText } from '../../../utils/readers.ts';
import { isDirectBuildPlanSpecId } from '../planning/buildPlanSource.ts';
import {
  type BuildTemplate,
  type BuildTemplateValidation,
  isTemplateName,
  isValidBuildTemplate,
  validateBuildTemplate,
} from './buildTemplate.ts';

export type TemplateList = readonly BuildTemplate[];

/** `template` is the stored copy of what was added or replaced. */
export type LibraryChange<Stored = BuildTemplate> =
  { ok: true; changed: boolean; templates: TemplateList; template: Stored; blocker: null } | LibraryRefusal;

type LibraryRefusal = { ok: false; changed: false; templates: null; template: null; blocker: LibraryBlocker };

type LibraryBlocker = {
  code: (typeof LIBRARY_BLOCKER_CODE)[keyof typeof LIBRARY_BLOCKER_CODE];
  validation?: BuildTemplateValidation;
  id?: string;
  field?: string;
};

const LIBRARY_BLOCKER_CODE = {
  LIBRARY_INVALID: 'build-template-library-crud-library-invalid',
  TEMPLATE_INVALID: 'build-template-library-crud-template-invalid',
  ID_DUPLICATE: 'build-template-library-crud-template-id-duplicate',
  ID_RESERVED: 'build-template-library-crud-template-id-reserved',
  NOT_FOUND: 'build-template-library-crud-template-not-found',
  ID_MISMATCH: 'build-template-library-crud-template-id-mismatch',
  NAME_INVALID: 'build-template-library-crud-name-invalid',
  ARGUMENT_INVALID: 'build-template-library-crud-argument-invalid',
} as const;

const CODE = LIBRARY_BLOCKER_CODE;

export function createBuildTemplateInLibrary(templates: TemplateList, template: unknown): LibraryChange {
  if (findLibraryFault(templates)) return refuse({ code: CODE.LIBRARY_INVALID });
  if (!isValidBuildTemplate(template)) return refuseInvalid(template);
  const { id } = template;
  if (isDirectBuildPlanSpecId(id)) return refuse({ code: CODE.ID_RESERVED, id });
  if (hasTemplate(templates, id)) return refuse({ code: CODE.ID_DUPLICATE, id });
  // One copy goes both into the list and into the answer, so the caller receives the very object
  // that the new list holds.
  const stored = jsonCopy(template);
  return { ok: true, changed: true, templates: [...templates, stored], template: stored, blocker: null };
}

export function duplicateBuildTemplateInLibrary(
  templates: TemplateList,
  sourceTemplateId: unknown,
  options: unknown,
): LibraryChange {
  const source = findStored(templates, sourceTemplateId, 'sourceTemplateId');
  // This tells a refusal from a template. It works because the library was validated first, and a
  // valid template can't have a field named `blocker`.
  if ('blocker' in source) return source;
  // Only `id` and `name` are read from the options. An undefined name falls back to that of the
  // source, but null doesn't and is refused as invalid.
  const { id, name = source.name } = asRecord(options) ?? {};
  if (!isNonEmptyText(id)) return refuse({ code: CODE.ARGUMENT_INVALID, field: 'id' });
  if (!isTemplateName(name)) return refuse({ code: CODE.NAME_INVALID });
  // The new id passes through all checks for adding, so reusing the id of the source is refused.
  return createBuildTemplateInLibrary(templates, { ...source, id, name });
}

export function deleteBuildTemplateFromLibrary(templates: TemplateList, templateId: unknown): LibraryChange<null> {
  const stored = findStored(templates, templateId, 'templateId');
  if ('blocker' in stored) return stored;
  // Comparing by identity is enough, since the lookup returned an element of this same list.
  const others = templates.filter((template) => template !== stored);
  return { ok: true, changed: true, templates: others, template: null, blocker: null };
}

/** The template keeps its place. */
export function replaceBuildTemplateInLibrary(
  templates: TemplateList,
  templateId: unknown,
  template: unknown,
): LibraryChange {
  const stored = findStored(templates, templateId, 'templateId');
  if ('blocker' in stored) return stored;
  if (!isValidBuildTemplate(template)) return refuseInvalid(template);
  // The blocker names the id inside the new template, not the one that was asked for.
  if (template.id !== stored.id) return refuse({ code: CODE.ID_MISMATCH, id: template.id });
  const copy = jsonCopy(template);
  // Equal content keeps the stored object and reports `changed: false`, though the list around it
  // is still a new array.
  const changed = !canonicalEquals(copy, stored);
  const next = changed ? copy : stored;
  const replaced = templates.map((other) => (other === stored ? next : other));
  return { ok: true, changed, templates: replaced, template: next, blocker: null };
}

/**
 * Validity comes first because the second check reads the ids. The ids a, b, a make a set of 2
 * against 3 templates, which means a duplicate.
 */
export function findLibraryFault(templates: readonly unknown[]): 'template-invalid' | 'duplicate-id' | null {
  if (!templates.every(isValidBuildTemplate)) return 'template-invalid';
  return new Set(templates.map(({ id }) => id)).size < templates.length ? 'duplicate-id' : null;
}

export function hasTemplate(templates: TemplateList, id: string): boolean {
  return templates.some((template) => template.id === id);
}

function findStored(templates: TemplateList, id: unknown, field: string): BuildTemplate | LibraryRefusal {
  if (findLibraryFault(templates)) return refuse({ code: CODE.LIBRARY_INVALID });
  if (!isNonEmptyText(id)) return refuse({ code: CODE.ARGUMENT_INVALID, field });
  return templates.find((template) => template.id === id) ?? refuse({ code: CODE.NOT_FOUND, id });
}

function refuseInvalid(template: unknown): LibraryRefusal {
  return refuse({ code: CODE.TEMPLATE_INVALID, validation: validateBuildTemplate(template) });
}

function refuse(blocker: LibraryBlocker): LibraryRefusal {
  return { ok: false, changed: false, templates: null, template: null, blocker };
}
