/**
 * Gives the plain JavaScript module a type; null means not found.
 */
declare module '*/findHeadlessShell.mjs' {
  export function findHeadlessShell(): string | null;
}
