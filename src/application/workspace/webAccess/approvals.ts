import { createPoll, type Poll } from '../poll.ts';
import {
  refuseWebAccess,
  type SignInReview,
  WEB_ACCESS_CODE,
  type WebAccessDecision,
  type WebReviewAnswer,
} from './terms.ts';
import type { WebAccessOperations } from './webAccessOperations.ts';

/** Answers null when the dialog is dismissed, or there is nobody to ask. */
export type ReviewSignIn = (request: SignInReview) => Promise<WebAccessDecision | null>;

/** Where the owner is asked about a browser that wants in. */
export type SignInDialogs = {
  reviewSignIn: ReviewSignIn;
  /** The page that asked may have given up waiting by then, and would say nothing. */
  tellSignInUndecided(): void;
};

const WHILE_OPEN_MS = 20_000;
const WHILE_CLOSED_MS = 300_000;

/** Shows a waiting sign-in as the control plane has it now, and passes on what was decided. */
export async function reviewApproval(
  operations: WebAccessOperations,
  { reviewSignIn, tellSignInUndecided }: SignInDialogs,
  sessionId: string,
): Promise<WebReviewAnswer> {
  const waiting = await operations.listApprovals();
  if (!waiting.ok) return waiting;
  const approval = waiting.approvals.find(({ id }) => id === sessionId);
  if (!approval) return refuseWebAccess(WEB_ACCESS_CODE.APPROVAL_CLOSED);

  const skewMs = Date.now() - Date.parse(waiting.serverNow);
  const decision = await reviewSignIn({
    browserLabel: approval.browserLabel,
    requestedAtMs: Date.parse(approval.createdAt) + skewMs,
    expiresAtMs: Date.parse(approval.expiresAt) + skewMs,
  }).catch(() => null);
  if (!decision) return { ok: true, sessionId, decision };

  const decided = await operations.decideApproval({ sessionId, decision });
  if (!decided.ok) tellSignInUndecided();
  return decided;
}

/** Sends one heads-up for each browser that asks to sign in, and seldom looks while this member has no password. */
export function createApprovalWatch(operations: WebAccessOperations): Poll {
  let isSignInOpen = false;
  let told = new Set<string>();

  return createPoll(look, () => (isSignInOpen ? WHILE_OPEN_MS : WHILE_CLOSED_MS));

  async function look(): Promise<void> {
    const overview = await operations.getOverview();
    if (!overview.ok) return;
    const { credential, pendingApprovals } = overview.webAccess;
    isSignInOpen = credential.enabled;

    const waiting = pendingApprovals > 0 ? await operations.listApprovals() : null;
    if (!waiting?.ok) return;
    const newcomers = waiting.approvals.filter(({ id }) => !told.has(id));
    told = new Set(waiting.approvals.map(({ id }) => id));
    for (const approval of newcomers) await operations.notifyPendingApproval(approval);
  }
}
