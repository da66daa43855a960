import { expect, test } from 'vitest';
import { translateLine } from '../../i18n/translate.ts';
import {
  describeDiscovery,
  describeWorldContext,
  formatWorldOptionAvatar,
  formatWorldOptionLabel,
  formatWorldOptionRole,
} from './model.ts';

const SEEN = { rawCardCount: 3, matchedCount: 2, url: 'https://lobby.example.com/' };

test.each([
  { reason: 'ok', text: /was read, 2 of 3 cards usable, at https:\/\/lobby/ },
  { reason: 'world-list-not-settled', text: /still loading .* \(3 cards\) at https/ },
  { reason: 'moon-phase', text: /unrecognised result was reported \(moon-phase\)/ },
  { reason: '', text: /no diagnosis was recorded/ },
])('explains the search that ended with "$reason"', ({ reason, text }) => {
  expect(translateLine(describeDiscovery({ ...SEEN, reason }))).toMatch(text);
});

test.each([
  { reason: 'workspace-world-unbound', text: /not bound to a game world yet/ },
  { reason: 'selected-world-host-mismatch', text: /is bound to ts4\.example\.com/ },
  { reason: 'moon-phase', text: /not used \(moon-phase\)/ },
])('explains the saved world: $reason', ({ reason, text }) => {
  const line = describeWorldContext({ reason, authoritative: true, boundHost: 'ts4.example.com' });
  expect(line && translateLine(line)).toMatch(text);
});

test.each([
  null,
  { reason: 'no-selected-world', authoritative: true, boundHost: null },
  { reason: 'selected-world-unscoped', authoritative: false, boundHost: null },
])('has nothing to explain', (context) => {
  expect(describeWorldContext(context)).toBeNull();
});

test.each([
  { world: { wuid: 'w1', name: 'Com 4', avatarName: 'Rook', role: ' Dual ' }, shown: ['Com 4', 'Rook', 'Dual'] },
  { world: { wuid: 'w1', name: null, avatarName: null, role: '  ' }, shown: ['w1', '-', ''] },
  { world: { wuid: '', name: null, avatarName: null, role: null }, shown: ['Unknown world', '-', ''] },
])('names a world $shown', ({ world, shown }) => {
  const texts = [formatWorldOptionLabel(world), formatWorldOptionAvatar(world), formatWorldOptionRole(world)];
  expect(texts).toEqual(shown);
});
