declare module '*/tryBrowser.mjs' {
  /**
   * The first that can begin a profile in the folder. Without one, the first that ended for a reason of its own, which may
   * pass, those that may not write there, and whether a sandbox is what lacks. Throws where nobody may.
   */
  export function chooseBrowser(
    browsers: readonly string[],
    folder: string,
    env?: NodeJS.ProcessEnv,
  ): Promise<{ browser: string | null; failing: string | null; shutOut: string[]; lacksSandbox: boolean }>;
}
