import { expect, test } from 'vitest';
import { activityFeed } from '../../core/activityFeed.ts';
import { forgetHindrance, reportEntry, reportHindrance, reportWorkingSession } from './sessionActivity.ts';

/** What was told since the last look, the first first. */
function told(): string[] {
  const { events } = activityFeed.getActivityJournal();
  const fresh = events.slice(0, events.length - seen).reverse();
  seen = events.length;
  return fresh.map(({ kind, params }) => [kind, params.code].filter(Boolean).join(' '));
}
let seen = 0;

test('what keeps the workers out is told once, and so is its end', () => {
  reportWorkingSession();
  for (const code of ['login-refused', 'login-failed', null, 'login-refused'] as const) reportHindrance(code);
  reportWorkingSession();
  reportWorkingSession();
  reportHindrance('login-refused');
  reportEntry('loggedIn');
  reportWorkingSession();
  expect(told()).toEqual(['signInFailed login-refused', 'sessionRestored', 'signInFailed login-refused', 'loggedIn']);
});

test('each start tells what it waits for, and nothing of a stop or a cover', () => {
  for (const code of ['world-selection-required', 'lobby-login-required', 'start-stopped', 'page-covered'] as const) {
    forgetHindrance();
    reportHindrance(code);
    reportHindrance(code);
  }
  expect(told()).toEqual(['waitingWorldSelection world-selection-required', 'waitingLobbyLogin lobby-login-required']);
});
