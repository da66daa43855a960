import type { Clock } from './clock.ts';
import { type Device, mayHoldControl, mintId, type Workspace } from './model.ts';

export type Controller = ReturnType<typeof createController>;

export type Lease = { id: string; device: Device; acquiredAt: number; heartbeatAt: number; expiresAt: number };

const LEASE_TTL_MS = 120_000;
const HANDOVER_WINDOW_MS = 40_000;

/** Which device may play: one lease at most, and a fence behind every holder that was pushed aside. */
export function createController(workspace: Workspace, clock: Clock) {
  let lease: Lease | null = null;
  let revision = 0;
  let releasedAt: number | null = null;
  let fenceAt: number | null = null;

  const live = () => (lease && lease.expiresAt > clock.now() ? lease : null);

  return {
    live,
    release,
    displace,
    renew,
    revision: () => revision,
    /** In true time. */
    fenceAt: () => fenceAt,

    grant(device: Device): Lease {
      if (live()) displace();
      revision += 1;
      lease = renew({ id: mintId('lease'), device, acquiredAt: clock.now(), heartbeatAt: 0, expiresAt: 0 });
      return lease;
    },
    /** After any change of rights. Answers whether a holder had to go. */
    enforceRights(): boolean {
      const holder = live()?.device.member;
      if (!holder || mayHoldControl(workspace, holder)) return false;
      displace();
      return true;
    },
    describe(viewer: Device) {
      const held = live();
      return {
        status: held ? 'held' : lease ? 'expired' : 'free',
        holderMemberId: lease?.device.member.id ?? null,
        holderDeviceId: lease?.device.id ?? null,
        leaseId: held?.device === viewer ? held.id : null,
        revision,
        acquiredAt: clock.say(lease?.acquiredAt ?? null),
        heartbeatAt: clock.say(lease?.heartbeatAt ?? null),
        expiresAt: clock.say(lease?.expiresAt ?? null),
        releasedAt: clock.say(releasedAt),
        handoverNotBefore: clock.say(fenceAt),
        isSelf: lease?.device === viewer,
        serverNow: clock.say(clock.now()),
      };
    },
  };

  function renew(renewed: Lease): Lease {
    const now = clock.now();
    return Object.assign(renewed, { heartbeatAt: now, expiresAt: now + LEASE_TTL_MS });
  }

  function release(): void {
    lease = null;
    releasedAt = clock.now();
    revision += 1;
  }

  /** The holder may play on until he hears of it, or until his lease runs out. */
  function displace(): void {
    const held = live();
    if (held) fenceAt = Math.max(fenceAt ?? 0, clock.now() + HANDOVER_WINDOW_MS, held.expiresAt);
    release();
  }
}
