/*
 * Evaluates the unoccupied oases for display and reduces each result to a few figures under its
 * map id. It gives up with a single reason when there is no hero state or a combat input is
 * unread, as the model would then have nothing to work from. Of the hero gate only the unread
 * inputs are used, so a hero who is away or low on health still gets figures.
 */
import { toTwoDecimals } from '../../../utils/numbers.ts';
import type { HeroStateSnapshot } from '../state/heroSnapshot.ts';
import type { OasesState } from '../state/oasesState.ts';
import type { OasisModel } from '../state/oasisDecision.ts';
import { DECISION_CODE } from './decisionCodes.ts';
import { unreadInputs } from './heroGate.ts';
import { type EvaluationInput, evaluateOasis, evaluationContext, oasisEntries } from './oasisEvaluation.ts';

export type OverviewEvaluation = {
  available: boolean;
  reason: string | null;
  heroObservedAt: string | null;
  byMapId: Record<number, OasisModel>;
};

/**
 * simulatorRuns is left out, so remembered rejections do not show up among the reasons here.
 */
type OverviewInput = Omit<EvaluationInput, 'heroState' | 'simulatorRuns'> & {
  heroState: HeroStateSnapshot | null;
  oases: OasesState['oases'];
};

/** What the model thinks of each oasis for this hero, whatever he is doing now. No decision rests on it. */
export function evaluateOasesForOverview({ heroState, oases, ...input }: OverviewInput): OverviewEvaluation {
  if (!heroState) return unavailable(DECISION_CODE.HERO_PAGE_UNPROVEN);
  const context = evaluationContext({ ...input, heroState });
  // Only the first missing input is reported, even when several are.
  const [unread] = unreadInputs(context.inputs);
  if (unread) return unavailable(unread);

  const models = oasisEntries(oases).map((entry): [number, OasisModel] => {
    const { sim, healthAfter, rewardTotal, reasons, preferenceReasons, reasonDetails } = evaluateOasis(entry, context);
    const loss = sim?.expectedHealthLossPoints ?? null;
    const fight = { loss, healthAfter, margin: sim && toTwoDecimals(sim.margin) };
    return [entry.mapId, { ...fight, reward: rewardTotal, reasons, preferenceReasons, reasonDetails }];
  });
  return { available: true, reason: null, heroObservedAt: heroState.observedAt, byMapId: Object.fromEntries(models) };
}

function unavailable(reason: string): OverviewEvaluation {
  return { available: false, reason, heroObservedAt: null, byMapId: {} };
}
