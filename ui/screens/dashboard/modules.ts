import type { HeroOverview } from '../../../src/control/hero/heroAnswers.ts';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import type { ModuleFlags } from '../../parts/moduleFlags.ts';
import type { LoadedRecords } from '../../shell/page.ts';

/** What the bot can do by itself, in the order in which it is shown: its name and its card. */
export const MODULES = {
  farm: { name: 'nav.farm', card: 'dashFarmCard' },
  build: { name: 'nav.build', card: 'dashBuildCard' },
  military: { name: 'nav.military', card: 'dashMilitaryCard' },
  hero: { name: 'nav.hero', card: 'dashHeroCard' },
  market: { name: 'nav.market', card: 'dashMarketCard' },
  attackDetection: { name: 'attackProtection.card.protectionTitle', card: 'dashAttackProtectionCard' },
  autoDodge: { name: 'attackProtection.autoDodge.title', card: 'dashAutoDodgeCard' },
  npc: { name: 'nav.npcExchange', card: 'dashNpcCard' },
} as const satisfies Record<string, { name: TextKey; card: string }>;

export type ModuleKey = keyof typeof MODULES;
export const MODULE_KEYS = Object.keys(MODULES) as ModuleKey[];

/** Everything that the dashboard is drawn from. */
export type Moment = {
  status: StatusSnapshot;
  loaded: Pick<LoadedRecords, 'farmSettings' | 'longBreakSettings'>;
  /** Whether the hero really leaves; null until it was read. */
  heroMode: HeroOverview['mode'] | null;
  nowMs: number;
};

/** How many are on; null while any of them is not known. */
export function getDashboardAutomationCount(flags: ModuleFlags): number | null {
  const values = Object.values(flags);
  return values.includes(null) ? null : values.filter(Boolean).length;
}
