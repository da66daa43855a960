/**
 * Runs things side by side, none of which may stop the others. A failure that repeats every second is logged once,
 * and again after it has gone and come back.
 */
export function createIsolation(kind: string): (name: string, run: () => void) => void {
  const failures = new Map<string, string>();

  return (name, run) => {
    try {
      run();
      failures.delete(name);
    } catch (error) {
      const text = error instanceof Error ? `${error.name}: ${error.message}` : String(error);
      if (failures.get(name) === text) return;
      failures.set(name, text);
      console.error(`${kind} "${name}" failed:`, error);
    }
  };
}
