/*
 * Finds the id of the build. A stamp in the package metadata wins; without one, a development run
 * asks git for its commit, and a packaged run does not. If neither gives an id, it is null and the
 * source says unavailable.
 */
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { REPOSITORY_ROOT_DIR } from '../../modules/storage/appManifest.ts';
import { asFilledText, type JsonRecord } from '../../utils/readers.ts';
import { readOr } from '../../utils/readOr.ts';

export type AppRuntime = 'development' | 'packaged';

export type BuildMetadata = { id: string | null; source: 'package-metadata' | 'git' | 'unavailable' };

export type RunGit = (args: readonly string[]) => string;

const GIT_COMMIT_PATTERN = /^[0-9a-f]{7,40}$/;
const GIT_LIMIT_MS = 2_000;

/** What was stamped into the build, or the commit of a checkout. */
export function resolveBuildMetadata(
  packageMetadata: JsonRecord | null,
  runtime: AppRuntime,
  runGit: RunGit = runGitTool,
): BuildMetadata {
  const stamped = asFilledText(packageMetadata?.buildId);
  if (stamped) return { id: stamped, source: 'package-metadata' };
  // Git ends its answer with a line break, which the pattern would not match, hence the trim.
  const commit = runtime === 'development' ? readOr(() => runGit(['rev-parse', '--short=12', 'HEAD']).trim(), '') : '';
  return GIT_COMMIT_PATTERN.test(commit) ? { id: commit, source: 'git' } : { id: null, source: 'unavailable' };
}

function runGitTool(args: readonly string[]): string {
  // On a Mac without developer tools, calling git opens a window that wants to install them.
  if (!existsSync(join(REPOSITORY_ROOT_DIR, '.git'))) return '';
  // Blocks until git is done, and throws when git is missing, fails or takes longer than two
  // seconds; the caller wraps it in readOr.
  return execFileSync('git', args, {
    cwd: REPOSITORY_ROOT_DIR,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'ignore'],
    timeout: GIT_LIMIT_MS,
  });
}
