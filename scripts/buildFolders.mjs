/** Where builds lie: the whole one in dist/, and beside it, named after a process, what belongs to that alone. */
import { copyFileSync, linkSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { ROOT } from './setup.mjs';

export const DIST = join(ROOT, 'dist');
/** Written last, so that an interrupted build is not taken for a whole one. Its date is that of the build's begin. */
export const STAMP = 'built';

/** Another build may just take the place, and on Windows a virus scanner holds new files for seconds. */
const TRIES = 500;
const PAUSE_MS = 20;
/** How a process names its folders, behind the name of the build. */
const OWN_FOLDER = /^-(\d+)-(new|run)(-old)?$/;
const NOT_WRITABLE = ['EACCES', 'EPERM', 'EROFS'];

/** When the build in a folder was begun; 0 where there is no whole one. */
export const begunAt = (folder) => statSync(join(folder, STAMP), { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** An empty folder beside the build, which goes with this process. */
export function makeOwnFolder(dist, use) {
  removeLeftOver(dist);
  const folder = `${dist}-${process.pid}-${use}`;
  remove(folder);
  mkdirSync(folder, { recursive: true });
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
 * anew.
 */
export function takeBuild(dist = DIST) {
  let folder;
  try {
    folder = makeOwnFolder(dist, 'run');
  } catch (error) {
    // A checkout of somebody else can be complete.
    if (NOT_WRITABLE.includes(error.code)) return pathToFileURL(join(dist, '/'));
    throw error;
  }
  persist(() => {
    remove(folder);
    const before = begunAt(dist);
    layOut(dist, folder);
    if (begunAt(dist) !== before) throw new Error('The build was replaced while it was taken.');
  });
  return pathToFileURL(join(folder, '/'));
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
  const start = basename(dist);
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
      if (left === 1) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
    }
  }
}
