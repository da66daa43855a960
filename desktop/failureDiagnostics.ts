/*
 * Waits for a failed run and then gathers a snapshot from the collectors and writes it to a file.
 * The caller gets a function to await before it ends the process; it shares the pending promise
 * with the failure listener.
 */
import { createLogger } from '../src/logging/logger.ts';
import { writeDiagnosticsJson } from '../src/modules/diagnostics/diagnosticsFile.ts';
import {
  createDiagnosticsSnapshot,
  type DiagnosticsCollectors,
} from '../src/modules/diagnostics/diagnosticsSnapshot.ts';
import { safeErrorMessage } from '../src/utils/errors.ts';

export type DiagnosticsSource = {
  collectors: DiagnosticsCollectors;
  listSecrets(): string[];
  onRunFailed(listener: () => void): void;
};

const log = createLogger('DIAGNOSTICS', '🩺');

/** Writes a diagnostics file when the first run of this process fails. Answers what waits for a file under way. */
export function keepFailureDiagnostics(
  { collectors, listSecrets, onRunFailed }: DiagnosticsSource,
  directory: string,
): () => Promise<void> {
  let writing: Promise<void> | null = null;
  onRunFailed(() => {
    // The promise is never cleared, so later failures write nothing more, even when the first
    // attempt went wrong. The catch keeps it from rejecting for whoever waits.
    writing ??= write().catch((error) => log.warn(`No file was written: ${safeErrorMessage(error)}`));
  });
  return async () => writing ?? undefined;

  async function write(): Promise<void> {
    const secrets = listSecrets();
    const snapshot = await createDiagnosticsSnapshot({ collectors, secrets });
    const { ok, code, filePath } = await writeDiagnosticsJson(snapshot, { directory, sanitizeOptions: { secrets } });
    if (ok) log.info(`What led to this failure is kept in ${filePath}`);
    else log.warn(`No file was written: ${code}`);
  }
}
