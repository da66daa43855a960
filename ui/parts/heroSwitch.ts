import type { HeroOverview } from '../../src/control/hero/heroAnswers.ts';
import type { Page } from '../shell/page.ts';
import { unlessRefused } from './fields.ts';

const MODULE_UNSUPPORTED_REFUSAL = 'shared-operational-state-module-unsupported';

/** The dashboard and the Hero screen share this, so that both know whether the switch may be turned on. */
export type HeroSwitch = {
  /** Null until it was read, and after a read that failed. */
  overview(): HeroOverview | null;
  /** Only the newest read counts. */
  load(): Promise<void>;
  toggle(): Promise<void>;
};

export function createHeroSwitch({
  commands,
  status,
  runCommand,
}: Pick<Page, 'commands' | 'status' | 'runCommand'>): HeroSwitch {
  let overview: HeroOverview | null = null;
  let newestLoad = 0;

  return {
    overview: () => overview,
    load,
    async toggle() {
      await runCommand('hero.toggle');
      await load();
      status.redraw();
    },
  };

  async function load(): Promise<void> {
    const thisLoad = ++newestLoad;
    const answer = await commands.getHeroOverview().then(unlessRefused, () => null);
    if (thisLoad === newestLoad) overview = answer;
  }
}

/** Whether the workspace's server is too old to know the hero; then his switch can only be turned off. */
export function isHeroUnsupported(overview: HeroOverview | null, refusalReason: string | null): boolean {
  return (
    refusalReason === MODULE_UNSUPPORTED_REFUSAL ||
    (overview?.sharedControlActive === true && overview.serverSupportsModule === false)
  );
}
