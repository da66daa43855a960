/*
 * Decides whether the hero should raid an oasis and hands a promising raid to a simulator cycle.
 * The task reads the stored state first, then the hero. A hero that wasn't read, or is away, gets
 * a decision without his details; one at home goes on to `decideForHero`, which ranks everything,
 * renews the stale counts that matter, and ranks again. Hovering renews the same `state` object
 * that the second ranking reads, so that order must stay. Each path ends in a journal function
 * that stores the result.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { type DecisionInput, decideOasisRaid } from '../decision/decideOasisRaid.ts';
import { DECISION_CODE, SIM_RUNS_PER_CYCLE } from '../decision/decisionCodes.ts';
import { lastRejectionMs } from '../decision/rejectionMemory.ts';
import { homeAfterRead, homeFromStoredRead } from '../heroPage/heroHome.ts';
import { type HeroPageRead, type HeroReadResult, readHero } from '../heroPage/readHero.ts';
import { type FreshReadState, readState } from '../oases/freshReadState.ts';
import { freshOasesOnly } from '../oases/oasisStaleness.ts';
import { homeScanProgress } from '../oases/scanProgress.ts';
import { type DecisionState, VERDICT } from '../state/decisionState.ts';
import type { OasisRecord } from '../state/oasesState.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { SimulationCandidate } from '../state/simulatorCycle.ts';
import { PENDING_TTL_MS } from '../timing/heroTiming.ts';
import { timeOf } from '../timing/isoTime.ts';
import { rankedOases, refreshTargets, staleTargets } from './decisionHover.ts';
import { type HeroNews, planSimulatorCheck, recordDecision, stopDecision } from './decisionJournal.ts';
import { DECISION_TASK_CODE, type DecisionTaskInputs, type DecisionTaskResult } from './decisionTaskTypes.ts';

/**
 * Passed as the freshness result when hovering left the page in doubt, so that the decision is
 * refused for that reason.
 */
const FAILED_READ = { ok: false, code: DECISION_CODE.OASIS_FRESHNESS_FAILED } as const;

/** Reads the hero and ranks the oases; a raid that the model would send is left to the game's simulator. */
export async function runOasisDecisionTask(inputs: DecisionTaskInputs): Promise<DecisionTaskResult> {
  const state = readState(inputs.store);
  if (!state) return stopDecision(inputs, { code: DECISION_TASK_CODE.STATE_UNREADABLE, phase: 'state' });

  const read = await readHero({ ...inputs, readWhenAway: inputs.readHeroWhenAway, reuse: inputs.reuseHero });
  // Nothing was learned of the hero here, so no news is passed on.
  if (read.kind === 'stopped') return stopDecision(inputs, { code: read.stopped, phase: read.phase });
  const news = newsOf(read, state.decisionState, inputs);
  // A read tells whether he is away; without one only the hint is left.
  const isAway = read.kind === 'read' ? read.away : read.awayHint;
  if (read.kind === 'read' && !isAway) return decideForHero(inputs, state, news, read);
  return recordDecision(inputs, state, news, decide(inputs, state, { awayHint: isAway }));
}

async function decideForHero(
  inputs: DecisionTaskInputs,
  state: FreshReadState,
  news: HeroNews,
  { heroState, heroDetails, homeVillage: home, reused }: HeroPageRead,
): Promise<DecisionTaskResult> {
  const { hoverSource, animalsStaleHours: staleHours, now } = inputs;
  const hero = { heroState, heroDetails, homeVillage: home };
  // A function and not a value, because time passes while hovering and the age of a count has to
  // be judged anew.
  const staleness = () => ({ nowMs: now(), staleHours });
  const record = (decision: OasisDecision) => recordDecision(inputs, state, news, decision);

  // Ranks with the stale counts included, just to see which of them are worth a hover. This result
  // is never recorded itself.
  const full = decide(inputs, state, hero);
  // If not even the stale counts yield a raid, or no home is known, hovering is pointless. The
  // recorded decision is still made on trusted counts.
  if (!home || full.verdict !== VERDICT.WOULD_SEND) return record(decideOnTrusted());

  const targets = staleTargets(full, state.oasesState.oases, staleness());
  const hover = targets.length > 0 ? await refreshTargets(inputs, { state, home, targets }) : null;
  if (hover?.stop) return stopDecision(inputs, hover.stop, news);
  // An unsafe page and a hover record can occur together, so the record is kept even when the
  // decision is refused. Without a record no key is added.
  const decision = {
    ...decideOnTrusted(hover?.isUnsafe ? FAILED_READ : null),
    ...(hover?.record && { hoverRefresh: hover.record }),
  };
  // A raid may be wanted and still have no candidate, for example when the stored entries lack
  // animals. It is then recorded like any other decision.
  const candidates = decision.verdict === VERDICT.WOULD_SEND ? candidatesOf(inputs, state, decision) : [];
  if (candidates.length === 0) return record(decision);

  const { decidedAt } = decision;
  // A read that is used again has aged already.
  const readMs = reused ? Math.min(now(), timeOf(heroState.observedAt) ?? now()) : now();
  // The expiry counts from the read of the hero, not from the decision. In the tests a read at
  // 12:00 that is used again at 12:02 makes a plan that ends at 12:10. A time in the future is
  // capped at now, and one that can't be parsed falls back to now.
  return planSimulatorCheck(inputs, news, decision, {
    cycleId: decidedAt,
    decidedAt,
    expiresAt: toIso(readMs + PENDING_TTL_MS),
    homeVillageId: home.id,
    hero: { heroState, heroDetails },
    candidates,
    runsUsed: 0,
    resimulated: false,
    lastRun: null,
  });

  /**
   * Where nothing can hover, no count ever gets fresh again, so the stale ones are ranked too: the send reads its tile
   * anew, and leaves only on the very animals that were simulated.
   */
  function decideOnTrusted(fresh: DecisionInput['fresh'] = null): OasisDecision {
    // Taken from `state` at each call, so a call after the hover sees the renewed counts.
    const { oases } = state.oasesState;
    return decide(inputs, state, {
      ...hero,
      fresh,
      oases: hoverSource.canHover ? freshOasesOnly(oases, staleness()) : oases,
    });
  }
}

