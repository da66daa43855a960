/** Lets a promise go on its own, on purpose; its failure goes to the given listener instead of the process. */
export function letGo(promise: Promise<unknown>, onFailure: (error: unknown) => void = () => {}): void {
  promise.catch(onFailure);
}
