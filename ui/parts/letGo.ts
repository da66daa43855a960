/** Lets a promise go on its own, on purpose. What it was to bring simply doesn't come. */
export function letGo(promise: Promise<unknown>): void {
  promise.catch(() => {});
}
