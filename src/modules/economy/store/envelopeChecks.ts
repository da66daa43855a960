/*
 * Checks what was parsed from a queue file against the scope it was opened for, and throws at the
 * first thing that does not hold. It goes from the outside in: the root and its header, then the
 * owner of the file, then the imports, then the tasks. The order matters, as each step relies on
 * the shapes proved before it, and the tasks are matched with the import ids gathered on the way.
 */
import { isNonEmptyText, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { validateBotBuildTask } from '../tasks/botBuildTaskLifecycle.ts';
import { isCount, unsupportedFields } from '../tasks/recordFields.ts';
import {
  BOT_BUILD_TASK_STORE_KIND,
  BOT_BUILD_TASK_STORE_SCHEMA_VERSION,
  type BotBuildTaskStoreEnvelope,
  type BuildScope,
  emptyEnvelope,
} from '../tasks/taskEnvelope.ts';
import { isValidImportEntry, isValidTaskMetaEntry } from './recordChecks.ts';
import { BOT_BUILD_TASK_STORE_ERROR_CODE as CODE, demandOfFile, scopeMismatch } from './storeError.ts';

/** Fails with the first fault of what a queue file holds. Such a file is never repaired, emptied or written over. */
export function assertValidEnvelope(parsed: unknown, scope: BuildScope): asserts parsed is BotBuildTaskStoreEnvelope {
  // Must come first: taking fields out of null would throw an error without a store code.
  demandShape(isRecord(parsed), 'Envelope root must be a plain JSON object.');
  const { schemaVersion, kind, revision, serverHost, villageId, imports, tasks, taskMeta } = parsed;
  // The allowed names are those of an empty envelope, so a field added there is accepted here as
  // well.
  const unsupported = unsupportedFields(parsed, Object.keys(emptyEnvelope(scope)));
  demandShape(unsupported.length === 0, `Unsupported envelope field(s): ${unsupported.join(', ')}`);
  demandShape(
    schemaVersion === BOT_BUILD_TASK_STORE_SCHEMA_VERSION,
    `Unsupported schemaVersion: ${JSON.stringify(schemaVersion)}`,
  );
  demandShape(kind === BOT_BUILD_TASK_STORE_KIND, `Unsupported envelope kind: ${JSON.stringify(kind)}`);
  demandShape(isCount(revision), 'revision must be a non-negative integer.');
  // Checked before the comparison below, so that a missing name is told as a broken envelope and
  // not as another village's file.
  demandShape(
    isNonEmptyText(serverHost) && isNonEmptyText(villageId),
    'serverHost/villageId must be present on the envelope.',
  );
  if (serverHost !== scope.serverHost || villageId !== scope.villageId) throw scopeMismatch('Envelope', scope, parsed);

  demandShape(isRecord(imports), 'imports must be a plain object.');
  const taskIdsByImport = new Map<string, ReadonlySet<unknown>>();
  for (const [key, entry] of Object.entries(imports)) {
    demandOfFile(isValidImportEntry(entry), CODE.INVALID_IMPORT_ENTRY, `Invalid/tampered import entry: ${key}`);
    // Import ids are matched in one direction only. An import may list tasks that are no longer in
    // the queue, as removing a task leaves its import alone.
    taskIdsByImport.set(key, new Set(entry.taskIds));
  }
  demandShape(Array.isArray(tasks), 'tasks must be an array.');
  demandShape(isRecord(taskMeta), 'taskMeta must be a plain object.');
  checkTasks(tasks, taskMeta, taskIdsByImport, villageId);
}

function checkTasks(
  tasks: readonly unknown[],
  taskMeta: JsonRecord,
  taskIdsByImport: ReadonlyMap<string, ReadonlySet<unknown>>,
  villageId: string,
): void {
  // Meta is looked up from the tasks, so an entry without a task goes unchecked.
  const seenIds = new Set<string>();
  for (const [index, task] of tasks.entries()) {
    const { valid, errors } = validateBotBuildTask(task);
    demandOfFile(valid && isRecord(task), CODE.INVALID_TASK, `Persisted task at index ${index} is invalid.`, {
      errors,
    });
    const id = String(task.id);
    demandOfFile(
      task.villageId === villageId,
      CODE.SCOPE_MISMATCH,
      `Persisted task ${id} does not belong to villageId ${villageId}.`,
    );
    // Meta is kept by task id, so two tasks with one id would share a single entry.
    demandOfFile(!seenIds.has(id), CODE.DUPLICATE_TASK_ID, `Duplicate persisted task id: ${id}`);
    seenIds.add(id);
    const meta = taskMeta[id];
    demandOfFile(isValidTaskMetaEntry(meta), CODE.INVALID_TASK_META, `Missing/invalid taskMeta for task ${id}.`);
    // A task whose meta names import k passes only if k exists and lists its id. An unknown key
    // gives undefined, which is not true and so fails as well.
    demandOfFile(
      taskIdsByImport.get(meta.provenance.importKey)?.has(id) === true,
      CODE.INVALID_IMPORT_ENTRY,
      `Task ${id} references an import that does not exist or does not own it.`,
    );
  }
}

/**
 * The assertion in the return type is what lets the caller use the checked values with their
 * narrowed types.
 */
function demandShape(holds: boolean, message: string): asserts holds {
  demandOfFile(holds, CODE.INVALID_ENVELOPE, message);
}
