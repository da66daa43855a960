/*
 * Judges whether the bot kept working: villages building, queues filled, each kind of deed done at
 * least once, and no module silent for too long. Times in which the bot could not or should not
 * act are cut out first, namely faults, the breaks of the module concerned and, for building,
 * waits for the owner. What remains is compared with a limit or merely told. Spans come from the
 * ledger, and the raids on farms are counted by the same rule as in the judgement of harm.
 */
import type { LongBreakModule } from '../../src/config/longBreak.ts';
import { HOUR, MINUTE } from '../../test/rig/rig.ts';
import { isAt } from '../../world/model/map.ts';
import { HERO } from '../../world/model/units.ts';
import { type Figure, never } from './figure.ts';
import { farmRaids } from './harm.ts';
import type { RunLedger } from './ledger.ts';
import { lengthOf, type Span, touches, without } from './spans.ts';

export const IDLEST_VILLAGE = 'the same, of the idlest village';

const IDLE_PERCENT = 3;
/** So long before its end a queue could have been filled, or it is not the bot's doing. */
const RICH_FOR_MS = 30 * MINUTE;
/** A visit that a fault has swallowed is made up for at the worker's regular interval. */
const NEXT_TRY_MS = 90 * MINUTE;

/** Whether the bot does what it is there for, and keeps at it. */
export function judgeWork(ledger: RunLedger): Figure[] {
  // A dry queue counts only if there were resources for at least 30 minutes, and if no fault or
  // military break touched the 90 minutes before. A fault from 11:00 to 11:01 thus excuses a queue
  // that runs dry at 12:00.
  const dry = ledger
    .changes('queue ran dry')
    .filter(({ richForMs }) => richForMs >= RICH_FOR_MS)
    .filter(({ at }) => !touches({ from: at - NEXT_TRY_MS, to: at }, awayTimes(ledger, 'military')));
  return [
    ...judgeIdleness(ledger),
    never('training queues that ran dry with enough resources', dry),
    ...countDeeds(ledger),
    { name: 'faults', value: ledger.spans('fault').length },
    ...judgeSilences(ledger),
  ];
}

/**
 * Faults stop every module, while a break excuses only the module it belongs to. Without a module,
 * faults alone are taken.
 */
function awayTimes({ spans }: RunLedger, module?: LongBreakModule): Span[] {
  return [...spans('fault'), ...(module ? spans('break', module) : [])];
}

/** The times in which a village could have built, less those in which it waited for its owner to remove a task. */
function idleTimes(ledger: RunLedger, state: 'idle' | 'second lane idle', village: number) {
  // Waiting begins with the press that led to the task and ends with its removal.
  const halts = ledger
    .changes('task removed by force')
    .filter((removal) => removal.village === village)
    .map(({ pressedAt, at }) => ({ from: pressedAt, to: at }));
  const idle = without(ledger.spans(state, village), [...awayTimes(ledger, 'build'), ...halts]);
  return idle.map((span) => ({ village, ...span }));
}

function judgeIdleness(ledger: RunLedger): Figure[] {
  const { villages } = ledger.terms;
  // The share is taken of the time in which building was possible at all, not of the whole play.
  const workingMs = lengthOf(without([ledger.play], awayTimes(ledger, 'build')));
  const percentOf = (idle: readonly Span[]) => (100 * lengthOf(idle)) / workingMs;
  const longestFirst = (one: readonly Span[], other: readonly Span[]) => lengthOf(other) - lengthOf(one);
  // Sorted with the most idle village first, which is the one picked out below.
  const idle = villages.map(({ id }) => idleTimes(ledger, 'idle', id)).sort(longestFirst);
  const secondLanes = villages.flatMap(({ id }) => idleTimes(ledger, 'second lane idle', id));
  const [worst = []] = idle;
  const removals = ledger.changes('task removed by force');
  // The press is blamed on a fault if one touches the minute that follows it.
  const isAtAFault = ({ pressedAt }: { pressedAt: number }) =>
    touches({ from: pressedAt, to: pressedAt + MINUTE }, ledger.spans('fault'));
  return [
    {
      name: 'time idle with an affordable task, of all villages',
      value: percentOf(idle.flat()) / idle.length,
      unit: '%',
    },
    {
      name: IDLEST_VILLAGE,
      value: percentOf(worst),
      unit: '%',
      atMost: IDLE_PERCENT,
      cases: worst.toSorted((one, other) => longestFirst([one], [other])),
    },
    {
      name: "time in which a Roman village's second lane stood idle",
      value: percentOf(secondLanes) / idle.length,
      unit: '%',
    },
    {
      name: 'tasks removed by force, after a fault had swallowed their press',
      value: removals.filter(isAtAFault).length,
    },
    never(
      'tasks removed by force, without a fault',
      removals.filter((removal) => !isAtAFault(removal)),
    ),
  ];
}

