import { createAlarm } from '../../../../utils/alarm.ts';
import { type EventSource, WEB_RELAY_CLIENT_TIMING } from './terms.ts';

/** The browsers that watch. The bot's events are listened to for them, and a little while after the last has gone. */
export function createAudience(sources: readonly EventSource[], onEvent: (kind: string, payload: unknown) => void) {
  const linger = createAlarm();
  let viewers = 0;
  let subscriptions: (() => void)[] | null = null;

  return {
    dismiss,
    count: () => ({ viewers, subscribed: subscriptions !== null }),
    setViewers(count: number): void {
      const hasLastGone = viewers > 0 && count === 0;
      viewers = count;
      if (hasLastGone) linger.set(WEB_RELAY_CLIENT_TIMING.unsubscribeAfterNoViewersMs, async () => dismiss());
      if (viewers === 0) return;
      linger.cancel();
      subscriptions ??= sources.map(({ kind, subscribe }) =>
        subscribe((payload) => viewers > 0 && onEvent(kind, payload)),
      );
    },
  };

  function dismiss(): void {
    linger.cancel();
    for (const unsubscribe of subscriptions ?? []) unsubscribe();
    subscriptions = null;
    viewers = 0;
  }
}
