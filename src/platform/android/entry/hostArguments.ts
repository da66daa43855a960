import { isAbsolute, resolve } from 'node:path';
import { isFilesystemRoot } from '../../../modules/storage/paths.ts';
import { CodedError } from '../../../utils/errors.ts';

export type HostArguments = { appDataDir: string; inFd: number; outFd: number };

export class AndroidHostArgumentError extends CodedError {
  override name = 'AndroidHostArgumentError';

  constructor(message: string) {
    super('android-host-arguments-invalid', message);
  }
}

export function parseHostArguments(argv: readonly string[]): HostArguments {
  const folder = option('app-data');
  if (!isAbsolute(folder) || isFilesystemRoot(resolve(folder))) {
    throw new AndroidHostArgumentError('--app-data must be an absolute app-private directory');
  }
  return { appDataDir: resolve(folder), inFd: descriptor('in'), outFd: descriptor('out') };

  function option(name: string): string {
    const prefix = `--${name}=`;
    const [given, again] = argv.filter((argument) => argument.startsWith(prefix));
    if (again) throw new AndroidHostArgumentError(`--${name} given more than once`);
    return given?.slice(prefix.length) ?? '';
  }

  function descriptor(name: string): number {
    const digits = option(name);
    if (/^\d+$/.test(digits) && Number.isSafeInteger(Number(digits))) return Number(digits);
    throw new AndroidHostArgumentError(`--${name} must be a pipe file descriptor`);
  }
}