/**
 * A deed that never happened fails its figure, since each needs at least one. This finds a module
 * that is switched on and yet does nothing.
 */
function countDeeds(ledger: RunLedger): Figure[] {
  const { changes, terms } = ledger;
  // Movements without a village of origin are not the bot's deeds.
  const journeys = changes('troops set out').filter(({ village }) => village !== null);
  const spends = changes('gold spent');
  const deeds = {
    'farm raids': farmRaids(ledger),
    'constructions ordered': changes('construction ordered'),
    ...(terms.canFinish && { 'finishes for gold': spends.filter((spend) => spend.for === 'finished constructions') }),
    'training orders': changes('training ordered'),
    "the hero's raids": journeys.filter(
      ({ kind, troops, to }) => kind === 'raid' && troops[HERO] && !isAt(to, terms.refuge),
    ),
    "the hero's adventures": journeys.filter(({ kind }) => kind === 'adventure'),
    dodges: journeys.filter(({ to }) => isAt(to, terms.refuge)),
    'exchanges for gold': spends.filter((spend) => spend.for === 'exchanged resources'),
    deliveries: changes('merchants set out'),
    offers: changes('goods offered'),
  };
  return Object.entries(deeds).map(([name, { length }]) => ({ name, value: length, atLeast: 1 }));
}

/** A module that a fault has stopped for good is silent for longer than its own intervals allow. */
function judgeSilences(ledger: RunLedger): Figure[] {
  const { pages, play } = ledger;
  const visits = (address: RegExp) => pages.filter((page) => address.test(page.address));
  // Turns moments into the gaps around them, with the play's beginning and end as outer bounds. A
  // look at hour 2 of 5 gives gaps of 2 and 3 hours; no look at all gives a single gap of 5, so
  // total silence is measured too.
  const between = (signs: readonly { at: number }[]): Span[] => {
    const times = [play.from, ...signs.map(({ at }) => at).filter((at) => at > play.from), play.to];
    return times.slice(1).map((to, place) => ({ from: times[place] ?? to, to }));
  };
  // Each row names the sign of life, its gaps, the module whose breaks are excused, and the most
  // hours allowed. The last row has no visits to go by: there the spans of the state itself are
  // the waits.
  const silences: [name: string, Span[], LongBreakModule | undefined, hours: number][] = [
    ['a look at the farm lists', between(visits(/\btt=99\b/)), 'farm', 4.5],
    ['a look at the barracks', between(visits(/\bgid=19\b/)), 'military', 9],
    ["a look at the hero's page", between(visits(/^\/hero/)), 'hero', 13],
    ['a look at the offers', between(visits(/\bt=2\b/)), 'market', 8],
    ['an exchange that was due', ledger.spans('crop to spare'), undefined, 3],
  ];
  return silences.map(([name, spans, module, hours]) => {
    const away = awayTimes(ledger, module);
    // The longest is chosen by the time left after faults and breaks are cut out. A gap of 6 hours
    // with a break of 3 therefore ranks behind one of 4 without any. The case shown keeps the
    // uncut from and to.
    const [longest] = spans
      .map((span) => ({ ...span, ms: lengthOf(without([span], away)) }))
      .sort((one, other) => other.ms - one.ms);
    // Without any span the wait is 0 and the figure passes.
    const value = (longest?.ms ?? 0) / HOUR;
    return { name: `longest wait for ${name}`, value, unit: 'h', atMost: hours, cases: longest ? [longest] : [] };
  });
}
