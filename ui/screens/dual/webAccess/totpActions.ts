/*
 * Carries out the steps of TOTP: enrolling, confirming, renewing recovery codes, disabling and
 * copying. Requests go through runTotpAction, which uses the core's single-action lock, stores the
 * returned status and reveals secrets only if nothing else was revealed or hidden meanwhile.
 * Secrets and codes stay in the core's revealed value, while outcomes go to the TOTP lines of the
 * state, where an error and a notice replace each other.
 */
import type { TotpStatus } from '../../../../src/modules/controlPlane/answers/webTotp.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { BRIDGE_TIMEOUT_MS, type CardCore, CONFIRM_TIMEOUT_MS, type Done, type Refusal } from './cardCore.ts';
import { normalizeTotpCode } from './model.ts';
import { TOTP_NOT_PENDING } from './problems.ts';

export type TotpActions = ReturnType<typeof createTotpActions>;

export function createTotpActions(core: CardCore) {
  const { commands, state, reveal, revealed, render } = core;

  return {
    begin: () =>
      runTotpAction(BRIDGE_TIMEOUT_MS, commands.beginWebTotp, ({ secret, otpauthUri, expiresAt }) => {
        reveal({ stage: 'enrolling', secret, otpauthUri, expiresAt });
      }),
    async confirm(typed: string) {
      // runAlone makes the same check, but an invalid code would be reported before reaching it
      // and overwrite the lines of the action under way.
      if (core.isHeld()) return;
      const code = normalizeTotpCode(typed);
      if (!code) return say({ errorCode: 'web-access-totp-code-invalid' });
      await runTotpAction(
        BRIDGE_TIMEOUT_MS,
        () => commands.confirmWebTotp(code),
        ({ recoveryCodes }) => reveal({ stage: 'codes', recoveryCodes, source: 'confirm' }),
      );
    },
    regenerate: () =>
      runTotpAction(CONFIRM_TIMEOUT_MS, commands.regenerateWebRecoveryCodes, ({ recoveryCodes }) => {
        reveal({ stage: 'codes', recoveryCodes, source: 'regenerate' });
      }),
    disable: () => runTotpAction(CONFIRM_TIMEOUT_MS, commands.disableWebTotp, () => finish('web.totp.notice.disabled')),
    cancel: () => finish(null),
    acknowledgeCodes() {
      // Read before finish, which clears it; the source tells renewed codes from those of a first
      // enrolment.
      const shown = revealed();
      const isRenewal = shown?.stage === 'codes' && shown.source === 'regenerate';
      finish(isRenewal ? 'web.totp.notice.regenerated' : 'web.totp.notice.enabled');
    },
    async copy(write: () => Promise<void>) {
      try {
        await write();
        say({ notice: 'web.totp.copied' });
      } catch {
        say({ errorCode: 'web-access-totp-copy-failed' });
      }
    },
    endIfExpired(nowMs: number) {
      const shown = revealed();
      // The exact moment of expiry counts as expired. Failing clears what is revealed, so later
      // ticks find nothing to end and do not repeat the error.
      if (shown?.stage === 'enrolling' && Date.parse(shown.expiresAt) <= nowMs) fail(TOTP_NOT_PENDING);
    },
  };

  /** What arrives after the card was left, or given to somebody else, is never shown. */
  function runTotpAction<Answer extends { ok: true; totp: TotpStatus } | Refusal>(
    timeoutMs: number,
    call: () => Promise<Answer>,
    onSuccess: (answer: Done<Answer>) => void,
  ): Promise<void> {
    // Taken before the request. If it is 4 now and closing the card makes it 5, the answer still
    // updates the status, but its secret or codes are not shown; for lost recovery codes a notice
    // says so.
    const sequence = core.revealSequence();
    return core.runAlone(timeoutMs, call, {
      // With no lines given, this clears the previous error and notice.
      onStart: () => say({}),
      onFailure: fail,
      onSuccess(answer) {
        state.totp.status = answer.totp;
        if (sequence === core.revealSequence()) onSuccess(answer);
        else if ('recoveryCodes' in answer) say({ notice: 'web.totp.notice.codesNotShown' });
      },
    });
  }

  function fail(errorCode: string): void {
    // The enrolment can no longer be confirmed, so its secret is of no further use. Other errors,
    // such as a wrong code, leave it up for another try.
    if (errorCode === TOTP_NOT_PENDING) reveal(null);
    say({ errorCode });
  }

  function finish(notice: TextKey | null): void {
    reveal(null);
    say({ notice });
  }

  function say(lines: { errorCode?: string; notice?: TextKey | null }): void {
    // Both lines are emptied before the given one is applied, so an old error cannot stand beside
    // a new notice.
    Object.assign(state.totp, { errorCode: null, notice: null }, lines);
    render();
  }
}
