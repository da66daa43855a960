declare module '*/findBrowser.mjs' {
  /** The browser named in the environment, else whichever is installed; null when that one is not there, or can't play. */
  export function findBrowser(env?: NodeJS.ProcessEnv): string | null;
  /** The one that is named alone, else all that are installed, the best first. */
  export function findBrowsers(env?: NodeJS.ProcessEnv): string[];
}
