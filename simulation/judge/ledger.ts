/*
 * Reads a run's ledger and answers the judges' questions about it: entries of one kind, changes by
 * name, and states as spans of time. Everything is derived from the one list of lines, which is
 * expected in order of time and is not altered.
 */
import { readFileSync } from 'node:fs';
import type { LedgerEntry } from '../../world/ledger.ts';
import type { Changes, State } from '../record.ts';
import type { Span } from './spans.ts';

/** The lines of one run, as the judge asks for them. */
export type RunLedger = ReturnType<typeof openLedger>;

/** Gold limits go by this machine's calendar. */
export const dayOf = (at: number): string => new Date(at).toDateString();

/**
 * The filter drops empty lines, such as the one after the final line break, which JSON.parse would
 * reject.
 */
export const readLines = (file: string): LedgerEntry[] =>
  readFileSync(file, 'utf8')
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line));

export function openLedger(lines: readonly LedgerEntry[]) {
  const [terms] = changes('play began');
  const [ending] = changes('play ended');
  // Judging needs both terms and end, so a run that broke off is refused here.
  if (!terms || !ending) throw new Error('The ledger is not that of a whole run.');
  const play: Span = { from: terms.at, to: ending.at };

  return {
    terms,
    ending,
    play,
    changes,
    spans,
    presses: lines.filter((line) => line.kind === 'press'),
    hand: lines.filter((line) => line.kind === 'hand'),
    pages: lines.filter((line) => line.kind === 'request').filter(({ status }) => status === 200),
  };

  function changes<Name extends keyof Changes>(name: Name): (Changes[Name] & { at: number })[] {
    return lines.flatMap((line) =>
      line.kind === 'change' && line.change === name ? { ...(line.facts as Changes[Name]), at: line.at } : [],
    );
  }

  /** Without a name, those of everybody; what has not ended lasts until the play's end. */
  function spans(state: State['state'], of?: State['of']): (Span & Pick<State, 'of'>)[] {
    // The filter makes a fresh list, so ends can be taken out of it below.
    const ends = changes('state ended').filter((end) => end.state === state);
    return changes('state began')
      .filter((began) => began.state === state && (of === undefined || began.of === of))
      .map((began) => {
        const place = ends.findIndex((end) => end.of === began.of);
        // Each end is used once. If a state begins at 1 and 5 and ends at 3 and 8, the first
        // beginning takes 3 and the second is left with 8.
        const [end] = place < 0 ? [] : ends.splice(place, 1);
        return { of: began.of, from: began.at, to: end?.at ?? play.to };
      });
  }
}
