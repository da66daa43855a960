import type { Config } from '../../config/config.ts';
import type { VillageRecord } from '../../config/village.ts';
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { CapitalDiscovery } from './capitalCheck.ts';

export type AppliedCapital =
  | { ok: true; capitalId: string; previousCapitalId: string | null; changed: boolean }
  | { ok: false; reason: 'capital-not-in-village-list' };

/** Reads the capital from the player's profile page; the caller holds the page lock. */
export type DiscoverCapital = (
  page: GamePage,
  options: { knownVillages: readonly VillageRecord[] },
) => Promise<CapitalDiscovery>;

/** The two halves of a capital check during a run: to find the capital, and to mark it. */
export type ProvenCapital = {
  discoverCapitalAgainstLiveVillages(page: GamePage): Promise<CapitalDiscovery>;
  /** Marks it for this run; the next start proves it again and saves it. */
  applyProvenCapital(capitalId: string): AppliedCapital;
};

export type ProvenCapitalDeps = {
  config: Pick<Config, 'villages'>;
  discoverCapital: DiscoverCapital;
  /** Live status' look at the page on screen. */
  observeLoadedPage: (page: GamePage, options: { source: string }) => Promise<unknown>;
  reconcileLatest: () => unknown;
};

const log = createLogger('VILLAGES', '🏰');

export function createProvenCapital({
  config,
  discoverCapital,
  observeLoadedPage,
  reconcileLatest,
}: ProvenCapitalDeps): ProvenCapital {
  return {
    async discoverCapitalAgainstLiveVillages(page) {
      // A village founded since the last look may be the capital.
      try {
        await observeLoadedPage(page, { source: 'capital-check' });
      } catch (error) {
        log.warn(`Sidebar not re-read before the capital check (${safeErrorMessage(error)}).`);
      }
      reconcileLatest();
      return discoverCapital(page, { knownVillages: config.villages });
    },
    applyProvenCapital(capitalId) {
      const { villages } = config;
      if (!villages.some(({ id }) => id === capitalId)) return { ok: false, reason: 'capital-not-in-village-list' };
      const previousCapitalId = villages.find(({ isCapital }) => isCapital)?.id ?? null;
      const changed = previousCapitalId !== capitalId;
      config.villages = markCapital(villages, capitalId);
      const from = changed && previousCapitalId ? ` (changed from ${previousCapitalId})` : '';
      log.info(
        `Capital check: capital is village ${capitalId}${from} — applied to this run; saved on the next bot start`,
      );
      return { ok: true, capitalId, previousCapitalId, changed };
    },
  };
}

export function markCapital(villages: readonly VillageRecord[], capitalId: string): VillageRecord[] {
  return villages.map((village) => ({ ...village, isCapital: village.id === capitalId }));
}
