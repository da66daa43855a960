import type { WebAccessOverview } from '../../../../src/modules/controlPlane/answers/webAccess.ts';
import type { Line } from '../../../i18n/translate.ts';
import type { Page } from '../../../shell/page.ts';
import { callDualBridge, DUAL_VIEW_LIFECYCLE_TIMEOUT_MS, DUAL_VIEW_TIMEOUT_MS } from '../bridge.ts';
import { createInitialState, type Revealed, type Viewer, withDeadlines } from './model.ts';
import { CANCELLED, SERVER_UNSUPPORTED } from './problems.ts';

export type Refusal = { ok: false; code: string };

/** Of the answers of one operation, those that say it was done. */
export type Done<Answer> = Extract<Answer, { ok: true }>;

export type CardDeps = {
  commands: Page['commands'];
  /** The account's screen has an action of its own under way. */
  isBlocked(): boolean;
  render(): void;
  /** The overview has been read. */
  onOverview(webAccess: WebAccessOverview): void;
};

export type CardCore = ReturnType<typeof createCardCore>;

export const BRIDGE_TIMEOUT_MS = DUAL_VIEW_TIMEOUT_MS;
/** These wait for a person at a dialog. */
export const CONFIRM_TIMEOUT_MS = DUAL_VIEW_LIFECYCLE_TIMEOUT_MS;
export const REVIEW_TIMEOUT_MS = 360_000;

/** What the card knows, how it learns it, and the one action at a time that may change it. */
export function createCardCore({ commands, isBlocked, render, onOverview }: CardDeps) {
  const state = createInitialState();
  let viewer: Viewer | null = null;
  let lastRole: Viewer['role'] | null = null;
  let revealed: Revealed | null = null;
  let isBusy = false;
  let loadSequence = 0;
  let revealSequence = 0;
  const isHeld = () => isBusy || isBlocked();

  return {
    commands,
    state,
    render,
    load,
    reveal,
    isHeld,
    runAlone,
    runAction,
    isBusy: () => isBusy,
    viewer: () => viewer,
    revealed: () => revealed,
    revealSequence: () => revealSequence,
    /** Null hides the card. That may pass, and what is shown only once would not come back: nothing is forgotten. */
    setViewer(next: Viewer | null) {
      viewer = next;
      if (!next || next.role === lastRole) return;
      lastRole = next.role;
      state.members = null;
      state.memberDrafts.clear();
      reveal(null);
    },
    reset() {
      loadSequence++;
      reveal(null);
      Object.assign(state, createInitialState());
    },
  };

  function reveal(values: Revealed | null): void {
    revealed = values;
    revealSequence++;
  }

  async function load(): Promise<void> {
    if (!viewer) return;
    const sequence = ++loadSequence;
    const [overview, approvals, sessions, relay, members, totp] = await Promise.all([
      callDualBridge(commands.getWebAccess),
      callDualBridge(commands.getWebAccessApprovals),
      callDualBridge(commands.getWebAccessSessions),
      callDualBridge(commands.getWebRelayStatus),
      viewer.role === 'OWNER' ? callDualBridge(commands.getWebAccessMembers) : null,
      callDualBridge(commands.getWebTotpStatus),
    ]);
    if (sequence !== loadSequence) return;

    state.loaded = true;
    state.relay = relay.ok ? relay : null;
    state.totp.loadErrorCode = totp.ok ? null : totp.code;
    state.loadErrorCode = overview.ok ? null : overview.code;
    if (totp.ok) state.totp.status = totp.totp;
    if (members?.ok) state.members = members.members;
    if (approvals.ok) state.approvals = withDeadlines(approvals.approvals, approvals.serverNow, Date.now());
    if (sessions.ok) state.sessions = sessions.sessions;
    if (overview.ok) {
      state.webAccess = overview.webAccess;
      if (state.errorCode === SERVER_UNSUPPORTED) state.errorCode = null;
      onOverview(overview.webAccess);
    }
    render();
  }

  /** A declined question is no failure, and says nothing. */
  async function runAlone<Answer extends { ok: true } | Refusal>(
    timeoutMs: number,
    call: () => Promise<Answer>,
    steps: { onStart(): void; onSuccess(answer: Done<Answer>): void; onFailure(code: string): void },
  ): Promise<void> {
    if (isHeld()) return;
    loadSequence++;
    isBusy = true;
    steps.onStart();
    const answering = callDualBridge(call, timeoutMs);
    render();
    const answer = await answering;
    isBusy = false;
    if (isDone<Answer>(answer)) steps.onSuccess(answer);
    else if (!answer.ok && answer.code !== CANCELLED) steps.onFailure(answer.code);
    render();
    await load();
  }

  /** With its outcome in the card's own lines. */
  function runAction<Answer extends { ok: true } | Refusal>(
    timeoutMs: number,
    call: () => Promise<Answer>,
    onSuccess: (answer: Done<Answer>) => Line | null,
  ): Promise<void> {
    return runAlone(timeoutMs, call, {
      onStart: () => Object.assign(state, { errorCode: null, notice: null }),
      onSuccess: (answer) => Object.assign(state, { notice: onSuccess(answer) }),
      onFailure: (errorCode) => Object.assign(state, { errorCode }),
    });
  }
}

function isDone<Answer extends { ok: boolean }>(answer: Answer | Refusal): answer is Done<Answer> {
  return answer.ok;
}
