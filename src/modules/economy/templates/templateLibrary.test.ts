/*
 * Tests a template library that spreads its templates over two files, working in temporary
 * folders. File replacement is mocked, and the shared `disk.refuses` decides which replacements
 * fail; it is reset before each test, and `cutOffAfter` sets it to let only some writes through.
 * With that, the cases check order across the files, saves that are cut off or half taken, and
 * files that can't be used.
 */
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import type { TemplateList } from './libraryOperations.ts';
import { templateOf, temporaryLibrary } from './templates.fixture.ts';

/**
 * Vitest moves `vi.mock` above the imports, so the object its factory uses has to be hoisted too.
 */
const disk = vi.hoisted(() => ({ refuses: (_path: string): boolean => false }));

vi.mock('../../storage/replaceFile.ts', () => ({
  replaceFile(from: string, to: string) {
    if (disk.refuses(to)) throw new Error('no space left');
    renameSync(from, to);
  },
}));

beforeEach(() => {
  disk.refuses = () => false;
});

/** Nothing reaches the disk after so many writes, as when the process dies. Answers whether the work was cut off. */
function cutOffAfter(writes: number, work: () => unknown): boolean {
  let left = writes;
  // With `writes` at 2, the calls see 2, 1 and 0: two pass, and the third and all later ones are
  // refused.
  disk.refuses = () => left-- <= 0;
  try {
    work();
    return false;
  } catch {
    return true;
  } finally {
    // The disk works again whichever way the work ended, so the caller can go on loading and
    // saving.
    disk.refuses = () => false;
  }
}

const idsIn = (folder: string, file: string) =>
  JSON.parse(readFileSync(join(folder, file), 'utf8')).templates.map(({ id }: { id: string }) => id);
/**
 * The neighbours have schemas 3 and 2, which belong in different files, so both files hold
 * something whatever happens to the middle template.
 */
const around = (...middle: TemplateList) => [templateOf('first', 3), ...middle, templateOf('last', 2)];

test('keeps one order over both files, and writes nothing twice', () => {
  const { library, folder } = temporaryLibrary();
  expect(library.loadBuildTemplates()).toEqual({ schemaVersion: 1, templates: [] });
  const templates = [templateOf('a', 3), templateOf('b', 1), templateOf('c', 3), templateOf('d', 2)];
  expect([library.saveBuildTemplates(templates), library.saveBuildTemplates(templates)]).toEqual([true, false]);
  expect(library.loadBuildTemplates().templates).toEqual(templates);
  expect([idsIn(folder, 'templates.json'), idsIn(folder, 'templates-v3.json')]).toEqual([
    ['b', 'd'],
    ['a', 'c'],
  ]);
});

const VERSIONS = [1, 3, null] as const;
/**
 * All 27 sequences of three states, where null means that the template is absent. They cover
 * adding, removing, changing in place and moving between the files.
 */
const TWO_CHANGES = VERSIONS.flatMap((a) => VERSIONS.flatMap((b) => VERSIONS.map((c) => [a, b, c] as const)));

test.each(TWO_CHANGES)(
  'a template of schema %s, then %s, then %s is the old or the new one, wherever either save is cut off',
  (...versions) => {
    const [start = [], ...changes] = versions.map((version, turn) =>
      version ? around(templateOf('moved', version, `turn ${turn}`)) : around(),
    );
    // After a cut only the contents must match the old or the new list; the order is left out of
    // the comparison.
    const sorted = (templates: TemplateList) => [...templates].sort((a, b) => a.id.localeCompare(b.id));
    // One number holds both cut points: the remainder by 4 is the writes allowed in the first
    // save, the quotient those in the second. 13 allows 1 and then 3.
    for (let cuts = 0; cuts < 4 * 6; cuts += 1) {
      const { library } = temporaryLibrary();
      library.saveBuildTemplates(start);
      for (const [turn, next] of changes.entries()) {
        // Read again on each turn, because a first save that was cut off may have left either list
        // for the second to start from.
        const before = library.loadBuildTemplates().templates;
        const writes = turn === 0 ? cuts % 4 : Math.floor(cuts / 4);
        const wasCut = cutOffAfter(writes, () => library.saveBuildTemplates(next));
        const after = library.loadBuildTemplates().templates;
        if (wasCut) expect([sorted(before), sorted(next)]).toContainEqual(sorted(after));
        else expect(after).toEqual(next);
      }
    }
  },
);

test('a save that only one file takes is taken back', () => {
  const { library } = temporaryLibrary();
  const before = around(templateOf('moved', 1));
  library.saveBuildTemplates(before);
  // The other file's name, templates-v3.json, doesn't end this way, so it takes its part of the
  // move while this one refuses.
  disk.refuses = (path) => path.endsWith('templates.json');
  expect(() => library.saveBuildTemplates(around(templateOf('moved', 3)))).toThrow('no space left');
  expect(library.loadBuildTemplates().templates).toEqual(before);
});

test('only the templates that every version reads travel with the settings', () => {
  const { library } = temporaryLibrary();
  library.saveBuildTemplates([templateOf('a'), templateOf('newer', 3), templateOf('b')]);
  expect(library.loadLegacyBuildTemplates().templates.map(({ id }) => id)).toEqual(['a', 'b']);
});

/**
 * Starts from a valid, empty envelope, so each row spoils only what it passes in.
 */
const envelope = (content: object) => JSON.stringify({ schemaVersion: 1, templates: [], ...content });

test.each([
  ['templates.json', '{"schemaVersion":1,"templ', 'malformed'],
  ['templates.json', '', 'malformed'],
  ['templates.json', envelope({ schemaVersion: 2 }), 'envelope-invalid'],
  ['templates.json', envelope({ templates: [{ id: 'a' }] }), 'template-invalid'],
  ['templates.json', envelope({ templates: [templateOf('a'), templateOf('a')] }), 'duplicate-id'],
  ['templates-v3.json', '[]', 'envelope-invalid'],
  ['templates-v3.json', envelope({ order: [1] }), 'envelope-invalid'],
])('%s holding %s is %s: never empty, never replaced', (file, text, fault) => {
  const { library, folder } = temporaryLibrary();
  writeFileSync(join(folder, file), text);
  const error = expect.objectContaining({ code: `build-template-library-${fault}` });
  expect(() => library.loadBuildTemplates()).toThrow(error);
  // Saving has to fail as well: replacing a file that can't be read would destroy what the owner
  // might still recover from it.
  expect(() => library.saveBuildTemplates([templateOf('new')])).toThrow(error);
  expect(readFileSync(join(folder, file), 'utf8')).toBe(text);
});
