/*
 * Chooses the text and tone that tell how gold finishing stands in a village. The village's entry
 * in the build status is tested case by case, and the first match wins: a press with a known kind
 * of outcome, then the decision, then the reason for skipping. Absent prices, times and reasons
 * show as NOT_AVAILABLE, so a partial entry still gives a sentence.
 */
import type { BuildStatus } from '../../../src/control/build/buildStatusTypes.ts';
import { translate } from '../../i18n/translate.ts';
import { findCodeText } from '../codeText.ts';
import type { Tone } from '../draw.ts';
import { formatNearTime, formatTimeOfDay, NOT_AVAILABLE } from '../format.ts';
import { parseTime } from './formats.ts';

export type BuildGoldVillageStatusDescriptor = { text: string; tone: Tone };

/** What the bot has decided about gold in a village; what came of a press goes before the decision. */
export function getBuildGoldVillageStatusDescriptor(
  build: Pick<BuildStatus, 'goldFinishByVillageId'> | null,
  villageId: string | null,
): BuildGoldVillageStatusDescriptor {
  const standing = build?.goldFinishByVillageId[villageId ?? ''];
  // A missing status and a village without an entry end up here alike.
  if (!standing) return { text: translate('build.gold.status.unknown'), tone: 'muted' };
  const { decision, press, reason } = standing;
  // Tested before the decision: with the decision "wait" and a press "done", the text tells of the
  // press. Any outcome not handled here leaves the word to the decision.
  if (press?.outcome === 'done') {
    const values = { price: press.price ?? NOT_AVAILABLE, time: formatGoldMoment(press.at) };
    return { text: translate('build.gold.status.pressDone', values), tone: 'success' };
  }
  if (press?.outcome === 'unknown') return { text: translate('build.gold.status.pressUnknown'), tone: 'warning' };
  if (press?.outcome === 'refused') {
    const text = translate('build.gold.status.pressRefused', { reason: press.reason ?? NOT_AVAILABLE });
    return { text, tone: 'warning' };
  }
  if (decision === 'finish') {
    return { text: translate('build.gold.status.finish', { price: standing.price ?? NOT_AVAILABLE }), tone: 'success' };
  }
  if (decision === 'wait') {
    const time = formatGoldMoment(standing.details?.waitUntil);
    return { text: translate('build.gold.status.wait', { time }), tone: 'warning' };
  }
  // Every decision other than finish and wait gets here. The generic text, which quotes the reason
  // code, serves when the code has no text of its own.
  const generic = translate('build.gold.status.skip.generic', { reason: reason ?? NOT_AVAILABLE });
  return { text: findGoldSkipText(reason) ?? generic, tone: 'muted' };
}

export function findGoldSkipText(reason: string | null): string | null {
  return findCodeText('build.gold.status.skip.', reason);
}

/** What came of a press may stand there for days. */
function formatGoldMoment(time: unknown): string {
  const atMs = parseTime(time);
  return atMs === null ? NOT_AVAILABLE : formatNearTime(atMs, Date.now());
}

/**
 * Gives the time of day alone, without the nearness to now that the status texts take into
 * account.
 */
export function formatGoldClock(time: unknown): string {
  const atMs = parseTime(time);
  return atMs === null ? NOT_AVAILABLE : formatTimeOfDay(atMs);
}
