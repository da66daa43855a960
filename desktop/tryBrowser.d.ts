declare module '*/tryBrowser.mjs' {
  /** The first that can begin a profile in the folder, or why none can; throws where the folder can't be written. */
  export function chooseBrowser(
    browsers: readonly string[],
    folder: string,
    env?: NodeJS.ProcessEnv,
  ): Promise<{ browser: string | null; lacksSandbox: boolean }>;
}
