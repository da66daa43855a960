declare module '*/findFirefox.mjs' {
  /** The Firefox named in the environment, else whichever is installed; null when that one is not there. */
  export function findFirefox(env?: NodeJS.ProcessEnv): string | null;
}
