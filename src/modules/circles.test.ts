/*
 * Collects which top-level module imports from which others by reading their sources, then follows
 * these needs and fails with the path of each circle found.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { expect, test } from 'vitest';

const HERE = import.meta.dirname;
const IMPORT = /^(?:import|export) (?!type\b)[^;]*?from '(\.[^']+)'/gm;

/** The linter sees only circles between files: modules could still need each other. */
test('no module needs itself by way of others', () => {
  const needs = new Map<string, Set<string>>();
  for (const file of readdirSync(HERE, { recursive: true, encoding: 'utf8' })) {
    // A further dot in the path rules a file out, so tests are skipped; only `.page.ts` is let
    // through.
    if (!/^[^.]+(\.page)?\.ts$/.test(file)) continue;
    const [from = ''] = file.split(sep);
    for (const [, path = ''] of readFileSync(join(HERE, file), 'utf8').matchAll(IMPORT)) {
      const [to = ''] = relative(HERE, join(HERE, dirname(file), path)).split(sep);
      if (to !== '..' && to !== from) needs.set(from, (needs.get(from) ?? new Set()).add(to));
    }
  }
  // Walks depth first and stops at a module already passed: with a and b passed, meeting a again
  // gives "a → b → a".
  const roads = (module: string, passed: string[]): string[] =>
    passed.includes(module)
      ? [[...passed.slice(passed.indexOf(module)), module].join(' → ')]
      : [...(needs.get(module) ?? [])].flatMap((next) => roads(next, [...passed, module]));

  expect([...needs.keys()].flatMap((module) => roads(module, []))).toEqual([]);
});
