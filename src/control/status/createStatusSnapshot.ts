import { lazy } from '../../utils/lazy.ts';
import type { StatusSnapshot } from './statusSnapshot.ts';

/**
 * Builds one section of a snapshot. It may read the other sections there, which makes them agree: each is built once,
 * when it is first looked at. A section that throws fails the whole snapshot.
 */
export type StatusSection<Key extends keyof StatusSnapshot> = (snapshot: StatusSnapshot) => StatusSnapshot[Key];

export type StatusSections = { readonly [Key in keyof StatusSnapshot]: StatusSection<Key> };

export type BuildStatusSnapshot = () => StatusSnapshot;

/** Every module adds its section to the table; a snapshot is built anew from it each time, without a pause between. */
export function createStatusSnapshot(sections: StatusSections): { buildControlStatusSnapshot: BuildStatusSnapshot } {
  return {
    buildControlStatusSnapshot() {
      const snapshot = {} as StatusSnapshot;
      for (const [key, build] of Object.entries(sections)) {
        Object.defineProperty(snapshot, key, { enumerable: true, get: lazy(() => build(snapshot)) });
      }
      return { ...snapshot };
    },
  };
}
