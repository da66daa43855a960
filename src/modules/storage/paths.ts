/*
 * Compares paths by their text alone, without touching the disk.
 */
import { dirname, isAbsolute, relative, sep } from 'node:path';

export function isSamePathOrInside(candidate: string, ancestor: string): boolean {
  // Only a whole `..` step leads out, so `/a/..b` is inside `/a`; another Windows drive gives an
  // absolute way.
  const way = relative(ancestor, candidate);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

export function isFilesystemRoot(path: string): boolean {
  return dirname(path) === path;
}
