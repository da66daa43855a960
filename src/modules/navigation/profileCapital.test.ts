/*
 * Feeds proveProfileCapital a made-up profile script and table rows, and checks the capital it
 * names or the reason it gives. The base player has villages 7 and 8 with 7 as the capital, and
 * each failing case changes one part of a set that would otherwise pass.
 */
import { expect, test } from 'vitest';
import { proveProfileCapital } from './profileCapital.ts';

/**
 * The viewData key has no quotes, so the whole is script text and not plain JSON.
 */
const scriptOf = (player: object) => `PlayerProfile.render({\n  viewData: ${JSON.stringify({ player })}\n});`;
/**
 * The braces in the first name must not upset the reading of the data around it.
 */
const ADA = {
  isOwn: true,
  tribeId: 3,
  villages: [
    { id: 7, name: 'Oak {ford}', isCapital: true },
    { id: 8, name: 'Millbrook', isCapital: false },
  ],
};

/**
 * Each x equals the id, so x=7 and y=-3 is village 7. Village 9 is known but not in the profile,
 * which is no obstacle.
 */
const KNOWN = ['7', '8', '9'].map((id) => ({ id, x: Number(id), y: -3 }));
const marked = (...ids: string[]) => ids.map((villageId) => ({ villageId, mapLink: null }));

test.each([
  { by: 'its number', row: { villageId: '7', mapLink: null } },
  { by: 'the place in its link', row: { villageId: null, mapLink: '/karte.php?x=7&y=-3' } },
])('finds the capital that data and table name, by $by, hidden villages or not', ({ row }) => {
  const proof = proveProfileCapital({ script: scriptOf(ADA), markedInTable: [row] }, KNOWN);
  expect(proof).toEqual({ success: true, capitalId: '7', reason: null, accountTribeId: 3 });
});

test.each([
  { why: 'there is no data', script: null, reason: 'profile-data-unreadable' },
  { why: 'a village says nothing', player: { ...ADA, villages: [{ id: 7 }] }, reason: 'profile-data-unreadable' },
  { why: 'the table marks none', markedInTable: [], reason: 'profile-capital-cross-check-failed' },
  { why: 'the table marks two', markedInTable: marked('7', '8'), reason: 'profile-capital-cross-check-failed' },
  {
    why: 'the marked row names no village',
    markedInTable: [{ villageId: null, mapLink: '/karte.php?x=1&y=1' }],
    reason: 'profile-capital-cross-check-failed',
  },
  { why: 'a village is new', known: KNOWN.slice(0, 1), reason: 'profile-village-unknown' },
])(
  'proves none when $why',
  ({ player = ADA, script = scriptOf(player), markedInTable = marked('7'), known, reason }) => {
    expect(proveProfileCapital({ script, markedInTable }, known ?? KNOWN)).toMatchObject({ success: false, reason });
  },
);

test('tells what it saw', () => {
  // The data say 7 and the table says 8; the diagnostic must show both.
  const proof = proveProfileCapital({ script: scriptOf(ADA), markedInTable: marked('8') }, KNOWN);
  expect(proof).toMatchObject({ diagnostic: 'capitals=7 table=8 unknown=none' });
});
