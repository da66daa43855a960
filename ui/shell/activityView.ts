import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { ActivitySnapshot } from '../../src/core/activityFeed.ts';
import { letGo } from '../parts/letGo.ts';

type ActivityListener = (snapshot: ActivitySnapshot, previous: ActivitySnapshot | null) => void;

/** What the bot last reported, and everybody on the page who shows it. */
export type ActivityView = {
  current(): ActivitySnapshot | null;
  onChange(listener: ActivityListener): void;
  /** Subscribes once everybody listens. */
  start(): void;
};

export function createActivityView({
  onActivity,
  getActivitySnapshot,
}: Pick<CommandObject, 'onActivity' | 'getActivitySnapshot'>): ActivityView {
  const listeners: ActivityListener[] = [];
  let current: ActivitySnapshot | null = null;

  function apply(snapshot: ActivitySnapshot): void {
    // A platform without an activity feed answers a refusal.
    if (!Array.isArray(snapshot?.events)) return;
    const previous = current;
    current = snapshot;
    for (const listener of listeners) listener(snapshot, previous);
  }

  return {
    current: () => current,
    onChange: (listener) => void listeners.push(listener),
    start() {
      onActivity(apply);
      letGo(getActivitySnapshot().then(apply));
    },
  };
}
