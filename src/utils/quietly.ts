/** For who only listens to somebody's work: whatever goes wrong in it stays there. */
export function quietly<Args extends unknown[]>(listen: (...args: Args) => unknown): (...args: Args) => void {
  return (...args) => {
    try {
      listen(...args);
    } catch {
      // The work that it was told of goes on.
    }
  };
}
