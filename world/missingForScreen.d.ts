declare module '*/missingForScreen.mjs' {
  /** The Debian packages of the programs that are not there. */
  export function missingForScreen(): string[];
}
