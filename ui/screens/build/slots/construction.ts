/*
 * Works out how long construction on a slot still takes and words it for the tile. The first step
 * turns queue entries into timings and passes them through a tracker that lives as long as the
 * resolver, so one resolver must be kept across polls. The second step is pure: it takes the
 * resolved timing and the current time and gives the tag, the countdowns and the detail lines.
 */
import type {
  MatchedQueueEntry,
  ReconciledSlot,
} from '../../../../src/modules/economy/village/reconciledBuildState.ts';
import { translate } from '../../../i18n/translate.ts';
import { parseTime } from '../../../parts/build/formats.ts';
import {
  type ConstructionTiming,
  createConstructionTiming,
  createConstructionTimingTracker,
} from '../../../parts/constructionTiming.ts';
import { formatCountdownSeconds, formatDateTime } from '../../../parts/format.ts';
import type { Countdown, SlotTileDescriptor } from './tileTypes.ts';

export type BuildTimingContext = { villageId: string; observedAt: string | null; buildOff: boolean };

/**
 * The chain is empty for a single job; otherwise primary is its first line.
 */
export type SlotConstructionTiming = { primary: ConstructionTiming; chain: readonly ChainLine[]; buildOff: boolean };

type TrackedTiming = ConstructionTiming & { targetLevel: number | null };
type ChainLine = TrackedTiming & { role: 'next' | 'end' };
/**
 * The level is optional because a single matched entry may come without one.
 */
type Entry = MatchedQueueEntry & { targetLevel?: number };

/** Remembers each slot's countdown across polls, so that an older reading never makes it jump back. */
export function createSlotTimings() {
  const tracker = createConstructionTimingTracker<TrackedTiming>();

  return function resolveSlotConstructionTiming(
    slotId: number,
    slot: ReconciledSlot | null,
    { villageId, observedAt, buildOff }: BuildTimingContext,
  ): SlotConstructionTiming | null {
    const observedAtMs = parseTime(observedAt);
    // Village, slot and suffix form the key, so equal slot numbers in two villages do not share a
    // countdown.
    const track = (suffix: string, entry: Entry | null | undefined) => {
      const timing = entry && createConstructionTiming({ remainingSeconds: entry.remainingSeconds, observedAt });
      const targetLevel = entry?.targetLevel ?? null;
      const kept = tracker.track(
        `${villageId}:${slotId}${suffix}`,
        timing ? { ...timing, targetLevel } : null,
        observedAtMs,
      );
      // The tracker may hand back a timing it kept from before. If that was for level 5 and the
      // entry now aims at 6, it belongs to other work and is dropped. An entry without a level
      // compares as null.
      return kept?.targetLevel === targetLevel ? kept : null;
    };
    // Two or more entries form a chain; with fewer, the list is ignored and the single matched
    // entry is used.
    const entries = slot && slot.matchedQueueEntries.length > 1 ? slot.matchedQueueEntries : [];
    // All three keys are tracked on every call, with null where they do not apply, so the tracker
    // also hears when a slot changes between one job and a chain.
    const single = track('', entries.length > 0 ? null : slot?.matchedQueueEntry);
    const next = track(':next', entries[0]);
    // Only the first and the last entry are shown; with three in the queue the middle one has no
    // line.
    const end = track(':end', entries.at(-1));
    const chain: ChainLine[] = [];
    if (next) chain.push({ ...next, role: 'next' });
    if (end) chain.push({ ...end, role: 'end' });
    // If the first entry has no usable timing, the end of the queue takes its place as primary.
    const primary = entries.length > 0 ? chain[0] : single;
    return primary ? { primary, chain, buildOff } : null;
  };
}

/** While building is off nobody reads the village again, so nothing counts down. */
export function describeConstruction(
  { primary, chain, buildOff }: SlotConstructionTiming,
  nowMs: number,
): Pick<SlotTileDescriptor, 'tag' | 'timers' | 'detailLines'> {
  const finishes =
    chain.length > 0 ? chain.map((line) => `${labelOf(line)}: ${finishText(line)}`) : [finishText(primary)];
  const detailLines = [...finishes, translate('build.timer.progressUnknown')];
  // The finish times stay in the details, as they are fixed moments and not countdowns.
  if (buildOff) return { tag: { text: translate('queue.step.buildOff'), tone: 'muted' }, timers: [], detailLines };
  const timers = chain.map((line) => ({ ...countdownOf(line, nowMs), label: labelOf(line) }));
  // A chain shows its labelled timers and no tag, a single job just the tag, so the same countdown
  // does not stand on the tile twice.
  return { tag: timers.length > 0 ? null : { ...countdownOf(primary, nowMs), tone: 'accent' }, timers, detailLines };
}

/** A countdown that ran out here proves nothing; only one that was read as zero is one. */
function countdownOf({ finishAtMs, observedAtMs }: ConstructionTiming, nowMs: number): Countdown {
  // The finish lies after the reading but not after now, so only the local clock has run it down.
  // The text says so and carries no finish time, which leaves nothing to count.
  if (finishAtMs <= nowMs && finishAtMs > observedAtMs) return { text: translate('queue.actual.remainingElapsed') };
  // Rounded up, so 1,500 ms left reads as 2 seconds and zero is not shown early.
  return { text: formatCountdownSeconds(Math.ceil((finishAtMs - nowMs) / 1000)), finishAtMs };
}

function labelOf({ role, targetLevel }: ChainLine): string {
  const label = translate('build.timer.toLevel', { level: targetLevel ?? '-' });
  return role === 'end' ? `${label} (${translate('build.timer.endOfQueue')})` : label;
}

function finishText({ finishAtMs }: ConstructionTiming): string {
  return translate('build.timer.finishesAt', { time: formatDateTime(finishAtMs) });
}
