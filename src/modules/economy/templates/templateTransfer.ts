/*
 * Turns a stored build template into a JSON export document with a file name, and turns the text
 * of such a file back into a template. Exporting validates first, then lowers the schema version
 * as far as the content allows, so the document and its template carry the same number. Importing
 * takes two calls: one reads the text under a size limit, the other parses it and gives the result
 * an id and name that are free in the given list. Nothing is stored here, and expected failures
 * come back as refusals with a code rather than as exceptions.
 */
import { statSync } from 'node:fs';
import { nowIso } from '../../../utils/isoTime.ts';
import { isRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { refusal } from '../../../utils/results.ts';
import { readTextFile } from '../../../utils/textFile.ts';
import {
  BUILD_TEMPLATE_STEP_TYPE,
  type BuildTemplate,
  type BuildTemplateStep,
  type BuildTemplateValidation,
  isValidBuildTemplate,
  SCHEMA_VERSIONS,
  validateBuildTemplate,
} from './buildTemplate.ts';
import type { TemplateList } from './libraryOperations.ts';
import { cutToLength, findFreeTemplateId, findFreeTemplateName, isControlCharacter } from './newTemplateIdentity.ts';

/** One template as a file that owners hand to each other. */
type BuildTemplateExportDocument = {
  format: typeof FORMAT;
  schemaVersion: BuildTemplate['schemaVersion'];
  exportedAt: string;
  template: BuildTemplate;
};

/**
 * `validation` is filled in only when the envelope was fine but the template inside it failed;
 * other refusals carry just the code.
 */
export type TransferRefusal = { ok: false; code: string; validation?: BuildTemplateValidation };

export type PreparedTemplate = { ok: true; template: BuildTemplate } | TransferRefusal;

export type TemplateExport =
  { ok: true; document: BuildTemplateExportDocument; text: string; fileName: string } | TransferRefusal;

const FORMAT = 'taloven-build-template';
const LARGEST_FILE_BYTES = 1_048_576;
const LONGEST_FILE_NAME_STEM = 60;
const NOT_IN_FILE_NAMES = '<>:"/\\|?*';

export function serializeBuildTemplateExport(stored: unknown): TemplateExport {
  if (!isValidBuildTemplate(stored)) return refusal('build-template-export-template-invalid');
  const template = atLowestSchema(stored);
  const exportedAt = nowIso();
  const document = { format: FORMAT, schemaVersion: template.schemaVersion, exportedAt, template } as const;
  // A name made only of forbidden characters, such as `???`, leaves an empty stem, and then the id
  // takes its place.
  const fileName = `${FORMAT}-${fileNameStem(template.name) || template.id}.json`;
  return { ok: true, document, text: `${JSON.stringify(document, null, 2)}\n`, fileName };
}

/** The size is judged before anything is read. */
export function readBuildTemplateFile(path: string): { ok: true; text: string } | TransferRefusal {
  try {
    const file = statSync(path);
    if (!file.isFile()) return refusal('build-template-file-unreadable');
    // A file of exactly 1,048,576 bytes is still read; one byte more is refused.
    return file.size > LARGEST_FILE_BYTES
      ? refusal('build-template-file-too-large')
      : { ok: true, text: readTextFile(path) };
  } catch {
    return refusal('build-template-file-unreadable');
  }
}

/** The file's template under a new id, so that an import never replaces anything. */
export function prepareImportedBuildTemplate(
  templates: TemplateList,
  text: unknown,
  { nameLabel }: { nameLabel?: unknown },
): PreparedTemplate {
  const parsed = parseDocument(text);
  if (!parsed.ok) return parsed;
  const id = findFreeTemplateId(templates);
  if (!id) return refusal('build-template-import-id-unavailable');
  const name = findFreeTemplateName(templates, parsed.template.name, nameLabel, 'import');
  // `id` and `name` must follow the spread, or the values from the file would win over the free
  // ones.
  return { ok: true, template: { ...parsed.template, id, name } };
}

function parseDocument(text: unknown): PreparedTemplate {
  if (typeof text !== 'string') return refusal('build-template-file-unreadable');
  // JSON.parse rejects a leading byte order mark, so it is cut off first. Parsed JSON is never
  // `undefined`, which makes that fallback an unambiguous sign of failure.
  const document: unknown = readOr(() => JSON.parse(text.replace(/^\ufeff/, '')), undefined);
  if (document === undefined) return refusal('build-template-file-invalid-json');
  if (!isRecord(document) || document.format !== FORMAT) return refusal('build-template-file-wrong-format');
  // A missing `exportedAt` becomes an empty string and passes the type check below, while any
  // unknown key lands in `surplus` and gets the file refused.
  const { format: _, schemaVersion, template, exportedAt = '', ...surplus } = document;
  // Judged before the structure, so a file with an unknown version and extra keys is reported as
  // unsupported, not as malformed.
  if (!SCHEMA_VERSIONS.includes(schemaVersion)) return refusal('build-template-file-unsupported-version');
  if (Object.keys(surplus).length > 0 || !isRecord(template) || typeof exportedAt !== 'string') {
    return refusal('build-template-file-invalid-structure');
  }
  if (template.schemaVersion !== schemaVersion) return refusal('build-template-file-unsupported-version');
  if (isValidBuildTemplate(template)) return { ok: true, template };
  return { ...refusal('build-template-file-template-invalid'), validation: validateBuildTemplate(template) };
}

/** So that older versions of the app can read whatever needs nothing newer. */
function atLowestSchema(template: BuildTemplate): BuildTemplate {
  const { steps } = template;
  // Notes and steps with a `count` key need version 3, whatever the gold marks say.
  const needsNewest = steps.some((step) => step.type === BUILD_TEMPLATE_STEP_TYPE.NOTE || 'count' in step);
  const isMarked = [template, ...steps].some((part) => 'finishWithGold' in part && part.finishWithGold);
  // One mark that is set, on the template or on a step, is enough for version 2 at least. The
  // false marks elsewhere then stay as they are.
  if (isMarked) return { ...template, schemaVersion: needsNewest ? 3 : 2 };
  // Here every mark is absent or false, so dropping the keys loses nothing. A version 2 template
  // whose marks are all false thus leaves as version 1.
  const { finishWithGold: _, ...unmarked } = template;
  return { ...unmarked, schemaVersion: needsNewest ? 3 : 1, steps: steps.map(withoutGoldMark) };
}

function withoutGoldMark(step: BuildTemplateStep): BuildTemplateStep {
  if (step.type === BUILD_TEMPLATE_STEP_TYPE.NOTE) return step;
  const { finishWithGold: _, ...unmarked } = step;
  return unmarked;
}

function fileNameStem(name: string): string {
  // `Inn: stage 2` becomes `Inn  stage 2` and then `Inn-stage-2`. Trimming comes before the
  // hyphens, so outer blanks leave none behind, and leading dots are removed.
  const allowed = [...name].map((char) => (NOT_IN_FILE_NAMES.includes(char) || isControlCharacter(char) ? ' ' : char));
  return cutToLength(allowed.join('').trim().replace(/\s+/g, '-').replace(/^\.+/, ''), LONGEST_FILE_NAME_STEM);
}
