import type { VillageOverviewAnswer } from '../../../../src/control/villageOverviewCommands.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';

export type VillageOverviewHeaderDescriptor = {
  stateKey: TextKey;
  plusConfirmed: boolean;
  /** "8 / 9"; null while either is unknown. */
  villageSlotsText: string | null;
  observedAt: string | null;
  /** Why there is nothing better to show, in the back end's own word. */
  reason: string | null;
};

const STATE_KEYS = {
  loading: 'villageOverview.state.loading',
  ready: 'villageOverview.state.ready',
  partial: 'villageOverview.state.partial',
  'plus-not-confirmed': 'villageOverview.state.plusNotConfirmed',
  unavailable: 'villageOverview.state.unavailable',
  'session-unavailable': 'villageOverview.state.sessionUnavailable',
} as const satisfies Record<VillageOverviewAnswer['state'], TextKey>;

/** The last read of the game's village statistics; none was loaded while the answer is null. */
export function getVillageOverviewHeaderDescriptor(
  answer: VillageOverviewAnswer | null,
): VillageOverviewHeaderDescriptor {
  const snapshot = answer?.snapshot ?? null;
  const { current = null, max = null } = snapshot?.villageSlots ?? {};
  const state = answer?.loading ? 'loading' : (snapshot?.state ?? answer?.state ?? 'unavailable');
  return {
    stateKey: STATE_KEYS[state],
    plusConfirmed: snapshot?.capabilities.villageStatistics.state === 'available',
    villageSlotsText: current !== null && max !== null ? `${current} / ${max}` : null,
    observedAt: snapshot?.observedAt ?? null,
    reason: answer?.loading ? null : resolveVillageOverviewReason(answer),
  };
}

/** A read that left nothing to show always has a reason. */
function resolveVillageOverviewReason(answer: VillageOverviewAnswer | null): string | null {
  if (!answer) return 'never-collected';
  const { ok, reason, snapshot, lastError } = answer;
  const said = (!ok && reason) || snapshot?.reason || reason;
  return said || (snapshot ? null : (lastError ?? 'never-collected'));
}
