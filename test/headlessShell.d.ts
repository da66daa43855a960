/**
 * Types imports ending in /headlessShell.mjs; the lookup may return null.
 */
declare module '*/headlessShell.mjs' {
  export function findHeadlessShell(): string | null;
}
