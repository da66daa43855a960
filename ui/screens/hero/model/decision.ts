/*
 * Turns the hero overview into display texts for the hero card, the last decision and the recent
 * runs. Each of the three entry functions accepts a null overview and unwraps its part through
 * contentOf, so missing data gives a placeholder, a null note or no rows instead of an error.
 * Texts go into values and notes, and the raw codes behind them travel in codes under the same
 * names.
 */
import type { HeroDecisionSettings, HeroOverview } from '../../../../src/control/hero/heroAnswers.ts';
import type { ShownRun } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { OasisDecision } from '../../../../src/modules/hero/state/oasisDecision.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { joinFacts, NOT_AVAILABLE } from '../../../parts/format.ts';
import { switchWord } from '../../../parts/moduleSwitch.ts';
import {
  contentOf,
  findAge,
  findCodesText,
  formatHeroAge,
  heroCodesText,
  heroEstimateText,
  type Panel,
  placeText,
  stopText,
  type Told,
  verdictText,
  yesOrNo,
} from './texts.ts';

/**
 * Caps the table; further runs are neither worded nor shown.
 */
const RUNS_SHOWN = 10;

export function projectHeroCard(overview: HeroOverview | null, nowMs: number): Panel {
  const hero = contentOf(overview?.decision.attributes)?.hero;
  // Tests for null and undefined by name, because 0 is a real value: a health of 0 has to read "0
  // %" with its age, not NOT_AVAILABLE.
  const withAge = (value: string | number | null | undefined, unit = '') =>
    value === null || value === undefined ? NOT_AVAILABLE : joinFacts(value + unit, findAge(hero?.observedAt, nowMs));
  return {
    values: {
      CardHealth: withAge(hero?.healthPercent, ' %'),
      CardStrength: withAge(hero?.fightingStrength),
      CardStatus: withAge(hero && translate(`hero.status.${hero.status}`)),
    },
  };
}

/**
 * Without a decision the values made by describeDecision are left out altogether, not filled with
 * placeholders. hasDecision lets the caller tell the two situations apart.
 */
export function projectDecision(overview: HeroOverview | null, nowMs: number): Panel & { hasDecision: boolean } {
  const state = contentOf(overview?.decision.decision);
  // The empty object allows the destructuring when there is no state; both names are undefined
  // then.
  const { lastDecision, lastSend } = state ?? {};
  // If no text comes back for the blockers, the note about the blocked send is dropped too, while
  // their codes are still passed on.
  const reasons = findCodesText(lastSend?.blockers);
  return {
    hasDecision: Boolean(lastDecision),
    values: {
      DecisionTitle: translate(overview?.mode === 'live' ? 'hero.decision.titleLive' : 'hero.decision.title'),
      DecisionSettings: overview && state ? heroSettingsInUseText(overview.decisionSettings) : NOT_AVAILABLE,
      DecisionLastStop: stopText(state?.lastStop, nowMs),
      ...(lastDecision && describeDecision(lastDecision, nowMs)),
    },
    notes: {
      DecisionFarmListNote: lastDecision?.farmListUnproven ? translate('hero.decision.farmListUnproven') : null,
      DecisionSendBlocked:
        reasons && translate('hero.decision.sendBlocked', { reasons, age: formatHeroAge(lastSend?.at, nowMs) }),
    },
    codes: {
      DecisionLastStop: [state?.lastStop?.code],
      DecisionReasons: lastDecision?.reasons,
      DecisionPreferenceReasons: lastDecision?.preferenceReasons,
      DecisionWarnings: lastDecision?.warnings,
      DecisionLiveBlockers: lastDecision?.liveBlockers,
      DecisionLiveGate: lastDecision?.liveGate?.blockers,
      DecisionSendBlocked: lastSend?.blockers,
    },
  };
}

