import type { ActivityModule } from '../../core/activityEntry.ts';
import type { ActivityAlertLevel, ActivityFeed } from '../../core/activityFeed.ts';
import { letGo } from '../../utils/letGo.ts';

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

export type AlertDefinition = {
  key: string;
  module: ActivityModule;
  level: ActivityAlertLevel;
  /** With "NoTelegram" behind it once the message did not arrive. */
  kind: string;
  clearedKind: string;
  message?: string;
};

export type AlertFeed = Pick<ActivityFeed, 'setActivityAlert' | 'clearActivityAlert' | 'recordActivity'>;

/** Sends the owner a message in HTML; the answer says whether all or some of the recipients got it. */
export type OwnerMessenger = (text: string) => Promise<{ success: boolean; partial: boolean }>;

export function createOwnerAlert(
  { key, module, level, kind, clearedKind, message }: AlertDefinition,
  { feed, sendMessage }: { feed: AlertFeed; sendMessage?: OwnerMessenger | undefined },
): OwnerAlert {
  let raised: { delivered: boolean | null } | null = null;

  const show = (shownKind: string) => feed.setActivityAlert(key, { module, level, kind: shownKind });

  async function tell(send: OwnerMessenger, text: string, alert: { delivered: boolean | null }): Promise<void> {
    const { success, partial } = await send(text).catch(() => ({ success: false, partial: false }));
    alert.delivered = success || partial;
    if (!alert.delivered && alert === raised) show(`${kind}NoTelegram`);
  }

  return {
    isRaised: () => raised !== null,
    isDelivered: () => raised?.delivered ?? null,
    raise() {
      if (raised) return;
      raised = { delivered: null };
      show(kind);
      feed.recordActivity({ module, kind });
      if (sendMessage && message) letGo(tell(sendMessage, message, raised));
    },
    clear() {
      raised = null;
      if (feed.clearActivityAlert(key)) feed.recordActivity({ module, kind: clearedKind });
    },
    withdraw() {
      raised = null;
      feed.clearActivityAlert(key);
    },
    leaveAs(lastKind) {
      raised = null;
      show(lastKind);
    },
  };
}
