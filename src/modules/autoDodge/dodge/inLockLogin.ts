/*
 * Signs in again in the middle of a dodge while the page stays reserved. The attempts and the time
 * they take are kept on the run, so they add up across the places that call for a login.
 */
import { dodgeLog } from '../log.ts';
import { type Ending, type LoginStep, tooLate } from './dodgeResult.ts';
import { type DodgeRun, latenessOf } from './dodgeRun.ts';

/** Over the whole dodge. */
const MAX_LOGIN_ATTEMPTS = 2;

const LOGIN_REASONS: Readonly<Record<LoginStep, string>> = {
  auth: 'Authentication required',
  'switch-village': 'Authentication required while switching village',
  'auth-after-switch': 'Authentication required after switching village',
  'rally-point-navigation': 'Authentication required during Rally Point navigation',
};

export async function needsLogin({ page, session }: DodgeRun): Promise<boolean> {
  return (await session.detectAuthRequired(page))?.reason === 'AUTH_REQUIRED';
}

/** Signs in without giving the page up; null when the dodge can go on. */
export async function runLoginInLock(run: DodgeRun, step: LoginStep): Promise<Ending | null> {
  const { spent } = run;
  const ifTooLate = () => (latenessOf(run) === 'too-late' ? tooLate('late-after-login') : null);
  while (spent.loginAttempts < MAX_LOGIN_ATTEMPTS) {
    const late = ifTooLate();
    if (late) return late;
    // Counted before the try, so a login that throws uses up an attempt too. After one at the
    // start, a single one is left for the rest of the dodge.
    spent.loginAttempts += 1;
    dodgeLog.info(`Auth required; login attempt ${spent.loginAttempts}/${MAX_LOGIN_ATTEMPTS} inside the dodge.`, '🔑');
    const startedAt = Date.now();
    const isIn = await logIn(run).catch(() => false);
    // Failed attempts count as well; activeDurationOf takes this time off.
    spent.loginMs += Date.now() - startedAt;
    if (isIn) return ifTooLate();
  }
  return { step, reason: `login-failed (${LOGIN_REASONS[step]})`, loginFailed: true };
}

async function logIn(run: DodgeRun): Promise<boolean> {
  // A login flow that reports success is believed only once the game has stopped asking.
  return (await run.session.runLoginFlow(run.page)) && !(await needsLogin(run));
}
