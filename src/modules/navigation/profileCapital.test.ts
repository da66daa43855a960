import { expect, test } from 'vitest';
import { proveProfileCapital } from './profileCapital.ts';

const scriptOf = (player: object) => `PlayerProfile.render({\n  viewData: ${JSON.stringify({ player })}\n});`;
const ADA = {
  isOwn: true,
  tribeId: 3,
  villages: [
    { id: 7, name: 'Oak {ford}', isCapital: true },
    { id: 8, name: 'Millbrook', isCapital: false },
  ],
};

test('finds the capital that data and table name, hidden villages or not', () => {
  const proof = proveProfileCapital({ script: scriptOf(ADA), markedInTable: ['7'] }, ['7', '8', '9']);
  expect(proof).toEqual({ success: true, capitalId: '7', reason: null, accountTribeId: 3 });
});

test.each([
  { why: 'there is no data', script: null, reason: 'profile-data-unreadable' },
  { why: 'a village says nothing', player: { ...ADA, villages: [{ id: 7 }] }, reason: 'profile-data-unreadable' },
  { why: 'the table marks none', markedInTable: [], reason: 'profile-capital-cross-check-failed' },
  { why: 'the table marks two', markedInTable: ['7', '8'], reason: 'profile-capital-cross-check-failed' },
  { why: 'a village is new', known: ['7'], reason: 'profile-village-unknown' },
])('proves none when $why', ({ player = ADA, script = scriptOf(player), markedInTable = ['7'], known, reason }) => {
  expect(proveProfileCapital({ script, markedInTable }, known ?? ['7', '8'])).toMatchObject({ success: false, reason });
});

test('tells what it saw', () => {
  const proof = proveProfileCapital({ script: scriptOf(ADA), markedInTable: ['8'] }, ['7', '8']);
  expect(proof).toMatchObject({ diagnostic: 'capitals=7 table=8 unknown=none' });
});
