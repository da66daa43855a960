/*
 * Condenses the hero's stored evidence, the last decision and the schedule into one summary for a
 * caller that polls. createDashboardSummary returns a getter that keeps the last result in its
 * closure; when that is too old or the schedule key differs, summarize reads the evidence once and
 * passes it on. awaySummary works out the current trip from it, and decisionSummary reduces the
 * stored decision to what may be shown.
 */
import { toIso } from '../../../utils/isoTime.ts';
import { asBoolean, asFiniteNumber, asInteger, isRecord, oneOf } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type HeroEvidence, newestHeroStatus, readHeroEvidence } from '../adventures/heroEvidence.ts';
import { CODE_PATTERN } from '../gate/liveGate.ts';
import type { HeroContext } from '../runtime/heroContext.ts';
import { VERDICT } from '../state/decisionState.ts';
import { asCount, HERO_STATUS } from '../state/heroSnapshot.ts';
import type { OasisDecision, ReasonDetail } from '../state/oasisDecision.ts';
import { newestSentRun } from '../state/runRecords.ts';
import { isYoungerThan, latestOf, timeOf, toObservedAtIso } from '../timing/isoTime.ts';
import type { HeroSchedule } from './heroSchedule.ts';
import type { AwaySummary, DashboardSummary, DecisionSummary } from './overviewTypes.ts';

const DASHBOARD_SUMMARY_CACHE_MS = 10_000;

/** The status asks every second: the files are read again only after a while, or when the schedule changes. */
export function createDashboardSummary(context: HeroContext, schedule: HeroSchedule): () => DashboardSummary | null {
  let cache: { key: string; atMs: number; summary: DashboardSummary | null } | null = null;

  return () => {
    const key = schedule.scheduleKey();
    const atMs = context.now();
    // On the first call cache is null, so its key is undefined and differs from the text key. The
    // branch is then taken, which is why cache can be read without a check below.
    if (cache?.key !== key || !isYoungerThan(cache.atMs, DASHBOARD_SUMMARY_CACHE_MS, atMs)) {
      // The fallback null is cached like a summary, so a failed read is not tried again before the
      // time is up or the key changes.
      cache = { key, atMs, summary: readOr(() => summarize(context, schedule), null) };
    }
    return cache.summary;
  };
}

function summarize(context: HeroContext, schedule: HeroSchedule): DashboardSummary {
  const evidence = readHeroEvidence(context.store, context.memory.lastPressInMemory);
  const { hero, decision, runs } = evidence;
  const newest = newestHeroStatus(evidence);
  const sent = newestSentRun(runs);
  return {
    status: newest?.status ?? null,
    statusSource: newest?.source ?? null,
    statusObservedAt: newest && toIso(newest.atMs),
    healthPercent: hero?.healthPercent ?? null,
    healthObservedAt: hero?.observedAt ?? null,
    away: newest?.status === HERO_STATUS.AWAY ? awaySummary(evidence) : null,
    lastSend: sent && {
      x: asInteger(sent.run.x),
      y: asInteger(sent.run.y),
      sentAt: toIso(sent.sentMs),
      verified: asBoolean(sent.run.verified),
    },
    lastDecision: decision?.lastDecision ? decisionSummary(decision.lastDecision) : null,
    minHealthPercent: context.oasisSettings().minHealthPercent,
    ...schedule.scheduleState(),
  };
}

function awaySummary({ hero, decision, runs, awayRead }: HeroEvidence): AwaySummary | null {
  const atHome = [hero, decision?.heroInputs?.heroState].filter((state) => state?.status === HERO_STATUS.HOME);
  // The later of the two sightings at home counts. With none it is 0, so a sent run of any date
  // passes as the current trip.
  const homeMs = latestOf(...atHome.map((state) => timeOf(state?.observedAt))) ?? 0;
  const sent = newestSentRun(runs);
  // A run sent at or before the last sighting at home is over and gives no trip.
  const trip = sent && sent.sentMs > homeMs ? sent : null;
  const outboundSeconds = asCount(trip?.run.outboundSeconds);
  // Sent at 12:00:00 with 600 outbound seconds, he arrives at 12:10:00. Without a valid count of
  // seconds the arrival stays null.
  const arrivalMs = trip && outboundSeconds !== null ? trip.sentMs + outboundSeconds * 1_000 : null;
  const target = { targetX: asInteger(trip?.run.x), targetY: asInteger(trip?.run.y) };
  const sentAt = trip && toIso(trip.sentMs);

  const readMs = timeOf(awayRead?.observedAt) ?? 0;
  // The read of his page counts only when it is newer than the last sighting at home and not older
  // than the last send. Otherwise the run alone answers, or null when there is no trip. A missing
  // read time is 0 and so fails the first comparison.
  if (!awayRead?.arrivalAt || readMs <= homeMs || readMs < (sent?.sentMs ?? 0)) {
    return trip && { ...target, sentAt, arrivalAt: arrivalMs === null ? null : toIso(arrivalMs) };
  }
  // His page names no direction: its arrival may be the one at home.
  const isOutward = arrivalMs !== null && arrivalMs > readMs;
  // With an arrival worked out as 12:10, a read at 12:05 still belongs to the way out and keeps
  // the target. A read at 12:15 may show the way back, so the target is null while the arrival
  // time from the page stays.
  return { ...(isOutward ? target : { targetX: null, targetY: null }), sentAt, arrivalAt: awayRead.arrivalAt };
}

/** The status also leaves this device: of a stored decision only codes and numbers pass. */
function decisionSummary({ decidedAt, verdict, reasons, reasonDetails }: OasisDecision): DecisionSummary {
  const isCode = (code: unknown) => typeof code === 'string' && CODE_PATTERN.test(code);
  // Stored data may not match its type, so anything but an array is treated as an empty list
  // before filter is called on it.
  const listed = <T>(list: T[]) => (Array.isArray(list) ? list : []);
  return {
    decidedAt: toObservedAtIso(decidedAt),
    verdict: oneOf(Object.values(VERDICT))(verdict),
    reasons: listed(reasons).filter(isCode),
    reasonDetails: listed(reasonDetails)
      .filter((detail) => isRecord(detail) && isCode(detail.code))
      .map(plainDetail),
  };
}

/**
 * Fields are picked by name, so whatever else a stored detail holds is dropped. Only the exact
 * text 'game' passes as source, and only true itself as estimate.
 */
function plainDetail({ code, value, limit, estimate, source }: ReasonDetail): ReasonDetail {
  const numbers = { value: asFiniteNumber(value), limit: asFiniteNumber(limit) };
  return { code, ...numbers, estimate: estimate === true, ...(source === 'game' && { source }) };
}
