/** Where builds lie: the whole one in dist/, and beside it, named after a host and its process, what belongs to that alone. */
import { copyFileSync, linkSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { hostname } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { ROOT } from './setup.mjs';

export const DIST = join(ROOT, 'dist');
/** Written last, so that an interrupted build is not taken for a whole one. Its date is that of the build's begin. */
export const STAMP = 'built';

/** Another build may just take the place, and on Windows a virus scanner holds new files for seconds. */
const TRIES = 500;
const PAUSE_MS = 20;
/** What no other try gets over. On Windows the last two may only mean that somebody holds the file. */
const LASTING = ['EROFS', 'ENOSPC', 'EDQUOT', ...(process.platform === 'win32' ? [] : ['EACCES', 'EPERM'])];
/** Behind the name of the build. Two containers with one checkout have the same process numbers. */
const HOST = `-${hostname()}-`;
const OWN_FOLDER = /^(\d+)-(new|run)(-old)?$/;

/** When the build in a folder was begun; 0 where there is no whole one, and for a time that has yet to come. */
export function begunAt(folder) {
  const begun = Math.floor(statSync(join(folder, STAMP), { throwIfNoEntry: false })?.mtimeMs ?? 0);
  return begun > Date.now() ? 0 : begun;
}

/** An empty folder beside the build, which goes with this process. */
export function makeOwnFolder(dist, use) {
  removeLeftOver(dist);
  const folder = `${dist}${HOST}${process.pid}-${use}`;
  remove(folder);
  mkdirSync(folder);
  process.once('exit', () => attempt(() => remove(folder)));
  return folder;
}

/** Replaces the build by a new one that is whole, unless one that knows newer sources has overtaken it. */
export function putInPlace(made, dist) {
  const old = `${made}-old`;
  persist(() => {
    if (begunAt(dist) > begunAt(made)) return;
    remove(old);
    attempt(() => renameSync(dist, old));
    try {
      renameSync(made, dist);
    } catch (error) {
      attempt(() => renameSync(old, dist));
      throw error;
    }
  });
  remove(old);
}

/**
 * Answers the address of the build as this process alone has it: it reads some files late, when others may have built
 * anew. Where there is no place for a copy, the build itself does.
 */
export function takeBuild(dist = DIST) {
  return pathToFileURL(join(copyBuild(dist) ?? dist, '/'));
}

function copyBuild(dist) {
  let folder = null;
  try {
    folder = makeOwnFolder(dist, 'run');
    persist(() => {
      remove(folder);
      const before = begunAt(dist);
      layOut(dist, folder);
      if (begunAt(dist) !== before) throw new Error('The build was replaced while it was taken.');
    });
    return folder;
  } catch {
    if (folder) attempt(() => remove(folder));
    return null;
  }
}

/** Nobody changes a file of a build, so where the disk allows it a second name does for a copy. */
function layOut(from, to) {
  mkdirSync(to);
  for (const entry of readdirSync(from, { withFileTypes: true })) {
    const [source, target] = [join(from, entry.name), join(to, entry.name)];
    if (entry.isDirectory()) layOut(source, target);
    else if (!attempt(() => linkSync(source, target))) copyFileSync(source, target);
  }
}

/** A process that was ended by force leaves its folders behind. */
function removeLeftOver(dist) {
  const start = basename(dist) + HOST;
  for (const name of readdirSync(dirname(dist))) {
    const pid = name.startsWith(start) && OWN_FOLDER.exec(name.slice(start.length))?.[1];
    if (pid && !isRunning(Number(pid))) attempt(() => remove(join(dirname(dist), name)));
  }
}

function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return error.code !== 'ESRCH';
  }
}

const remove = (folder) => rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

function attempt(work) {
  try {
    work();
    return true;
  } catch {
    return false;
  }
}

function persist(work) {
  for (let left = TRIES; ; left -= 1) {
    try {
      return work();
    } catch (error) {
      if (left === 1 || LASTING.includes(error.code)) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
    }
  }
}
