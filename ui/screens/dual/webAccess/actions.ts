/*
 * Makes the actions of the web access card: one set for the viewer's own sign-in, one for what the
 * owner allows the members. Each command goes through the core's `runAction` with a time limit and
 * a function that takes the answer, stores what it brings and returns the notice to show. Input
 * that can't be accepted is refused here, without a command. Edits to members are gathered as
 * drafts in the shared state until they are saved.
 */
import type { WebAccessOverview, WebMember } from '../../../../src/modules/controlPlane/answers/webAccess.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import type { Line } from '../../../i18n/translate.ts';
import { BRIDGE_TIMEOUT_MS, type CardCore, CONFIRM_TIMEOUT_MS, REVIEW_TIMEOUT_MS } from './cardCore.ts';
import { orderedGrants } from './grants.ts';
import { type MemberDraft, validateForm } from './model.ts';

export type MemberActions = ReturnType<typeof createMemberActions>;

type Revoked = { revokedSignInCount: number };

/** A text that has a second form, for when browsers were signed out. */
type CountingKey = { [Key in TextKey]: `${Key}Revoked` extends TextKey ? Key : never }[TextKey];

/** The viewer's own sign-in. */
export function createSignInActions({ commands, state, render, isHeld, runAction }: CardCore) {
  // Takes the key first and the answer later, so the result can be handed to `runAction` as it is.
  // The new web access state is stored before the notice is returned.
  const noticing = (key: CountingKey) => (answer: Revoked & { webAccess: WebAccessOverview }) => {
    state.webAccess = answer.webAccess;
    return revokedNotice(key, answer);
  };

  return {
    async save(form: Parameters<typeof validateForm>[0], onSaved: (username: string) => void) {
      // Asked before the form is checked, so that a refusal can't replace the messages while the
      // card is held.
      if (isHeld()) return;
      const checked = validateForm(form);
      if (!checked.ok) return refuse(checked.code);
      // Chosen before the command runs, as it depends on whether a credential was enabled until
      // now; the answer replaces that state.
      const notice = noticing(state.webAccess?.credential.enabled ? 'web.notice.changed' : 'web.notice.set');
      await runAction(
        BRIDGE_TIMEOUT_MS,
        () => commands.setWebAccessCredential(checked.username, form.password),
        (answer) => {
          // The name in the answer goes first, and the checked one from the form fills in if it is
          // null.
          onSaved(answer.webAccess.credential.username ?? checked.username);
          return notice(answer);
        },
      );
    },
    disable: () => runAction(CONFIRM_TIMEOUT_MS, commands.disableWebAccessCredential, noticing('web.notice.disabled')),
    signOutAll: () => runAction(CONFIRM_TIMEOUT_MS, commands.revokeWebAccessSessions, noticing('web.notice.signedOut')),
    // Control can't be on without view. Turning view off therefore sends false for both, and
    // turning it on keeps control only if that was already on.
    setView: (isOn: boolean) => setSwitches(isOn, isOn && state.webAccess?.switches.controlEnabled === true),
    setControl: async (isOn: boolean) =>
      state.webAccess?.switches.viewEnabled ? setSwitches(true, isOn) : refuse('web-access-control-requires-view'),
    // An answer without a decision gives no notice.
    review: (sessionId: string) =>
      runAction(
        REVIEW_TIMEOUT_MS,
        () => commands.reviewWebAccessApproval(sessionId),
        ({ decision }) => decision && { key: decision === 'approve' ? 'web.notice.approved' : 'web.notice.denied' },
      ),
  };

  function setSwitches(view: boolean, control: boolean): Promise<void> {
    return runAction(
      CONFIRM_TIMEOUT_MS,
      () => commands.setWebAccessSwitches(view, control),
      (answer) =>
        noticing(answer.webAccess.switches.viewEnabled ? 'web.notice.switchesSaved' : 'web.notice.viewOff')(answer),
    );
  }

  // Clears the old notice along with setting the error, and redraws itself because no `runAction`
  // is involved.
  function refuse(errorCode: string): void {
    Object.assign(state, { errorCode, notice: null });
    render();
  }
}

/** What the owner allows the members. */
export function createMemberActions({ commands, state, render, runAction }: CardCore) {
  return {
    edit(memberId: string, change: (draft: MemberDraft) => Partial<MemberDraft>) {
      // An open draft goes before the saved member, so several edits in a row add up. A member who
      // is in neither place is ignored.
      const shown = state.memberDrafts.get(memberId) ?? state.members?.find((one) => one.memberId === memberId);
      if (!shown) return;
      // Only these two fields are copied, as `shown` may be a whole member record. `change` gets
      // the copy and returns just what differs.
      const draft = { enabled: shown.enabled, grants: orderedGrants(shown.grants) };
      state.memberDrafts.set(memberId, { ...draft, ...change(draft) });
      render();
    },
    async save(memberId: string) {
      const draft = state.memberDrafts.get(memberId);
      if (!draft) return;
      await runAction(
        BRIDGE_TIMEOUT_MS,
        () => commands.setWebAccessMember(memberId, draft.enabled, orderedGrants(draft.grants)),
        (answer) => {
          // The saved values are put into the list before the draft goes, so the member doesn't
          // fall back to the old ones. The draft is dropped only here, once an answer has come.
          update(memberId, answer.member);
          state.memberDrafts.delete(memberId);
          return revokedNotice('web.members.saved', answer);
        },
      );
    },
    signOut: (memberId: string) =>
      runAction(
        CONFIRM_TIMEOUT_MS,
        () => commands.revokeWebAccessMemberSessions(memberId),
        (answer) => {
          update(memberId, answer.member);
          return revokedNotice('web.members.signedOut', answer);
        },
      ),
    resetTotp: (memberId: string) =>
      runAction(
        CONFIRM_TIMEOUT_MS,
        () => commands.resetWebMemberTotp(memberId),
        () => {
          // The answer isn't read here; the enrolment is marked as gone in the local list instead.
          update(memberId, { totpEnrolled: false });
          return { key: 'web.members.totpResetDone' };
        },
      ),
  };

  function update(memberId: string, changes: Partial<WebMember>): void {
    // A list that hasn't been loaded stays as it is. Otherwise a new list is made, with a new
    // record for this member alone.
    state.members &&= state.members.map((one) => (one.memberId === memberId ? { ...one, ...changes } : one));
  }
}

function revokedNotice(key: CountingKey, { revokedSignInCount: count }: Revoked): Line {
  // With a count of 2, "web.notice.signedOut" becomes "web.notice.signedOutRevoked" with that
  // count; with 0 the plain key is used.
  return count > 0 ? { key: `${key}Revoked`, values: { count } } : { key };
}
