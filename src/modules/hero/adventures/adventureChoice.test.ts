/*
 * Checks the choice of an adventure with a table of cases. Each case changes some parts of an
 * input that would otherwise allow a start, and expects either the place of the chosen row or the
 * reasons for choosing none.
 */
import { expect, test } from 'vitest';
import type { AdventureRow } from '../state/adventureState.ts';
import { at, heroAt, NOON } from '../state/hero.fixture.ts';
import { type AdventureChoiceInput, chooseAdventure } from './adventureChoice.ts';
import { listOf, NO_DODGE, RULES, row } from './adventures.fixture.ts';

const hard = (seconds: number) => row(seconds, { danger: 'hard' });
const list = (rows: AdventureRow[], hero = {}) =>
  ({ ok: true, reason: null, detail: null, ...listOf(rows, at(0), hero) }) as const;
const shortest = { settings: { ...RULES, order: 'shortest' } } as const;
/**
 * A reading taken at the base time, so that only the health decides.
 */
const health = (healthPercent: number) => ({ heroState: heroAt(0, { healthPercent }) });

function choose(rows: AdventureRow[], changes: Partial<AdventureChoiceInput>) {
  const input = { list: list(rows), heroState: heroAt(-9), settings: RULES, nowMs: NOON, autoDodge: NO_DODGE };
  const { chosen, reasons } = chooseAdventure({ ...input, ...changes });
  // The place is found by identity, so it also tells two equal rows apart and fails if a copy is
  // returned.
  return chosen ? rows.indexOf(chosen) : reasons.join().replaceAll('ADVENTURE_', '');
}

// With the shortest order, 600 seconds allow hard rows up to 660: 630 beats 650, and the first of
// the two equal ones wins, while 661 is too far. The order of the expected reasons is fixed and
// does not follow the rows. Where a case passes its own list, the rows stay empty because no place
// is expected.
test.each<[string, AdventureRow[], Partial<AdventureChoiceInput>, number | string]>([
  ['the first that is near enough', [row(3_601), row(3_600), row(60)], {}, 1],
  ['no hard one below its floor', [hard(60), row(600)], health(79), 1],
  ['a hard one that is about as near', [row(600), hard(650), hard(630), hard(630)], shortest, 2],
  ['the nearest when the hard one is farther', [hard(661), row(600)], shortest, 1],
  ['an empty list', [], {}, 'NONE'],
  [
    'why each row fails',
    [row(60), row(9_000), row(9_000, { exploreEnabled: false })],
    health(59),
    'EXPLORE_DISABLED,TOO_FAR,HEALTH_LOW',
  ],
  ['no home icon', [], { list: list([row(60)], { homeIconShown: false }) }, 'HERO_AWAY'],
  ['no word of regeneration', [], { list: list([row(60)], { isRegenerating: null }) }, 'REGENERATING'],
  ['a dead hero', [row(60)], { heroState: heroAt(0, { status: 'unknown' }) }, 'HERO_AWAY'],
  ['a reading ten minutes old', [row(60)], { heroState: heroAt(-10) }, 'HEALTH_UNKNOWN'],
  ['a reading from the future', [row(60)], { heroState: heroAt(1) }, 'HEALTH_UNKNOWN'],
  [
    'a dodge under way',
    [row(60)],
    { autoDodge: { ...NO_DODGE, snapshot: { ...NO_DODGE.snapshot, executingCount: 1 } } },
    'AUTODODGE_WINDOW',
  ],
  ['a dodge that is not known', [row(60)], { autoDodge: null }, 'AUTODODGE_UNKNOWN'],
])('%s', (_, rows, changes, expected) => {
  expect(choose(rows, changes)).toBe(expected);
});
