import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { LogEntry } from '../../../logging/logStore.ts';
import type { AppDataRootDecision } from '../../../modules/storage/appDataRoot.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { AndroidBundleInfo } from '../bundleInfo.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import { buildLogBundle, JAVA_LOG_FILE } from './logBundle.ts';

export type LogBundleDeps = {
  transport: Pick<LineTransport, 'send' | 'onCommand'>;
  readInfo(): AndroidBundleInfo;
  readRuntimeEntries(): readonly LogEntry[];
  describeRoot(): Pick<AppDataRootDecision, 'root' | 'source' | 'packaged'>;
  collectSecrets(): readonly string[];
};

const LOG_BUNDLE_COMMAND = 'log-bundle';
const LOG_BUNDLE_CODE = 'android-log-bundle-failed';
const TAIL_BYTES = (1024 + 64) * 1024;

export function registerLogBundleCommand(deps: LogBundleDeps): void {
  deps.transport.onCommand(LOG_BUNDLE_COMMAND, ({ payload }) => {
    const outcome = readOr(() => ({ ok: true, text: gather(deps, payload) }), { ok: false, code: LOG_BUNDLE_CODE });
    deps.transport.send({ type: 'log-bundle', ...outcome });
  });
}

function gather(deps: LogBundleDeps, device: unknown): string {
  const { root, source, packaged } = deps.describeRoot();
  // The app keeps its log beside the folder that it hands over; what lies beside any other root is not its own.
  const file = packaged && source === 'injected-user-data' ? join(dirname(root), JAVA_LOG_FILE) : null;
  return buildLogBundle({
    device,
    javaLogBackup: file && readOr(() => readTail(`${file}.1`), null),
    javaLog: file && readOr(() => readTail(file), null),
    info: deps.readInfo(),
    runtimeEntries: deps.readRuntimeEntries(),
    secrets: deps.collectSecrets(),
    now: Date.now(),
    nodeVersion: process.version,
  });
}

function readTail(file: string): string {
  const descriptor = openSync(file, 'r');
  try {
    const { size } = fstatSync(descriptor);
    const tail = Buffer.alloc(Math.min(size, TAIL_BYTES));
    return tail.toString('utf8', 0, readSync(descriptor, tail, 0, tail.length, size - tail.length));
  } finally {
    closeSync(descriptor);
  }
}
