/*
 * Tries out how builds are made, replaced and taken, on real folders inside a temporary one that
 * is new for each test. One helper begins a build by writing the same content into fifty files,
 * and another stamps it and puts it in place. Reading a build back gives its distinct contents, so
 * a single value means that nothing of two builds was mixed.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, utimesSync, writeFileSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { beforeEach, expect, test } from 'vitest';
import { makeOwnFolder, putInPlace, takeBuild } from './buildFolders.mjs';

const FILES = Array.from({ length: 50 }, (_, number) => `${number}.js`);

// Each folder goes with the process that made it, and this one makes many.
process.setMaxListeners(20);

let folder: string;
let dist: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'builds-'));
  dist = join(folder, 'dist');
});

/**
 * Leaves out the stamp, so begunAt answers 0 for this folder, as for a build that was interrupted.
 */
function begin(content: string): string {
  const made = makeOwnFolder(dist, 'new');
  for (const name of FILES) writeFileSync(join(made, name), content);
  return made;
}

function build(content: string): void {
  const made = begin(content);
  writeFileSync(join(made, 'built'), '');
  putInPlace(made, dist);
}

const contentsOf = (build: string) => [...new Set(FILES.map((name) => readFileSync(join(build, name), 'utf8')))];

test('a program keeps the build that it was started from', () => {
  build('first');
  const taken = fileURLToPath(takeBuild(dist));
  // Replacing a build renames whole folders and rewrites no file in them, so the taken folder
  // still leads to the first content.
  build('second');
  build('third');
  expect([contentsOf(taken), contentsOf(dist)]).toEqual([['first'], ['third']]);
});

test('a build that ends early changes nothing', () => {
  build('first');
  begin('second');
  expect(contentsOf(dist)).toEqual(['first']);
});

test('a build of a clock that ran ahead gives way to the next one', () => {
  build('first');
  const tomorrow = Date.now() / 1000 + 86_400;
  // Compared as it is, a stamp one day ahead would beat the new build in putInPlace. begunAt
  // counts a time to come as 0, so the second build goes in.
  utimesSync(join(dist, 'built'), tomorrow, tomorrow);
  build('second');
  expect(contentsOf(dist)).toEqual(['second']);
});

test('where no copy can be made, the program runs from the build itself', () => {
  build('first');
  // As long as a name may be: there is none for a copy.
  const lonely = join(folder, 'd'.repeat(255));
  // A copy's name would add host, process number and use to these 255 characters. Making that
  // folder throws, copyBuild answers null, and takeBuild falls back to the folder it was given.
  renameSync(dist, lonely);
  expect(fileURLToPath(takeBuild(lonely))).toBe(join(lonely, '/'));
});

test('what a process that was killed has left behind goes with the next build', () => {
  // No process has so high a number.
  mkdirSync(join(folder, `dist-${hostname()}-4194305-run`));
  // Another computer, or container, has numbers of its own.
  const others = ['dist-20250131', 'dist-elsewhere-4194305-run', 'dist-of-mine'];
  for (const name of others) mkdirSync(join(folder, name));
  // makeOwnFolder sweeps before it makes anything, so an ordinary build is enough to set off the
  // clean-up.
  build('first');
  expect(readdirSync(folder).sort()).toEqual(['dist', ...others]);
});

test('builds and starts at the same time never mix', async () => {
  build('first');
  // Each process writes its number and round into all files, so a mixture shows as two contents,
  // and the error then fails the run. With -e there is no script path in argv, hence the slice
  // from 1.
  const script = `
    import { readFileSync, writeFileSync } from 'node:fs';
    import { makeOwnFolder, putInPlace, takeBuild } from ${JSON.stringify(new URL('buildFolders.mjs', import.meta.url))};
    const [dist, ...files] = process.argv.slice(1);
    for (let round = 0; round < 10; round += 1) {
      const made = makeOwnFolder(dist, 'new');
      for (const name of [...files, 'built']) writeFileSync(made + '/' + name, process.pid + ' ' + round);
      putInPlace(made, dist);
      const taken = takeBuild(dist);
      const contents = new Set(files.map((name) => readFileSync(new URL(name, taken), 'utf8')));
      if (contents.size !== 1) throw new Error('mixed: ' + [...contents]);
    }`;
  const run = () => promisify(execFile)(process.execPath, ['--input-type=module', '-e', script, dist, ...FILES]);
  await Promise.all([run(), run(), run()]);
  expect(contentsOf(dist)).toHaveLength(1);
  // The children's own folders go when they exit, and this process's was renamed to dist.
  expect(readdirSync(folder)).toEqual(['dist']);
});
