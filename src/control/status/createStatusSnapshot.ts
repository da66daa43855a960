import { lazy } from '../../utils/lazy.ts';
import type { StatusSnapshot } from './statusSnapshot.ts';

/**
 * Builds one section of a snapshot. It may read the other sections there, which makes them agree: each is built once,
 * when it is first looked at. A section that throws fails the whole snapshot.
 */
export type StatusSection<Key extends keyof StatusSnapshot> = (snapshot: StatusSnapshot) => StatusSnapshot[Key];

export type StatusSections = { readonly [Key in keyof StatusSnapshot]: StatusSection<Key> };

export type BuildStatusSnapshot = () => StatusSnapshot;

/** Those who read the status as text find it in this order, wherever a module stands in the list. */
const SECTION_ORDER: Readonly<Record<keyof StatusSnapshot, null>> = {
  generatedAt: null,
  processStartedAt: null,
  inspection: null,
  pageCover: null,
  bot: null,
  farm: null,
  build: null,
  military: null,
  hero: null,
  market: null,
  attackDetection: null,
  attackGroups: null,
  autoDodge: null,
  npcExchange: null,
  villages: null,
  liveStatus: null,
  execution: null,
  longBreak: null,
};

/** Every module adds its section to the table; a snapshot is built anew from it each time, without a pause between. */
export function createStatusSnapshot(sections: StatusSections): { buildControlStatusSnapshot: BuildStatusSnapshot } {
  return {
    buildControlStatusSnapshot() {
      const snapshot = {} as StatusSnapshot;
      for (const [key, build] of Object.entries(sections)) {
        Object.defineProperty(snapshot, key, { enumerable: true, get: lazy(() => build(snapshot)) });
      }
      return { ...SECTION_ORDER, ...snapshot };
    },
  };
}
