/*
 * Gathers the stored files that a fresh read decides on into one state object, and judges whether
 * a stored send can still be used. The readers give the whole state or null, so a caller never
 * works on half of it.
 */
import { asFilledText, isRecord } from '../../../utils/readers.ts';
import type { DecisionState } from '../state/decisionState.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { RunRecord } from '../state/runRecords.ts';
import { timeOf } from '../timing/isoTime.ts';
import type { MapKnowledge } from './mapJournal.ts';
import { UNPROVEN_WORLD } from './oasisRegistry.ts';

/** A fresh read or a hover refresh replaces `oasesState` and `discovery` in it as it learns. */
export type FreshReadState = MapKnowledge & { runs: RunRecord[]; decisionState: DecisionState };

/** Null when a file cannot be used. */
export function readMapKnowledge(store: Pick<HeroStore, 'readOases' | 'readDiscovery'>): MapKnowledge | null {
  const oases = store.readOases();
  const discovery = store.readDiscovery();
  if (!oases.ok || !discovery.ok) return null;
  // A discovery file without `world` gets the unproven value, so later code finds a record there
  // and not a missing field.
  return { oasesState: oases.state, discovery: { ...discovery.state, world: discovery.state.world ?? UNPROVEN_WORLD } };
}

export function readState(
  store: Pick<HeroStore, 'readOases' | 'readDiscovery' | 'readRuns' | 'readDecision'>,
): FreshReadState | null {
  const knowledge = readMapKnowledge(store);
  const runs = store.readRuns();
  const decision = store.readDecision();
  return knowledge && runs.ok && decision.ok
    ? { ...knowledge, runs: runs.state.runs, decisionState: decision.state }
    : null;
}

/** Whether a stored send is whole and has not lapsed. */
export function isUsablePending(pending: unknown, nowMs: number): boolean {
  if (!isRecord(pending) || !isRecord(pending.hero)) return false;
  const { mapId, x, y, homeVillageId, expiresAt, hero } = pending;
  // An `expiresAt` that gives no time falls back to `nowMs`, which is not later than itself, so it
  // counts as lapsed. So does one that equals `nowMs` exactly.
  return (
    [mapId, x, y].every(Number.isInteger) &&
    asFilledText(homeVillageId) !== null &&
    (timeOf(expiresAt) ?? nowMs) > nowMs &&
    [hero.heroState, hero.heroDetails].every(isRecord)
  );
}
