/*
 * Checks which village cards open by themselves, with each case packed into short strings: a
 * letter is a village's id, and the sign after it tells open from folded.
 */
import { expect, test } from 'vitest';
import { arrangeVillageCards } from './villageCards.ts';

/** In capitals those that are on. */
test.each([
  { villages: 'AbC', chosen: 'b', cards: 'A+ b+ C+', why: 'few: open as far as they are on' },
  { villages: 'Abc', chosen: 'A', cards: 'A+ b- c-', why: 'those that are off are folded' },
  { villages: 'ABCDEF', chosen: 'D', cards: 'A- B- C- D+ E- F-', why: 'many: the chosen one alone' },
  { villages: 'aB', chosen: null, cards: 'a- B+', why: 'none chosen yet' },
])('$villages with $chosen chosen: $cards, $why', ({ villages, chosen, cards }) => {
  const listed = [...villages].map((id) => ({ id }));
  // The id doubles as the switch, so "b" is off and opens in the first case only because it is
  // chosen.
  const arranged = arrangeVillageCards(listed, chosen, ({ id }) => id === id.toUpperCase());
  expect(arranged.map(({ village, opensByItself }) => village.id + (opensByItself ? '+' : '-')).join(' ')).toBe(cards);
});
