/*
 * Decides whether a stored snapshot from another reader is good enough to judge a village by, and
 * turns it into an observation. readPassiveSnapshotEvidence runs its checks in order, and the
 * first that fails names the refusal. Accepted evidence goes on to createPassiveObservation, which
 * must get the same question so that both use one clock and one age limit. The age of the queue
 * decides on acceptance, whereas an old view or stock merely drops out.
 */
import { resolveServerKey } from '../../../../game/serverKey.ts';
import { toIso } from '../../../../utils/isoTime.ts';
import { eachResource } from '../../../../utils/resources.ts';
import {
  BUILD_SNAPSHOT_SOURCE,
  type BuildSnapshotSource,
  type StoredBuildingSnapshot,
} from '../../store/storedBuildingSnapshot.ts';
import { type SnapshotPart, VIEW_PART } from '../../village/buildingSnapshot.ts';
import { VILLAGE_VIEW } from '../observationViews.ts';
import type { FreshBuildObservation } from '../villageRead.ts';

export type PassiveEvidenceQuestion = {
  snapshot: StoredBuildingSnapshot | null;
  intendedServerHost: string;
  intendedVillageId: string;
  nowMs: number;
  maxAgeMs: number;
  /** When the village's schedule was last thrown away: nothing read until then counts. */
  notBeforeMs?: number | null;
};

export type PassiveEvidence = { ok: false; reason: PassiveGateRefusal } | AcceptedPassiveEvidence;

export type AcceptedPassiveEvidence = {
  ok: true;
  snapshot: StoredBuildingSnapshot;
  source: BuildSnapshotSource;
  /**
   * When the queue itself was read; ageMs is reckoned from this and not from the times of the
   * other parts.
   */
  queueAtMs: number;
  observedAt: string;
  ageMs: number;
};

/**
 * Also covers the refusals that come after the evidence was accepted, such as a preview without a
 * head.
 */
export type PassiveGateRefusal = (typeof REFUSAL)[keyof typeof REFUSAL];

/** Why another module's read decides nothing about a visit. */
export const PASSIVE_GATE_REFUSAL = {
  NO_SNAPSHOT: 'passive-no-snapshot',
  SCOPE_MISMATCH: 'passive-scope-mismatch',
  QUEUE_UNREAD: 'passive-queue-unread',
  OWN_READ: 'passive-own-read',
  TOO_OLD: 'passive-too-old',
  BEFORE_INVALIDATION: 'passive-before-invalidation',
  NO_HEAD: 'passive-no-head',
  RECONCILIATION_PENDING: 'passive-reconciliation-pending',
  NO_DECISION: 'passive-no-decision',
} as const;

const REFUSAL = PASSIVE_GATE_REFUSAL;

/** Whether somebody else has read this village's queue recently enough to go by. */
export function readPassiveSnapshotEvidence(question: PassiveEvidenceQuestion): PassiveEvidence {
  const { snapshot, intendedServerHost, intendedVillageId, nowMs } = question;
  const refuse = (reason: PassiveGateRefusal) => ({ ok: false, reason }) as const;
  if (!snapshot) return refuse(REFUSAL.NO_SNAPSHOT);
  const isOfWorld = intendedServerHost !== '' && snapshot.serverKey === resolveServerKey(intendedServerHost);
  if (!isOfWorld || snapshot.did !== intendedVillageId) return refuse(REFUSAL.SCOPE_MISMATCH);

  const source = snapshot.partsSource.travianBuildQueue;
  if (!source || !snapshot.travianBuildQueue?.complete) return refuse(REFUSAL.QUEUE_UNREAD);
  // Only the source of the queue counts here; the views may still come from a build read.
  if (source === BUILD_SNAPSHOT_SOURCE.BUILD) return refuse(REFUSAL.OWN_READ);
  const queueAtMs = readPartTime(snapshot, 'travianBuildQueue');
  // The first test leaves the invalidation out, so that a failure of the second can only come from
  // it. A time in the future or one that does not parse is refused as too old as well.
  if (!isUsable(queueAtMs, { ...question, notBeforeMs: null })) return refuse(REFUSAL.TOO_OLD);
  if (!isUsable(queueAtMs, question)) return refuse(REFUSAL.BEFORE_INVALIDATION);
  const observedAt = toIso(queueAtMs);
  return { ok: true, snapshot, source, queueAtMs, observedAt, ageMs: nowMs - queueAtMs };
}

/** The stored snapshot as an observation; every part that is too old counts as not read. */
export function createPassiveObservation(
  { snapshot, queueAtMs }: AcceptedPassiveEvidence,
  question: PassiveEvidenceQuestion & { resourcesMaxAgeMs: number },
): FreshBuildObservation {
  // Each view is judged by its own time, and one that fails gives empty slots below instead of
  // outdated ones.
  const observedViews = Object.values(VILLAGE_VIEW).filter((view) =>
    isUsable(readPartTime(snapshot, VIEW_PART[view]), question),
  );
  // The oldest of these and the queue's time becomes capturedAt: a queue read at 12:05 with fields
  // read at 12:01 gives 12:01. The time of the stock does not enter.
  const viewTimes = observedViews.map((view) => readPartTime(snapshot, VIEW_PART[view]));
  const { stock } = snapshot;
  // The stock has its own age limit but keeps the same invalidation time; outside that window the
  // resources become null.
  const stockWindow = { ...question, maxAgeMs: question.resourcesMaxAgeMs };
  return {
    capturedAt: toIso(Math.min(queueAtMs, ...viewTimes)),
    identity: { villageId: question.intendedVillageId, serverHost: question.intendedServerHost },
    observedViews,
    resourceFields: observedViews.includes(VILLAGE_VIEW.RESOURCE) ? snapshot.resourceFields : [],
    mainBuildingSlots: observedViews.includes(VILLAGE_VIEW.BUILDING) ? snapshot.mainBuildingSlots : [],
    travianBuildQueue: snapshot.travianBuildQueue,
    resources: stock && isUsable(Date.parse(stock.observedAt), stockWindow) ? eachResource((key) => stock[key]) : null,
    storageCapacity: { warehouse: snapshot.warehouseCapacity, granary: snapshot.granaryCapacity },
    constructionQueueLimit: snapshot.constructionQueueLimit,
  };
}

/** Not a number where nobody vouches for the part. */
function readPartTime({ partsSource, partsObservedAt }: StoredBuildingSnapshot, part: SnapshotPart): number {
  // Not a number fails each comparison in isUsable, so such a part needs no check of its own.
  return partsSource[part] ? Date.parse(partsObservedAt[part] ?? '') : Number.NaN;
}

function isUsable(atMs: number, { nowMs, maxAgeMs, notBeforeMs = null }: PassiveEvidenceQuestion): boolean {
  const ageMs = nowMs - atMs;
  // An age of exactly maxAgeMs still passes, but a read at the very moment of the invalidation
  // does not. A limit that is not finite lets nothing pass.
  return Number.isFinite(maxAgeMs) && ageMs >= 0 && ageMs <= maxAgeMs && (notBeforeMs === null || atMs > notBeforeMs);
}
