declare module '*/findBrowser.mjs' {
  /** The browser named in the environment, else whichever is installed; null when that one is not there. */
  export function findBrowser(env?: NodeJS.ProcessEnv): string | null;
}
