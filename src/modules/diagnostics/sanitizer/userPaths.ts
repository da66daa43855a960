/*
 * Writes "~" over home folders in two passes: first the one exact folder, then whatever the two
 * patterns recognise.
 */
import { homedir } from 'node:os';
import { readOr } from '../../../utils/readOr.ts';
import { escapeRegExp } from './escapeRegExp.ts';
import type { SanitizeOptions } from './options.ts';

const POSIX_USER = /(?<=^|[\s"'`(=,[]|file:\/\/)\/(?:Users(?!\/Shared(?:\/|$))|home)\/[^/\s"'`<>:]+/g;
const WINDOWS_USER = /(?<=^|[\s"'`(=,[])[a-z]:[\\/]+(?:Users|Documents and Settings)[\\/]+[^\\/\s"'`<>:]+/gi;
const ON_A_DRIVE = /^[a-z]:[\\/]/i;

/** Writes "~" for the home folder, and for what looks like anybody's. */
export function normalizeUserPaths(text: string, { homeDir }: SanitizeOptions = {}): string {
  // Undefined asks the system for the folder, while null skips the exact pass.
  const home = (homeDir === undefined ? readOr(homedir, null) : homeDir)?.replace(/[\\/]+$/, '') ?? '';
  const atHome = home.trim().length > 1 ? text.replace(homePattern(home), '~') : text;
  return atHome.replace(POSIX_USER, '~').replace(WINDOWS_USER, '~');
}

function homePattern(home: string): RegExp {
  // The lookahead demands an end or separator, so "/home/ann" leaves "/home/anna" alone.
  return new RegExp(`${escapeRegExp(home)}(?=$|[\\\\/\\s"'\`<>:])`, ON_A_DRIVE.test(home) ? 'gi' : 'g');
}
