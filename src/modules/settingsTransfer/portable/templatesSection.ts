/*
 * Carries the build template library into and out of a settings file. A list that arrives is
 * checked entry by entry, and the first fault refuses the whole list. A snapshot loads the library
 * once and keeps that list, so that writing, restoring, describing and picking backup extras
 * compare with the same earlier state. Writing merges by id and removes no template.
 */
import { isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { isDirectBuildPlanSpecId } from '../../economy/planning/buildPlanSource.ts';
import {
  isLegacyReadableTemplate,
  isValidBuildTemplate,
  validateBuildTemplate,
} from '../../economy/templates/buildTemplate.ts';
import { hasTemplate, type TemplateList } from '../../economy/templates/libraryOperations.ts';
import type { BuildTemplateLibrary } from '../../economy/templates/templateLibrary.ts';
import { serializeBuildTemplateExport } from '../../economy/templates/templateTransfer.ts';
import { SETTINGS_TRANSFER_ERROR_CODE as CODE, type Failure, fail } from '../failure.ts';
import {
  type BackupExtra,
  type PortableSection,
  refuseForeignFields,
  refuseNonObject,
  type TemplateMerge,
} from './portableSection.ts';

/**
 * A list of exactly 500 passes; with 501 it is refused before a single entry is looked at.
 */
const MAX_IMPORTED_TEMPLATES = 500;
const WHERE = { section: 'buildTemplates', field: 'templates' } as const;

/** Only the templates that every version reads travel; one that arrives may replace any, also a newer one. */
export function createBuildTemplatesSection(library: BuildTemplateLibrary): PortableSection {
  return {
    key: WHERE.section,
    fieldNames: [WHERE.field],
    worldBoundFieldNames: [],
    applyToConfig: null,
    exportValue: () => ({ templates: structuredClone(library.loadLegacyBuildTemplates().templates) }),
    describeLiveImpact: () => [],
    validate(raw) {
      if (!isRecord(raw)) return refuseNonObject(WHERE.section);
      // The list is looked at only when no foreign field was found, so a foreign field is what
      // gets reported when both are wrong.
      const refusal = refuseForeignFields(WHERE.section, raw, [WHERE.field]) ?? refuseList(raw.templates);
      return refusal ?? { success: true, value: structuredClone(raw) };
    },
    snapshot() {
      // Must be read before anything is written: restore saves this very list, including the
      // templates that an export leaves out.
      const { templates: previous } = library.loadBuildTemplates();
      return {
        write: (value) => void library.saveBuildTemplates(mergeTemplatesById(previous, templatesOf(value))),
        restore: () => void library.saveBuildTemplates(previous),
        describe: (value) => describeTemplateMerge(previous, templatesOf(value)),
        listBackupExtras: (value) => exportReplacedNewer(previous, templatesOf(value)),
      };
    },
  };
}

function refuseList(templates: unknown): Failure | null {
  const subject = `Section "${WHERE.section}"`;
  if (!Array.isArray(templates)) return fail(CODE.INVALID_STRUCTURE, `${subject} must hold a "templates" list.`, WHERE);
  if (templates.length > MAX_IMPORTED_TEMPLATES) {
    return fail(CODE.INVALID_VALUE, `${subject} may hold at most ${MAX_IMPORTED_TEMPLATES} templates.`, WHERE);
  }
  const seen = new Set<string>();
  // The message counts from 1 and the details from 0, so the first entry is "position 1" with
  // index 0.
  for (const [index, template] of templates.entries()) {
    const one = `BUILD template at position ${index + 1}`;
    const refuse = (message: string, reason: string | null) =>
      fail(CODE.INVALID_VALUE, message, { ...WHERE, index, reason });
    // Validity comes first because the version and id checks below rely on a well-formed template.
    if (!isValidBuildTemplate(template)) {
      return refuse(`${one} is invalid.`, validateBuildTemplate(template).errors[0]?.code ?? null);
    }
    if (!isLegacyReadableTemplate(template)) {
      return refuse(`${one} uses a template version this section never carries.`, 'template-schema-not-portable');
    }
    const { id } = template;
    if (isDirectBuildPlanSpecId(id)) return refuse(`${one} uses a reserved ID.`, 'template-id-reserved');
    if (seen.has(id)) return refuse(`BUILD template ID "${id}" appears more than once.`, 'template-id-duplicate');
    seen.add(id);
  }
  return null;
}

/**
 * Narrows the type for the callers. A value that passed validate loses nothing here, and one
 * without a list counts as empty.
 */
function templatesOf({ templates }: JsonRecord): TemplateList {
  return Array.isArray(templates) ? templates.filter(isValidBuildTemplate) : [];
}

/**
 * A Map keeps the place of the first entry with an id and the content of the last. Current a, b, d
 * with imported c, b gives a, b, d, c, where b is the imported one.
 */
function mergeTemplatesById(current: TemplateList, imported: TemplateList): TemplateList {
  return [...new Map([...current, ...imported].map((template) => [template.id, template])).values()];
}

function describeTemplateMerge(current: TemplateList, imported: TemplateList): TemplateMerge {
  const replaced = imported.filter(({ id }) => hasTemplate(current, id)).length;
  return { total: imported.length, added: imported.length - replaced, replaced };
}

/** Each as a template file, which the Build screen imports. */
function exportReplacedNewer(current: TemplateList, imported: TemplateList): BackupExtra[] {
  // Numbers run over the templates that pass the filter, not over the library: a sole replaced one
  // is template-1 wherever it stood. One that can't be serialized is kept as it is.
  return current
    .filter((template) => !isLegacyReadableTemplate(template) && hasTemplate(imported, template.id))
    .map((template, index) => {
      const file = serializeBuildTemplateExport(template);
      return { name: `template-${index + 1}`, content: file.ok ? file.document : template };
    });
}
