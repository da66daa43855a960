import { installConsoleCapture } from '../../../logging/consoleCapture.ts';
import { configureAppDataRoot } from '../../../modules/storage/appDataRoot.ts';
import { SETTINGS_ROOT } from '../../../modules/storage/dataRoots.ts';
import { createAndroidHost } from '../host.ts';
import type { LoadComposition } from '../runtime/hostedComposition.ts';
import { createFdTransport } from '../transport/fdTransport.ts';
import { installAndroidOutputSanitizer } from '../transport/outputSanitizer.ts';
import { seedAndroidFirstRunDefaults } from './firstRun.ts';
import { AndroidHostArgumentError, parseHostArguments } from './hostArguments.ts';

export type BootstrapOptions = {
  loadComposition: LoadComposition;
  argv?: readonly string[];
  platform?: string;
  configureRoot?: typeof configureAppDataRoot;
};

/** All in one turn, so that every command has its handler before the first line is read. */
export function bootstrapAndroidHost({
  loadComposition,
  argv = process.argv,
  platform = process.platform,
  configureRoot = configureAppDataRoot,
}: BootstrapOptions) {
  if (platform !== 'android') {
    throw new AndroidHostArgumentError(`androidMain runs only inside the Android app (platform ${platform})`);
  }
  const args = parseHostArguments(argv);
  const { applied, root, code } = configureRoot({ injectedRoot: args.appDataDir, packaged: true });
  if (!applied || root !== args.appDataDir) {
    throw new AndroidHostArgumentError(`the app-data root could not be bound to the app-private directory (${code})`);
  }
  installAndroidOutputSanitizer();
  installConsoleCapture();
  seedAndroidFirstRunDefaults(args.appDataDir, SETTINGS_ROOT.resolveActiveRoot);

  const transport = createFdTransport(args);
  const host = createAndroidHost({ transport, loadComposition });
  transport.send({ type: 'ready', nodeVersion: process.version });
  return { transport, host, args };
}
