import { createLogger } from '../../../logging/logger.ts';
import type { ControllerAnswer } from '../../../modules/controlPlane/answers/controller.ts';
import type { VerifiedLease } from '../../../modules/workspace/controllerLeaseSignature.ts';
import { createAlarm } from '../../../utils/alarm.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { asText, fieldsOf } from '../../../utils/readers.ts';
import type { ControllerCalls } from './controllerCalls.ts';
import { readControllerFacts } from './controllerFacts.ts';
import { type HeldLease, lapsesAt, type Standing } from './standing.ts';
import {
  EXECUTOR_SERVICE_CODE as CODE,
  type ExecutorCode,
  type ExecutorOutcome,
  isIntended,
  isSuperseded,
  isUnreachable,
  READY,
  type ReleaseOutcome,
  refusal,
} from './terms.ts';
import { DEFAULT_HEARTBEAT_INTERVAL_MS } from './timing.ts';

export type LeaseKeeper = ReturnType<typeof createLeaseKeeper>;

export type Gameplay = {
  isGameplayRunning(): boolean;
  /** Resolves when the bot has stopped. */
  onAuthorityLost(loss: AuthorityLoss): Promise<void>;
};

/** Intended is a loss that another device or the owner has brought about. */
export type AuthorityLoss = { code: string; isIntended: boolean };

const log = createLogger('EXECUTOR', '⛔');

