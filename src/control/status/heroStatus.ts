/*
 * Shows the hero module's own summary together with its switch. The switch is read apart from the
 * summary, so enabled is right even when there is no summary and the fixed empty values stand in.
 */
import type { DashboardSummary, DecisionWait } from '../../modules/hero/overviews/overviewTypes.ts';
import type { StatusSection } from './createStatusSnapshot.ts';

/** Its times are ISO texts. */
export type HeroSection = Omit<DashboardSummary, OnlyWithSummary> & {
  enabled: boolean;
  summaryAvailable: boolean;
  lastDecision?: NonNullable<DashboardSummary['lastDecision']>;
  minHealthPercent?: number;
  decisionWait?: DecisionWait | null;
  dayResetAt?: string;
};

/**
 * These four keys are optional in the section because NO_HERO_SUMMARY leaves them out instead of
 * setting them to null.
 */
type OnlyWithSummary = 'lastDecision' | 'minHealthPercent' | 'decisionWait' | 'dayResetAt';

export type HeroStatusSources = { isHeroEnabled: () => boolean; getHeroSummary: () => DashboardSummary | null };

const NO_HERO_SUMMARY: Omit<HeroSection, 'enabled'> = {
  summaryAvailable: false,
  status: null,
  statusSource: null,
  statusObservedAt: null,
  healthPercent: null,
  healthObservedAt: null,
  away: null,
  lastSend: null,
  nextDecisionAt: null,
  pauseReason: null,
  resumeAt: null,
};

export function createHeroStatus({ isHeroEnabled, getHeroSummary }: HeroStatusSources): StatusSection<'hero'> {
  return () => {
    const enabled = isHeroEnabled();
    const summary = getHeroSummary();
    if (!summary) return { enabled, ...NO_HERO_SUMMARY };
    // The clone keeps later changes to the summary out of a snapshot already handed on. An empty
    // lastDecision is dropped as a key, not passed on as null.
    const { lastDecision, ...others } = structuredClone(summary);
    return { enabled, summaryAvailable: true, ...others, ...(lastDecision && { lastDecision }) };
  };
}