export function projectRuns(overview: HeroOverview | null, nowMs: number): Panel & { rows: Told<string>[] } {
  const runs = contentOf(overview?.decision.lastRuns)?.runs ?? [];
  const rows = runs.slice(0, RUNS_SHOWN).map((run) => ({
    text: heroRunText(run, nowMs),
    codes: [run.reasonCode, ...(run.reasons ?? [])],
  }));
  // The first row stands for the last run, which holds only if the runs arrive newest first. The
  // card reuses the row's text and codes, so it cannot differ from the table.
  const [last] = rows;
  return { rows, values: { CardLastRun: last?.text ?? NOT_AVAILABLE }, codes: { CardLastRun: last?.codes } };
}

function describeDecision(decision: OasisDecision, nowMs: number): Record<string, string> {
  const { target, estimate, simulation, liveGate, reasonDetails } = decision;
  // This and the next two texts are worked out even if their source is missing, and are used below
  // only after a check for it. Without that check a missing simulation would read as rejected by
  // the game, and a missing target as not fresh.
  const gameCheck = simulation?.approved ? 'hero.decision.gameApproved' : 'hero.decision.gameRejected';
  const freshRead = target?.fresh ? formatHeroAge(target.animalsAt, nowMs) : translate('hero.decision.notFresh');
  const gate = liveGate?.allowed ? translate('hero.decision.liveGateAllowed') : heroCodesText(liveGate?.blockers);
  // During the stage 'simulating' the verdict gives way to a text that says so. The margin is
  // rounded to two decimals, 1.23456 to 1.23; a missing one skips the rounding, which would turn
  // undefined into NaN.
  return {
    DecisionVerdict:
      decision.stage === 'simulating' ? translate('hero.decision.simulating') : verdictText(decision.verdict),
    DecisionGameCheck: simulation ? translate(gameCheck) : NOT_AVAILABLE,
    DecisionTarget: placeText(target),
    DecisionDecided: formatHeroAge(decision.decidedAt, nowMs),
    DecisionReasons: heroCodesText(decision.reasons, reasonDetails),
    DecisionPreferenceReasons: heroCodesText(decision.preferenceReasons, reasonDetails),
    DecisionWarnings: heroCodesText(decision.warnings, decision.warningDetails),
    DecisionLiveBlockers: heroCodesText(decision.liveBlockers),
    DecisionLiveGate: liveGate ? gate : NOT_AVAILABLE,
    DecisionLoss: heroEstimateText(estimate?.expectedHealthLossPoints),
    DecisionHealthAfter: heroEstimateText(estimate?.healthAfter, ' %'),
    DecisionMargin: heroEstimateText(estimate?.margin && Math.round(estimate.margin * 100) / 100),
    DecisionReward: heroEstimateText(estimate?.rewardTotal),
    DecisionFresh: target ? freshRead : NOT_AVAILABLE,
    DecisionMapIdProven: yesOrNo(decision.world?.mapIdProven),
  };
}

function heroSettingsInUseText(settings: HeroDecisionSettings): string {
  // The numbers go into the sentence as they are; the switch has to be put into a word first.
  return translate('hero.decision.settingsValue', {
    minHealth: settings.minHealthPercent,
    maxLoss: settings.maxPredictedLossPoints,
    minAfter: settings.minHealthAfterPercent,
    margin: settings.minWinMargin,
    sends: settings.maxSendsPerDay,
    dodge: switchWord(settings.avoidAutoDodgeWindows),
  });
}

function heroRunText(run: ShownRun, nowMs: number): string {
  // Only an explicit false marks a sent run as unverified. If verified is missing, the outcome
  // stays 'sent'.
  const outcome = run.outcome === 'sent' && run.verified === false ? 'sent-unverified' : run.outcome;
  // The age counts from the furthest step that has a time: sent, else attempted, else decided. A
  // run that was never sent therefore still shows an age.
  return joinFacts(
    formatHeroAge(run.sentAt || run.attemptedAt || run.decidedAt, nowMs),
    findCodeText('hero.runs.outcome.', outcome) ?? NOT_AVAILABLE,
    placeText(run),
    verdictText(run.verdict),
    run.reasonCode && findCodesText([run.reasonCode]),
    heroCodesText(run.reasons, run.reasonDetails),
    translate('hero.runs.estimate', {
      loss: heroEstimateText(run.predicted?.lossPct),
      reward: heroEstimateText(run.predicted?.rewardTotal),
    }),
  );
}
