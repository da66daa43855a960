import type { HeroOverview } from '../../src/control/hero/heroAnswers.ts';

const MODULE_UNSUPPORTED_REFUSAL = 'shared-operational-state-module-unsupported';

/** Whether the workspace's server is too old to know the hero; then his switch can only be turned off. */
export function isHeroUnsupported(overview: HeroOverview | null, refusalReason: string | null): boolean {
  return (
    refusalReason === MODULE_UNSUPPORTED_REFUSAL ||
    (overview?.sharedControlActive === true && overview.serverSupportsModule === false)
  );
}
