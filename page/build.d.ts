/**
 * Gives TypeScript importers the signature of the plain JavaScript builder.
 */
declare module '*/page/build.mjs' {
  export function buildPageBridge(outDir: string): Promise<void>;
}
