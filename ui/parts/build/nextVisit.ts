/*
 * Works out when the worker next comes to a village and puts it into words. Villages that are
 * switched off or have no pending work drop out first; then the village's capacity row decides
 * between a timed visit and one of three untimed texts. A time is shown only when it can be read
 * and still lies ahead.
 */
import type { BuildStatus } from '../../../src/control/build/buildStatusTypes.ts';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { findCodeText } from '../codeText.ts';
import { findCapacityReasonText } from './capacity.ts';
import { formatDirectClock, parseTime } from './formats.ts';
import { buildOpsResolveDurableWorkState } from './villageDetail.ts';

export type BuildNextVisitDescriptor = {
  state: 'scheduled' | 'next-cycle' | 'on-storage-change' | 'unknown';
  reasonCode: string | null;
  text: string;
};

const UNTIMED_KEYS = {
  'next-cycle': 'build.page.nextVisit.nextCycle',
  'on-storage-change': 'build.page.nextVisit.onStorageChange',
  unknown: 'build.page.nextVisit.unknown',
} as const;

/** When and why the worker comes to a village next, which nobody knows of a stopped bot; null where it has no work. */
export function getBuildNextVisitDescriptor(
  { bot, build, villages }: Pick<StatusSnapshot, 'bot' | 'build' | 'villages'>,
  villageId: string | null,
  nowMs: number = Date.now(),
): BuildNextVisitDescriptor | null {
  const village = villages.find(({ id }) => id === villageId);
  // An id that matches no village also ends here, so the code below can rely on the village.
  if (!build.enabled || !village?.enabled) return null;
  if (buildOpsResolveDurableWorkState(build, village.id).state !== 'pending') return null;

  // A stopped bot counts as not known, which differs from a known answer without a row: the first
  // reads as unknown, the second as the next cycle.
  const { known, row } =
    bot.state === 'running' ? buildOpsFindNextVisitRow(build, village.id) : { known: false, row: null };
  const reasonCode = row?.nextVisitReason ?? null;
  const untimed = (state: keyof typeof UNTIMED_KEYS) => ({ state, reasonCode, text: translate(UNTIMED_KEYS[state]) });
  if (!known) return untimed('unknown');
  // The reason each-cycle goes before any time in the row.
  if (!row || reasonCode === 'each-cycle') return untimed('next-cycle');
  const atMs = parseTime(row.nextVisitAt);
  // Without a readable time, a wait for storage still tells what has to change; any other reason
  // leaves the visit unknown.
  if (atMs === null)
    return untimed(reasonCode === 'storage-capacity' || row.storageWait ? 'on-storage-change' : 'unknown');
  // A time equal to now counts as reached.
  if (atMs <= nowMs) return untimed('next-cycle');

  const time = formatDirectClock(atMs, nowMs);
  const reason = findNextVisitReasonText(reasonCode);
  const text = reason
    ? translate('build.page.nextVisit.at', { time, reason })
    : translate('build.page.nextVisit.atNoReason', { time });
  return { state: 'scheduled', reasonCode, text };
}

/** Of two rows one is another world's, and nothing tells which. */
export function buildOpsFindNextVisitRow({ capacityDiagnostics }: BuildStatus, villageId: string) {
  // No match leaves the row null and still known; a second match makes the answer unknown.
  const [row = null, another] = capacityDiagnostics.filter((one) => one.villageId === villageId);
  return another ? { known: false, row: null } : { known: true, row };
}

export function findNextVisitReasonText(code: string | null | undefined): string | null {
  // The wording made for visits goes first, and the capacity reasons stand in for codes that it
  // lacks.
  return findCodeText('build.page.nextVisit.reason.', code) ?? findCapacityReasonText(code ?? null);
}
