/*
 * Binds a shape from stateShapes to one file of the selected world and turns the strict JSON
 * store's answers into results with the hero's own error codes. Reading and updating ask for the
 * path first and stop with the world-not-selected error when there is none. Writing goes through
 * updating, so both share one way into the store.
 */
import { createStrictJsonStore } from '../../storage/strictJsonStore.ts';
import type { StateShape } from './stateShapes.ts';

type HeroStateError = (typeof HERO_STATE_ERROR)[keyof typeof HERO_STATE_ERROR];
export type StateRead<State> = { ok: true; state: State } | { ok: false; error: HeroStateError };
export type StateWrite = { ok: true } | { ok: false; error: HeroStateError };

/** The path of a file of the selected game world; null while none is selected. */
export type WorldFilePath = (fileName: string) => string | null;

/** A file that can't be used is neither taken for empty nor written over: that would lift the day's limits. */
export type StateFile<State> = {
  read(): StateRead<State>;
  write(state: State): StateWrite;
  update(change: (state: State) => State): StateWrite;
};

const HERO_STATE_ERROR = {
  UNREADABLE: 'hero-state-unreadable',
  WRITE_FAILED: 'hero-state-write-failed',
  WORLD_NOT_SELECTED: 'hero-state-world-not-selected',
} as const;

export function createStateFile<State>(
  { fileName, empty, holds }: StateShape<State>,
  pathOf: WorldFilePath,
): StateFile<State> {
  const store = createStrictJsonStore({
    label: `HERO ${fileName}`,
    initial: empty,
    // The shape's test decides what counts as content: a value that fails it is handed to the
    // store as null.
    parse: (value) => (holds(value) ? value : null),
  });
  const failure = (error: HeroStateError) => ({ ok: false, error }) as const;

  function update(change: (state: State) => State): StateWrite {
    // The path is asked for on each call, so a change of world counts from the next call on.
    const path = pathOf(fileName);
    if (!path) return failure(HERO_STATE_ERROR.WORLD_NOT_SELECTED);
    const answer = store.update(path, change);
    if (answer.ok) return { ok: true };
    return failure(answer.failure === 'unreadable' ? HERO_STATE_ERROR.UNREADABLE : HERO_STATE_ERROR.WRITE_FAILED);
  }

  return {
    update,
    // The new state is tested before the store is touched. The change then ignores what the file
    // held, yet a write can still answer with the unreadable error, because it runs as an update.
    write: (state) => (holds(state) ? update(() => state) : failure(HERO_STATE_ERROR.WRITE_FAILED)),
    read() {
      const path = pathOf(fileName);
      if (!path) return failure(HERO_STATE_ERROR.WORLD_NOT_SELECTED);
      const answer = store.read(path);
      return answer.ok ? { ok: true, state: answer.content } : failure(HERO_STATE_ERROR.UNREADABLE);
    },
  };
}