function decide(
  { mode, oasisSettings: settings, combat, autoDodge, now }: DecisionTaskInputs,
  { oasesState, discovery, runs, decisionState }: FreshReadState,
  known: Partial<DecisionInput>,
): OasisDecision {
  // `known` is spread last and overrides the defaults above it, the oases included. What it
  // doesn't name stays null, so a decision without hero details is made on an unknown hero.
  return decideOasisRaid({
    mode,
    settings,
    combat,
    runs,
    now: now(),
    autoDodge: autoDodge(),
    oases: oasesState.oases,
    world: discovery.world,
    simulatorRuns: decisionState.simulatorRuns,
    heroState: null,
    heroDetails: null,
    homeVillage: null,
    homeScan: known.homeVillage ? homeScanProgress(discovery, known.homeVillage) : null,
    ...known,
  });
}

function newsOf(
  read: Exclude<HeroReadResult, { kind: 'stopped' }>,
  stored: DecisionState,
  { villages }: DecisionTaskInputs,
): HeroNews {
  // A fresh or reused read supplies the home and the read itself. Of a hero who is away the inputs
  // are left out, not set to null, so the stored ones survive the merge. Only a page opened in
  // this task counts as proven.
  if (read.kind === 'read') {
    const { heroRead, heroState, heroDetails, away, reused } = read;
    const home = homeAfterRead(read, stored, villages);
    const entries = { home, heroRead, ...(!away && { heroInputs: { heroState, heroDetails } }) };
    return { entries, pageProven: !reused };
  }
  // Without a read, an away hint lets the home be taken from the stored state. An unproven read
  // moves only the time of the attempt and keeps the rest of the last read.
  const entries = {
    ...(read.awayHint && { home: homeFromStoredRead(stored, villages) }),
    ...(read.kind === 'unproven' && { heroRead: { ...stored.heroRead, attemptedAt: read.attemptedAt } }),
  };
  return { entries, pageProven: false };
}

/** The best that the game would not reject again; then those whose last try is longest ago. */
function candidatesOf(
  { oasisSettings: settings, now }: DecisionTaskInputs,
  { oasesState, decisionState: { simulatorRuns = [] } }: FreshReadState,
  decision: OasisDecision,
): SimulationCandidate[] {
  // Whether an earlier rejection still counts is judged by the settings, the time and the hero of
  // this decision.
  const limits = { settings, now: now(), heroState: decision.hero };
  const rejectedMs = (entry: OasisRecord) => lastRejectionMs(simulatorRuns, entry, limits);
  // The sort is stable, so oases with equal rejection times keep their rank. In the tests, herds 2
  // to 6 with 2, 3 and 4 rejected give 5, 6, 2.
  return rankedOases(decision, oasesState.oases)
    .toSorted((one, other) => rejectedMs(one.entry) - rejectedMs(other.entry))
    .flatMap(({ row, entry: { mapId, x, y, animals, animalsAt } }) => {
      const model = { lossPoints: row.expectedHealthLossPoints, rewardTotal: row.rewardTotal, score: row.score };
      // An oasis without animal counts can't be simulated. It is dropped before the cut, so it
      // takes no candidate's place.
      return animals ? [{ mapId, x, y, animals, animalsAt, model }] : [];
    })
    .slice(0, SIM_RUNS_PER_CYCLE);
}
