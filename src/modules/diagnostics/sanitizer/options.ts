import { asInteger, within } from '../../../utils/readers.ts';

export type SanitizerLimit = keyof typeof SANITIZER_DEFAULT_LIMITS;

export type SanitizeOptions = { [Limit in SanitizerLimit]?: number } & {
  /** The current user's when absent; none when null or blank. */
  homeDir?: string | null;
  /** Hidden like the environment of the process. */
  env?: object;
  /** Names, passwords and tokens that are known: they have no shape to be told by. */
  secrets?: readonly string[];
};

const SANITIZER_DEFAULT_LIMITS = {
  maxDepth: 12,
  maxStringLength: 4000,
  maxArrayLength: 200,
  maxObjectKeys: 200,
} as const;

const asLimit = within(1, Number.MAX_SAFE_INTEGER, asInteger);

export function limitOf(options: SanitizeOptions, limit: SanitizerLimit): number {
  return asLimit(options[limit]) ?? SANITIZER_DEFAULT_LIMITS[limit];
}
