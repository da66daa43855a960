import { expect, test } from 'vitest';
import { wordConfirmation } from './confirmations.ts';

test('a transfer names who drives, who will, and what happens before', () => {
  const target = { memberName: 'Ada', deviceName: null };
  const preparation = { controlMode: null, grantEligibility: true };
  const question = wordConfirmation({ kind: 'force-transfer', current: null, target, preparation }, 'en');
  expect(question).toMatchObject({
    title: 'Transfer control?',
    lines: [
      'Current executor: nobody',
      'New executor: Ada on unknown',
      'Ada will be allowed to act as executor.',
      expect.stringContaining('will lose gameplay authority'),
    ],
    confirmLabel: 'Transfer control',
  });
});

test('turning view off tells how many browsers are affected', () => {
  const question = wordConfirmation({ kind: 'web-view-off', activeSessions: 2, pendingApprovals: 1 }, 'en');
  expect(question?.lines.join()).toContain('(2 signed in, 1 waiting for approval)');
});

test('ending shared access tells the owner that he stands unguarded after it', () => {
  const question = wordConfirmation({ kind: 'disable-shared-access', workspaceName: null }, 'en');
  expect(question?.lines.join()).toContain('switches off every module on this device, Attack Detection and AutoDodge');
});

test.each([{ kind: 'constructor' }, { kind: 'format-disk' }, null])(
  '%o has no words, so nobody can confirm it',
  (request) => {
    expect(wordConfirmation(request, 'en')).toBeNull();
  },
);
