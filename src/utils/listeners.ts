/** Whoever wants to hear of something. One that throws keeps nobody else from hearing it. */
export type Listeners<Args extends unknown[]> = {
  /** Answers the function that ends the subscription. */
  add(listener: (...args: Args) => void): () => void;
  notify(...args: Args): void;
  isEmpty(): boolean;
};

export function createListeners<Args extends unknown[]>(onFailure?: () => void): Listeners<Args> {
  const subscriptions = new Set<{ listener: (...args: Args) => void }>();

  return {
    isEmpty: () => subscriptions.size === 0,
    add(listener) {
      const subscription = { listener };
      subscriptions.add(subscription);
      return () => {
        subscriptions.delete(subscription);
      };
    },
    notify(...args) {
      for (const { listener } of subscriptions) {
        try {
          listener(...args);
        } catch {
          // Its own fault, and no concern of what it listens to.
          onFailure?.();
        }
      }
    },
  };
}
