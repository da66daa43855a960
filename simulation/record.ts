import type { LongBreakModule } from '../src/config/longBreak.ts';
import type { GoldSpendJournalEntry } from '../src/modules/gold/journalEntry.ts';
import type { Amounts, Movement, Point, Troops, World } from '../world/model/types.ts';
import type { Account } from './account.ts';
import type { FaultKind } from './faults.ts';

/** The changes in the world's ledger by which a run is judged: the game's own, and those that the simulation adds. */
export type Changes = Notes & {
  'troops set out': { movement: number; kind: Movement['kind']; village: number | null; to: Point; troops: Troops };
  'troops arrived': { movement: number };
  'raid fought': { place: Point; wins: boolean; losses: Troops };
  'attack landed': { attack: number; village: number; losses: Troops };
  'construction ordered': { village: number; slot: number; level: number };
  'training ordered': { village: number };
  'unit trained': { village: number };
  'gold spent': { for: 'finished constructions' | 'exchanged resources'; gold: number };
  'merchants set out': { amounts: Amounts };
  'goods offered': object;
  'hero fell': object;
};

export type Notes = {
  /** Everything is on: the terms of the run. */
  'play began': Pick<Account, 'refuge' | 'gold' | 'canFinish'> & {
    villages: { id: number; dodges: boolean }[];
    /** By village and slot, the highest level that was approved. */
    approved: Record<string, Record<string, number>>;
    /** Farm targets that are switched off, or whose last raid cost troops. */
    unsafe: Point[];
  };
  'play ended': { goldLeft: number };
  'state began': State;
  'state ended': State;
  /** A training queue has ended, in a village that could have paid for more for so long. */
  'queue ran dry': { village: number; richForMs: number };
  /** The game never showed what came of a press, so the village has stood still since. */
  'task removed by force': { village: number; pressedAt: number };
  'gold journalled': Pick<GoldSpendJournalEntry, 'id' | 'gold' | 'outcome'>;
  /** Counting the program's lives from 1. */
  'heap weighed': { life: number; megabytes: number };
};

/** Something that lasts a while. */
export type State =
  | { state: 'fault'; of: FaultKind }
  | { state: 'break'; of: LongBreakModule }
  /** Of a village whose next task could begin: with nothing under way, or in the other one of the Romans' two lanes. */
  | { state: 'idle' | 'second lane idle'; of: number }
  /** Of the capital: the next exchange is due, and within the day's limit. */
  | { state: 'crop to spare'; of: number };

export function note<Name extends keyof Notes>(world: World, name: Name, facts: Notes[Name]): void {
  world.note(name, facts);
}
