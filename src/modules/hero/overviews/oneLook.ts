import { lazy } from '../../../utils/lazy.ts';
import type { HeroStore } from '../state/heroStore.ts';

/** Runs a view that writes nothing and never waits: however often it asks, each large file is read once. */
export type InOneLook = <View>(view: () => View) => View;

/** The runs of a long game come to megabytes, and nearly every part of a view asks for them. */
export function withOneLook(files: HeroStore): { store: HeroStore; inOneLook: InOneLook } {
  let source = files;

  return {
    store: {
      ...files,
      readRuns: () => source.readRuns(),
      readOases: () => source.readOases(),
      readDiscovery: () => source.readDiscovery(),
      readDecision: () => source.readDecision(),
    },
    inOneLook(view) {
      const before = source;
      source = {
        ...before,
        readRuns: lazy(before.readRuns),
        readOases: lazy(before.readOases),
        readDiscovery: lazy(before.readDiscovery),
        readDecision: lazy(before.readDecision),
      };
      try {
        return view();
      } finally {
        source = before;
      }
    },
  };
}
