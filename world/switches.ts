/*
 * Holds one state per switch for how pages are to look, and lets a caller change it for good,
 * after a delay, or for a number of pages. A patch is checked against the table, then goes into
 * the lasting states or onto a list of passing patches. Reading lays the passing patches that
 * count over a copy of the lasting states. Passing patches age only through turnPage, so it has to
 * be called once for each document written.
 */
import { schedule } from './model/time.ts';
import type { World } from './model/types.ts';
import { buildingStates, trainingStates } from './pages/buildings/states.ts';
import { farmListStates } from './pages/farmLists/states.ts';
import { frameStates } from './pages/frame/states.ts';
import { lobbyStates, loginStates } from './pages/gate/states.ts';
import { adventureStates, heroStates } from './pages/hero/states.ts';
import { mapStates, tileDialogStates } from './pages/map/states.ts';
import { exchangeStates, marketStates, offerStates, sendResourcesStates } from './pages/market/states.ts';
import { profileStates } from './pages/profile/states.ts';
import { rallyPointStates } from './pages/rallyPoint/states.ts';
import { simulatorStates } from './pages/simulator/states.ts';
import { statisticsStates } from './pages/statistics/states.ts';
import { queueStates, villageStates } from './pages/villages/states.ts';

/** Every switch of every page family with its states, the plain one first. */
export const SWITCHES = {
  lobby: lobbyStates,
  login: loginStates,
  frame: frameStates,
  village: villageStates,
  queue: queueStates,
  statistics: statisticsStates,
  profile: profileStates,
  building: buildingStates,
  training: trainingStates,
  market: marketStates,
  sendResources: sendResourcesStates,
  offers: offerStates,
  exchange: exchangeStates,
  rallyPoint: rallyPointStates,
  farmList: farmListStates,
  simulator: simulatorStates,
  hero: heroStates,
  adventures: adventureStates,
  map: mapStates,
  tileDialog: tileDialogStates,
} as const;

type Table = typeof SWITCHES;
/**
 * Turns the list of a switch into the union of its entries: a list of 'a' and 'b' gives 'a' | 'b'.
 */
type StatesOf<T> = { readonly [S in keyof T]: T[S] extends readonly (infer State)[] ? State : never };
export type States = { readonly [F in keyof Table]: StatesOf<Table[F]> };
export type StatePatch = { readonly [F in keyof Table]?: Partial<StatesOf<Table[F]>> };
/** After some time, or only for the next page or pages that are loaded. */
export type SwitchTime = { afterMs?: number; pages?: number };

export type Switches = {
  set(patch: StatePatch, when?: SwitchTime): void;
  /** What holds for the page that is open, or for the next one. */
  states(page?: 'open' | 'next'): States;
  /** A document was written: states kept for some pages come and go. */
  turnPage(): void;
  /** Called after every change, with what of it holds for open pages too. Answers the way to stop that. */
  onChange(listener: (patch: StatePatch) => void): () => void;
};

/**
 * The patch was set `turned` documents ago; at 0 no page has shown it yet.
 */
type Passing = { patch: StatePatch; pages: number; turned: number };

export function createSwitches(world: World): Switches {
  const lasting = plainStates();
  let passing: Passing[] = [];
  const listeners = new Set<(patch: StatePatch) => void>();

  const set = (patch: StatePatch, { afterMs, pages }: SwitchTime = {}): void => {
    check(patch);
    // The patch is already checked here, so a misspelt one throws at the call and not when its
    // time comes. Its pages are counted only once the delay is over.
    if (afterMs) {
      schedule(world, world.now + afterMs, () => set(patch, pages ? { pages } : {}));
      return;
    }
    if (pages) passing.push({ patch, pages, turned: 0 });
    else apply(patch, lasting);
    world.note('switched', { states: patch, ...(pages && { pages }) });
    // A patch for coming pages leaves the open ones as they are, so listeners get an empty one.
    for (const listener of listeners) listener(pages ? {} : patch);
  };

  return {
    set,
    states(page = 'open') {
      // A copy, because apply writes into its target and passing patches must not stick.
      const states = structuredClone(lasting);
      for (const { patch, turned, pages } of passing) {
        // With pages 2, a fresh patch has turned 0: the open page gets nth 0 and stays as it was,
        // the next gets 1 and shows it. Where two passing patches set the same switch, the later
        // one wins.
        const nth = page === 'next' ? turned + 1 : turned;
        if (nth >= 1 && nth <= pages) apply(patch, states);
      }
      return states;
    },
    turnPage() {
      for (const entry of passing) entry.turned += 1;
      // With pages 1, the first turn keeps the entry for the page now open and the second drops
      // it.
      passing = passing.filter(({ turned, pages }) => turned <= pages);
    },
    onChange(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

function plainStates(): States {
  const plainOf = (family: object) =>
    Object.fromEntries(Object.entries(family).map(([name, [plain]]) => [name, plain]));
  return Object.assign({}, ...Object.entries(SWITCHES).map(([name, family]) => ({ [name]: plainOf(family) })));
}

function apply(patch: StatePatch, states: States): void {
  for (const [family, changed] of Object.entries(patch)) Object.assign(Reflect.get(states, family), changed);
}

/** A scenario is written by hand: it gets told what it misspelt. */
function check(patch: StatePatch): void {
  const table: Readonly<Record<string, Readonly<Record<string, readonly string[]>>>> = SWITCHES;
  for (const [family, changed] of Object.entries(patch)) {
    for (const [name, state] of Object.entries(changed)) {
      // An unknown family or switch gives undefined and fails like an unknown state, only without
      // the list of known ones.
      const known = table[family]?.[name];
      if (!known?.includes(state)) {
        throw new Error(`No state "${state}" of "${family}.${name}"${known ? `: it knows ${known.join(', ')}` : ''}`);
      }
    }
  }
}
