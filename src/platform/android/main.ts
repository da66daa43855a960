/** What the Android app starts: `main.js --app-data=FOLDER --in=FD --out=FD`. */
import { safeErrorMessage } from '../../utils/errors.ts';
import { bootstrapAndroidHost } from './entry/bootstrap.ts';

try {
  const { transport } = bootstrapAndroidHost({ loadComposition: () => import('../../../index.ts') });
  for (const mishap of ['uncaughtException', 'unhandledRejection']) {
    process.on(mishap, (error: unknown) => transport.log(`${mishap}: ${error instanceof Error ? error.stack : error}`));
  }
} catch (error) {
  process.stderr.write(`ANDROID HOST | start refused: ${safeErrorMessage(error)}\n`);
  process.exitCode = 1;
}
