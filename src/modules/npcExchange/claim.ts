/** At most one exchange is ever waiting or running, the owner's own or an automatic one. */
export type NpcClaim = {
  isNpcExchangeInFlight(): boolean;
  /** Null while another run holds it. */
  claimNpcExchangeInFlight(): HeldClaim | null;
  /** After a stop; whoever held it can then neither free a later run's claim nor spend gold. */
  forceReleaseNpcExchangeInFlight(): void;
};

export type HeldClaim = { isHeld(): boolean; release(): void };

export const ALREADY_IN_FLIGHT = 'another NPC exchange run is already in flight';

export function createNpcClaim(): NpcClaim {
  let holder: HeldClaim | null = null;

  return {
    isNpcExchangeInFlight: () => holder !== null,
    claimNpcExchangeInFlight() {
      if (holder) return null;
      const claim: HeldClaim = {
        isHeld: () => holder === claim,
        release() {
          if (holder === claim) holder = null;
        },
      };
      holder = claim;
      return claim;
    },
    forceReleaseNpcExchangeInFlight() {
      holder = null;
    },
  };
}
