import type { NextWake } from '../../src/control/status/nextWake.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import { MARKET_OFF } from './market.ts';
import { npcSection } from './npcExchange.ts';
import type { PreviewVillage } from './villages.ts';

const MINUTE = 60_000;

/** What the modules would tell of themselves on an ordinary day. */
export function moduleSections(
  villages: readonly PreviewVillage[],
  now: number,
): Pick<StatusSnapshot, 'military' | 'market' | 'npcExchange'> {
  const home = villages[0]?.id ?? null;
  const wake = (minutes: number, reason: string, more: Partial<NextWake> = {}): NextWake => ({
    at: now + minutes * MINUTE,
    reason,
    villageId: home,
    buildingType: null,
    ...more,
  });
  return {
    military: { enabled: true, nextWake: wake(22, 'visit', { buildingType: 'stable', visitReason: 'resources' }) },
    market: MARKET_OFF,
    npcExchange: npcSection(villages, now),
  };
}

/** Turns the module's switch, as a back end would. */
export function switchModule<Status extends StatusSnapshot>(status: Status, command: string): Status {
  const module = (['build', 'military', 'hero', 'autoDodge'] as const).find((name) => command === `${name}.toggle`);
  const section = module && status[module];
  if (section) return Object.assign({}, status, { [module]: { ...section, enabled: !section.enabled } });
  if (command !== 'npcExchange.auto.toggle') return status;
  const { automatic } = status.npcExchange;
  return Object.assign({}, status, {
    npcExchange: { ...status.npcExchange, automatic: { ...automatic, autoEnabled: !automatic.autoEnabled } },
  });
}
