import type { ActivityInput, ActivityModule } from '../../core/activityEntry.ts';
import type { ActivityAlertLevel, ActivityFeed } from '../../core/activityFeed.ts';
import { letGo } from '../../utils/letGo.ts';
import { wait } from '../../utils/wait.ts';

/** Something the owner must hear of: on the control page for as long as it lasts, in the journal, by message. */
export type OwnerAlert = {
  raise(): void;
  isRaised(): boolean;
  /** Whether the message reached the owner; null while that is open. */
  isDelivered(): boolean | null;
  /** It is over, and the journal says so. */
  clear(): void;
  /** It no longer matters, whether it is over or not. */
  withdraw(): void;
  /** Leaves it on the control page under another kind until it is raised or cleared again. */
  leaveAs(kind: string): void;
};

export type AlertDefinition = Pick<ActivityInput, 'villageId' | 'villageName'> & {
  key: string;
  module: ActivityModule;
  level: ActivityAlertLevel;
  /** With "NoTelegram" behind it while no message has arrived. */
  kind: string;
  clearedKind: string;
  message?: string;
};

export type AlertFeed = Pick<ActivityFeed, 'setActivityAlert' | 'clearActivityAlert' | 'recordActivity'>;

/** Sends the owner a message in HTML; the answer says whether all or some recipients got it, or none was to be sent. */
export type OwnerMessenger = (text: string) => Promise<{ success: boolean; partial: boolean; skipped?: boolean }>;

type RaisedAlert = { delivered: boolean | null; over: AbortController };

/** An owner who is away hears only of what arrives. */
export const TELL_AGAIN_MS = 5 * 60_000;

export function createOwnerAlert(
  { key, level, kind, clearedKind, message, ...about }: AlertDefinition,
  { feed, sendMessage }: { feed: AlertFeed; sendMessage?: OwnerMessenger | undefined },
): OwnerAlert {
  let raised: RaisedAlert | null = null;

  const show = (shownKind: string) => feed.setActivityAlert(key, { ...about, level, kind: shownKind });

  /** An owner who is away hears of it only by message: it is sent until one arrives. */
  async function tell(send: OwnerMessenger, text: string, alert: RaisedAlert): Promise<void> {
    const { signal } = alert.over;
    while (!signal.aborted) {
      const answer = await send(text).catch(() => null);
      if (signal.aborted) return;
      alert.delivered = answer?.success || answer?.partial || false;
      show(alert.delivered ? kind : `${kind}NoTelegram`);
      if (alert.delivered || answer?.skipped) return;
      await wait(TELL_AGAIN_MS, TELL_AGAIN_MS, { signal });
    }
  }

  function end(): void {
    raised?.over.abort();
    raised = null;
  }

  return {
    isRaised: () => raised !== null,
    isDelivered: () => raised?.delivered ?? null,
    raise() {
      if (raised) return;
      raised = { delivered: null, over: new AbortController() };
      show(kind);
      feed.recordActivity({ ...about, kind });
      if (sendMessage && message) letGo(tell(sendMessage, message, raised));
    },
    clear() {
      end();
      if (feed.clearActivityAlert(key)) feed.recordActivity({ ...about, kind: clearedKind });
    },
    withdraw() {
      end();
      feed.clearActivityAlert(key);
    },
    leaveAs(lastKind) {
      end();
      show(lastKind);
    },
  };
}
