import { isRecord } from '../../../utils/readers.ts';
import type { BotBuildTaskStoreEnvelope } from '../tasks/taskEnvelope.ts';

type Member = readonly [label: string, record: object];

/**
 * Writes an envelope as JSON with two blanks a level. A village's file grows to megabytes, of which a write changes one
 * task: so the bytes of each task, meta and import are kept for as long as that record is part of a queue.
 */
export function createEnvelopeSerializer(): (envelope: BotBuildTaskStoreEnvelope) => Buffer {
  const bytesByRecord = new WeakMap<object, Buffer>();

  return function serializeEnvelope({ imports, tasks, taskMeta, ...head }) {
    return Buffer.concat([
      Buffer.from(JSON.stringify(head, null, 2).slice(0, -'\n}'.length)),
      ...section('imports', '{', membersOf(imports), '}'),
      ...section(
        'tasks',
        '[',
        tasks.map((task): Member => ['', task]),
        ']',
      ),
      ...section('taskMeta', '{', membersOf(taskMeta), '}'),
      Buffer.from('\n}'),
    ]);
  };

  function section(name: string, open: string, members: readonly Member[], close: string): Buffer[] {
    return [
      Buffer.from(`,\n  "${name}": ${open}`),
      ...members.flatMap(([label, record], index) => [
        Buffer.from(`${index ? ',' : ''}\n    ${label}`),
        bytesOf(record),
      ]),
      Buffer.from(members.length > 0 ? `\n  ${close}` : close),
    ];
  }

  function bytesOf(record: object): Buffer {
    const bytes = bytesByRecord.get(record) ?? Buffer.from(JSON.stringify(record, null, 2).replaceAll('\n', '\n    '));
    // Nobody checks the meta of a task that is not in the file, so it may be anything.
    if (isRecord(record)) bytesByRecord.set(record, bytes);
    return bytes;
  }
}

function membersOf(records: Readonly<Record<string, object>>): Member[] {
  return Object.entries(records).map(([key, record]) => [`${JSON.stringify(key)}: `, record]);
}
