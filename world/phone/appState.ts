import { type Message, Refusal } from './messages.ts';

/** Whether the app is on the screen, and whether its hidden page is paused. */
export type AppState = {
  hide(options?: { keepAlive?: boolean }): void;
  show(): void;
  isIdle(): boolean;
  /** From now on an idle page doesn't come back, for this reason; with null it does again. */
  failResumes(reason: string | null): void;
};

export type AppStateInside = AppState & {
  describe(): Message;
  idle(): Message;
  resume(): Message;
  /** Refuses what a paused page can't do, and keys for a hidden one. */
  admit(cmd: unknown): void;
};

export function createAppState(size: { width: number; height: number }, onChange: () => void): AppStateInside {
  let now = { visible: true, keepAlive: true, idle: false };
  let resumeFailure: string | null = null;

  const change = (patch: Partial<typeof now>) => {
    now = { ...now, ...patch };
    onChange();
  };
  const describe = () => ({
    ...now,
    hidden: !now.visible,
    display: { attached: !now.visible && now.keepAlive, ...size, surface: 'headless' },
    paintProofAgeMs: now.idle ? null : 0,
    paintFresh: !now.idle,
    paintProofMaxAgeMs: 60_000,
    screenInteractive: now.visible,
  });
  const powerAnswer = (refusal: string | null, idle: boolean) => {
    if (!refusal) change({ idle });
    return { applied: !refusal, reason: refusal, state: describe() };
  };
  const obstacle = () => (now.visible ? 'page-visible' : now.keepAlive ? null : 'background-mode-off');

  return {
    describe,
    hide: ({ keepAlive = true } = {}) => change({ visible: false, keepAlive }),
    show: () => change({ visible: true, idle: false }),
    isIdle: () => now.idle,
    failResumes(reason) {
      resumeFailure = reason;
    },
    idle: () => powerAnswer(obstacle(), true),
    resume: () => ({ ...powerAnswer(obstacle() ?? resumeFailure, false), paintMs: 0 }),
    admit(cmd) {
      if (now.visible) return;
      if (now.idle || !now.keepAlive) throw new Refusal('page-paused');
      if (cmd === 'key' || cmd === 'text') throw new Refusal('page-not-visible');
    },
  };
}