/** Holds the lease: claims it, renews it, and stops the game the moment it is gone. */
export function createLeaseKeeper(standing: Standing, calls: ControllerCalls, gameplay: Gameplay) {
  const { state, fence, setPhase } = standing;
  const heartbeatAlarm = createAlarm();
  const lapseAlarm = createAlarm();
  /** Rises whenever a lease begins or ends: an answer to an older question decides nothing. */
  let generation = 0;

  return {
    claimWithAcquire,
    claimByAdoption,
    reclaimTracking,
    loseAuthority,
    getGeneration: () => generation,

    /** Authority ends here before the control plane hears of it, so a failing call leaves none behind. */
    async release(): Promise<ReleaseOutcome> {
      const leaseId = withdraw();
      fence.drop();
      if (!leaseId && state.lapsed) return { ok: true, released: false };
      if (standing.getRole() === 'DUAL') standing.awaitAssignment();
      else setPhase(standing.isCoordinationRequired() ? 'AVAILABLE' : 'NOT_REQUIRED');
      if (!leaseId) return { ok: true, released: false };
      const code = await calls.releaseLeaseId(leaseId);
      if (code) log.warn(`release could not be confirmed (${code}); the lease lapses on its own.`);
      return { ok: !code, released: true, code };
    },
    invalidateIdentity(): void {
      withdraw();
      standing.forget();
    },
  };

  async function claimWithAcquire(): Promise<ExecutorOutcome> {
    return standing.getRole() === 'OWNER' ? claim(null) : refusal(CODE.AWAITING_ASSIGNMENT);
  }

  /** By a heartbeat, which can only extend the very lease that was shown and never takes a free one. */
  function claimByAdoption(leaseId: string): Promise<ExecutorOutcome> {
    return claim(leaseId);
  }

  async function claim(shownId: string | null): Promise<ExecutorOutcome> {
    const askedIn = generation;
    const sentAt = Date.now();
    const reply = await (shownId ? calls.heartbeat(shownId) : calls.acquire());
    if (!reply.ok) return reply;
    const { answer } = reply;
    const { controller, leaseEnvelope } = answer;
    if (askedIn !== generation) return discardSuperseded(shownId ?? (controller?.isSelf ? controller.leaseId : null));

    standing.recordObserved(answer);
    const lease = calls.verifyGrant(answer, shownId);
    if (!lease) {
      if (shownId) state.lostLeaseIds.add(shownId);
      await calls.releaseLeaseId(shownId ?? asText(fieldsOf(leaseEnvelope?.payload).leaseId));
      return refusal('LEASE_SIGNATURE_INVALID');
    }
    generation += 1;
    state.lostLeaseIds.delete(lease.leaseId);
    adoptVerifiedLease(answer, lease, sentAt);
    return READY;
  }

  /** A stopped device never ends up holding control; but two claims at once are given the same lease. */
  async function discardSuperseded(offeredId: string | null): Promise<ExecutorOutcome> {
    if (offeredId === state.held?.leaseId) return READY;
    await calls.releaseLeaseId(offeredId);
    return refusal(CODE.SUPERSEDED);
  }

  function adoptVerifiedLease(answer: ControllerAnswer, lease: VerifiedLease, sentAt: number): void {
    const { workspaceId, memberId, deviceId, leaseId, revision, expiresAt } = lease;
    const facts = readControllerFacts(answer);
    const serverNow = facts.serverNow ?? answer.controller?.heartbeatAt ?? lease.issuedAt;
    // Counted from the send, which can only make it end earlier.
    const expiresAtMs = sentAt + Math.max(0, lease.expiresAtMs - Date.parse(serverNow));
    const held = { workspaceId, deviceId, leaseId, revision, expiresAtMs, mode: facts.holdMode };

    state.held = held;
    state.holder = { memberId, deviceId, expiresAt };
    state.positiveRefusal = false;
    state.lapsed = false;
    fence.observe({ handoverNotBefore: answer.controller?.handoverNotBefore, serverNow });
    setPhase(fence.remainingMs() > 0 ? 'HANDOVER_WAIT' : 'ACTIVE');
    armLapse(held);
    scheduleHeartbeat(sentAt);
  }

  /** From the last send, not from its answer: only so does the next one end within a successor's fence. */
  function scheduleHeartbeat(lastSentAt: number): void {
    heartbeatAlarm.set(lastSentAt + DEFAULT_HEARTBEAT_INTERVAL_MS - Date.now(), beat);
  }

  async function beat(): Promise<void> {
    if (!state.held) return;
    const { leaseId, mode } = state.held;
    const askedIn = generation;
    const sentAt = Date.now();
    const reply = await calls.heartbeat(leaseId);
    if (askedIn !== generation || !state.held) return;
    if (reply.ok) {
      standing.recordObserved(reply.answer);
      const lease = calls.verifyGrant(reply.answer, leaseId);
      return lease ? adoptVerifiedLease(reply.answer, lease, sentAt) : loseAuthority('LEASE_SIGNATURE_INVALID');
    }
    if (mode === 'tracking' && reply.code === 'CONTROL_LOST') return reclaimTracking();
    if (mode === 'strict' || !isUnreachable(reply.code)) return loseAuthority(reply.code);
    return Date.now() >= lapsesAt(state.held) ? lapseAuthority(CODE.LEASE_LAPSED) : scheduleHeartbeat(sentAt);
  }

  function armLapse(lease: HeldLease): void {
    lapseAlarm.set(lapsesAt(lease) - Date.now(), async () =>
      Date.now() >= lapsesAt(lease) ? lapseAuthority(CODE.LEASE_LAPSED) : armLapse(lease),
    );
  }

  /** The control plane no longer knows the lease of an owner who plays alone: he asks once for a new one. */
  async function reclaimTracking(): Promise<void> {
    dropLease();
    state.reclaiming = true;
    const outcome = await claimWithAcquire();
    state.reclaiming = false;
    if (outcome.ok || isSuperseded(outcome)) return;
    await (isUnreachable(outcome.code) ? lapseAuthority('CONTROL_LOST') : loseAuthority(outcome.code));
  }

  function loseAuthority(code: ExecutorCode, isHeldElsewhere = false): Promise<void> {
    // On a computer that slept, the alarm of the lapse may have slept too.
    const isOverdue = state.held && Date.now() >= lapsesAt(state.held);
    if (isOverdue && !isHeldElsewhere && code === 'CONTROL_LOST') return lapseAuthority(CODE.LEASE_LAPSED);
    state.positiveRefusal = true;
    log.info(`control lost (${code}); gameplay is gated from this instant.`);
    return endAuthority(code, 'control loss');
  }

  /** No refusal: nothing showed that another device holds control, so the next start is judged afresh. */
  function lapseAuthority(code: ExecutorCode): Promise<void> {
    state.lapsed = true;
    log.info(`control lapsed (${code}); the lease could not be renewed in time, so gameplay stops now.`);
    return endAuthority(code, 'the lease lapsed');
  }

  async function endAuthority(code: ExecutorCode, occasion: string): Promise<void> {
    const leaseId = withdraw();
    state.reclaiming = false;
    setPhase('LOST', code);
    try {
      if (leaseId || gameplay.isGameplayRunning()) {
        await gameplay.onAuthorityLost({ code, isIntended: !state.lapsed && isIntended(code) });
      }
    } catch (error) {
      log.info(`stopping after ${occasion} failed: ${safeErrorMessage(error) || 'unknown error'}`);
    }
    // Only now: another device may play as soon as the lease is free.
    await calls.releaseLeaseId(leaseId);
  }

  function withdraw(): string | null {
    generation += 1;
    return dropLease();
  }

  /** Answers the id of what was held. */
  function dropLease(): string | null {
    const leaseId = state.held?.leaseId ?? null;
    heartbeatAlarm.cancel();
    lapseAlarm.cancel();
    state.held = null;
    if (leaseId) state.lostLeaseIds.add(leaseId);
    return leaseId;
  }
}
