/*
 * Decides when the next check is due, either by a random interval or by a forecast of the
 * capital's crop. planCheck opens a countdown and, in smart mode, remembers its start, its random
 * draw and a signature of its inputs. replanDuringCountdown compares against that memory: the same
 * signature keeps the plan, a new one yields a proposal that boundReplannedCheck limits. One
 * planner serves one countdown, because previousVisit is fixed when it is created.
 */
import type { Config } from '../../../config/config.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import { resolveCapital } from '../exchange/capital.ts';
import { type IntervalRange, type ValidAutoConfig, validateNpcAutoConfig } from './autoConfig.ts';
import { boundReplannedCheck } from './replanBounds.ts';
import { type CapitalReading, type NpcPreviousVisit, type NpcVisitPlan, planNpcVisit } from './visitForecast.ts';

/**
 * The minutes drawn for a timer plan; null for a smart plan, which has no interval of its own.
 */
export type CheckPlan = NpcVisitPlan & { selectedIntervalMinutes: number | null };

export type CheckPlannerDeps = {
  config: Pick<Config, 'npcExchange' | 'villages'>;
  getVillagesReady: () => boolean;
  readCapital: (villageId: string) => CapitalReading | null;
  random?: () => number;
};

/** The plans of one countdown. */
export type CheckPlanner = {
  planCheck(): CheckPlan;
  /** Null while the plan still holds. */
  replanDuringCountdown(current: CheckPlan): CheckPlan | null;
};

/** What the plans of one smart countdown share. */
type SmartCycle = {
  /**
   * Anchors the latest time this countdown may reach, however often it is planned anew.
   */
  startedAt: number;
  /** One draw for all of them, so that planning anew moves nothing by chance. */
  draw: number;
  /** Changes with whatever a plan rests on. */
  signature: string;
  /**
   * The latest forecast that was known; a proposal without one does not erase it.
   */
  lastForecastAt: number | null;
  /**
   * What the last plan asked for before the bounds were applied, which may differ from the time in
   * force.
   */
  lastProposedAt: number;
};

/**
 * An invalid config still gets a plan, so the loop keeps turning and picks up a corrected config
 * by itself.
 */
const INVALID_CONFIG_RETRY: IntervalRange = { min: 5, max: 5 };

export function createCheckPlanner(deps: CheckPlannerDeps, previousVisit: NpcPreviousVisit | null): CheckPlanner {
  const { config, random = Math.random } = deps;
  let cycle: SmartCycle | null = null;

  return {
    planCheck,
    replanDuringCountdown(current) {
      const { auto } = config.npcExchange;
      const rules = validateNpcAutoConfig(auto);
      if (!rules.success) return null;
      // A mode change starts afresh at once. This also covers a countdown begun under an invalid
      // config: it is marked 'timer', so it is replaced once the config is valid and the mode is
      // 'smart'.
      if (auto.scheduleMode !== current.scheduleMode) return planCheck();
      // A timer countdown has no cycle and therefore stays as drawn, even if its interval range
      // changes meanwhile.
      return cycle && replanSmartCheck(current, rules, cycle);
    },
  };

  function planCheck(): CheckPlan {
    const { auto } = config.npcExchange;
    const rules = validateNpcAutoConfig(auto);
    // Cleared before the early returns, so that a timer plan leaves no older smart cycle behind.
    cycle = null;
    if (!rules.success) return planTimerCheck(INVALID_CONFIG_RETRY);
    if (auto.scheduleMode !== 'smart') return planTimerCheck(rules);

    const draw = random();
    const { signature, ...inputs } = resolveSmartPlanInputs(rules);
    const plan = planNpcVisit({ ...inputs, random: () => draw });
    const { forecastAt: lastForecastAt, nextCheckAt: lastProposedAt } = plan;
    cycle = { startedAt: inputs.nowMs, draw, signature, lastForecastAt, lastProposedAt };
    return { ...plan, selectedIntervalMinutes: null };
  }

  function replanSmartCheck(current: CheckPlan, rules: ValidAutoConfig, before: SmartCycle): CheckPlan | null {
    const { signature, ...inputs } = resolveSmartPlanInputs(rules);
    // The signature holds no clock time, so the mere passing of time never moves a plan.
    if (signature === before.signature) return null;
    const proposal = planNpcVisit({ ...inputs, random: () => before.draw });
    const lastForecastAt = proposal.forecastAt ?? before.lastForecastAt;
    // The memory moves on, but the bounds below still receive the values from before. With the new
    // ones the proposal would be compared with itself, and no postponement could pass.
    cycle = { ...before, signature, lastForecastAt, lastProposedAt: proposal.nextCheckAt };
    const bounded = boundReplannedCheck(proposal, {
      ...before,
      nowMs: inputs.nowMs,
      currentAt: current.nextCheckAt,
      intervalMinMs: rules.min * MINUTE_MS,
      ceilingAt: before.startedAt + inputs.maxIntervalMinutes * MINUTE_MS,
    });
    return { ...bounded, selectedIntervalMinutes: null };
  }

  function resolveSmartPlanInputs(rules: ValidAutoConfig) {
    const { did } = resolveCapital(config.villages, deps.getVillagesReady());
    // Without a resolved capital there is no reading, and the plan falls back to 'no-data'.
    const capitalSnapshot = did === null ? null : deps.readCapital(did);
    const { maxIntervalMinutes } = config.npcExchange.auto.smart;
    const { netCrop, netCropObservedAt } = capitalSnapshot?.production ?? {};
    // A new observation time counts as a change even if the crop is the same. The rules are
    // included, so an edited threshold or interval takes effect in the running countdown.
    const restsOn = [did, capitalSnapshot?.observedAt, netCrop, netCropObservedAt, rules, maxIntervalMinutes];
    const signature = JSON.stringify(restsOn);
    return { nowMs: Date.now(), rules, maxIntervalMinutes, capitalSnapshot, previousVisit, signature };
  }

  function planTimerCheck({ min, max }: IntervalRange): CheckPlan {
    const selectedIntervalMinutes = drawInteger(min, max, random);
    return {
      scheduleMode: 'timer',
      reason: 'timer',
      nextCheckAt: Date.now() + selectedIntervalMinutes * MINUTE_MS,
      selectedIntervalMinutes,
      forecastAt: null,
      basedOnObservedAt: null,
    };
  }
}
