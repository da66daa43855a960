/*
 * Turns a status snapshot into what the defence cards and lists show, without touching the page.
 * Two projections yield card values as text with a tone, and two yield rows sorted by time. The
 * upcoming rows have to be projected first, because the dodge card takes them as input.
 * Throughout, a feature that is switched off, a value that isn't known and a real zero are kept
 * apart.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { GroupedAttack, VillageAttackGroup } from '../../../src/modules/attackDetection/attacks/attackGroups.ts';
import { findText, translate } from '../../i18n/translate.ts';
import {
  countIncomingAttacks,
  describeLastScanResult,
  describeRelativeAge,
  GUARD_STATES,
  getDodgeState,
  getProtectionState,
  lacksDodgeTarget,
} from '../../parts/attackState.ts';
import { findCodeText } from '../../parts/codeText.ts';
import type { Tone } from '../../parts/draw.ts';
import { isDryMode, tellDodge } from '../../parts/dryRun.ts';
import { joinFacts, NOT_AVAILABLE, NOTHING } from '../../parts/format.ts';

export type DefenceStatus = Pick<StatusSnapshot, 'attackDetection' | 'attackGroups' | 'autoDodge' | 'bot' | 'villages'>;

export type Value = { text: string; tone: Tone };

/** A line of either list: a village, a countdown, and two lines about it. */
export type ListRow = {
  key: string;
  villageName: string;
  coords: string;
  capital: boolean;
  /**
   * Null when there is no moment to count down to; such rows are sorted last.
   */
  at: number | null;
  detail: string;
  note: string;
  warning: string | null;
};

/**
 * Job statuses that still lie ahead; a job in any other status is left out of the upcoming list.
 */
const UPCOMING = ['scheduled', 'due', 'running'];
/**
 * Statuses that share another one's text: 'executed-late' reads as 'completed'. A status without
 * an entry is looked up under its own name.
 */
const SHOWN_AS: Readonly<Record<string, string>> = {
  executed: 'completed',
  'executed-late': 'completed',
  'skipped-no-troops': 'skipped',
};
const OFF: Value = { text: NOTHING, tone: 'muted' };
const UNKNOWN: Value = { text: NOT_AVAILABLE, tone: 'muted' };

export function projectProtectionCard({ attackDetection, attackGroups, bot, villages }: DefenceStatus, nowMs: number) {
  const { enabled, nextCheckAt, lastScanAt, lastScanComplete, monitoringMode } = attackDetection;
  const state = getProtectionState(attackDetection, attackGroups, bot);
  const incomingCount = countIncomingAttacks(attackGroups);
  // That there is none has to be proven by a whole scan.
  const isIncomingKnown = !enabled || state === 'alert' || lastScanComplete === true;
  // With detection on, no alert and an incomplete last scan, a count of 0 is shown as not
  // available. During an alert the number is shown even if the scan was incomplete, and with
  // detection off `count` answers `OFF`.
  const countAttacks = (amount: number) =>
    isIncomingKnown ? count(enabled, amount, state === 'alert' ? 'danger' : 'default') : UNKNOWN;
  const mode = enabled && findCodeText('attackProtection.monitoringMode.', monitoringMode);
  // The next scan has a time only while the bot is running. `incomingCount` is a plain number and
  // falls to 0 when detection is off, even if attack groups are still there.
  return {
    isAlert: state === 'alert',
    isIncomingKnown,
    state: describeState(state),
    nextScanAt: enabled && bot.state === 'running' ? nextCheckAt : null,
    lastScan: describeRelativeAge(lastScanAt, nowMs),
    villagesMonitored: count(enabled, villages.length),
    incomingAttacks: countAttacks(incomingCount),
    villagesUnderAttack: countAttacks(attackGroups.villages.length),
    incomingCount: enabled ? incomingCount : 0,
    result: enabled ? describeScan(describeLastScanResult(attackDetection), incomingCount) : OFF,
    schedule: joinFacts(translate('attackProtection.settings.scheduleAutomatic'), mode),
  };
}

export function projectDodgeCard(status: DefenceStatus, upcomingRows: readonly ListRow[]) {
  const { autoDodge } = status;
  const { enabled, mode, nearestJob, activeAttackCount, scheduledCount, latestTerminalStatus: latest } = autoDodge;
  // A missing flag counts as a real run.
  const wasDryRun = autoDodge.latestWasDryRun === true;
  const state = getDodgeState(status);
  // An active guard with at least one upcoming row is shown as 'scheduled'. The next time comes
  // from the nearest job, or else from the first row, which is the earliest because the rows
  // arrive sorted.
  return {
    state: describeState(state === 'active' && upcomingRows.length > 0 ? 'scheduled' : state),
    nextDodgeAt: willDodge(status) ? (nearestJob?.dispatchAt ?? upcomingRows[0]?.at ?? null) : null,
    mode: { text: mode, tone: enabled ? 'default' : 'muted' } satisfies Value,
    activeAttacks: count(enabled, activeAttackCount),
    scheduledTasks: count(enabled, scheduledCount),
    lastResult: latest ? tellDodge(describeJobStatus(SHOWN_AS[latest] ?? latest), wasDryRun) : NOTHING,
  };
}

export function projectIncomingRows({ attackDetection, attackGroups, autoDodge, villages }: DefenceStatus): ListRow[] {
  const origin = (from: GroupedAttack['sourceVillageCoords']) =>
    translate('attackProtection.list.origin', { value: formatCoordinatePair(from) });
  const rows = (attackDetection.enabled ? attackGroups.villages : []).flatMap((group) => {
    const village = describeVillage(group, villages);
    // Worked out once per village; an attack that already has a dodge job drops the warning again.
    const warning = lacksDodgeTarget(autoDodge, group.villageId) ? translate('attackProtection.list.noTarget') : null;
    const read = group.attacks.map((attack, position) => ({
      ...village,
      key: keyOf(group, attack, position),
      at: attack.arrivalAt,
      detail: translate('attackProtection.list.attack'),
      note: origin(attack.sourceVillageCoords),
      warning: attack.dodgeJob ? null : warning,
    }));
    // Attacks the village reports beyond those read in detail share a single row without a time.
    // With 5 reported and 3 read it stands for 2; with no reported number the result is zero or
    // negative and no row is added.
    const count = (group.reportedIncomingCount ?? 0) - read.length;
    const detail = translate('attackProtection.list.pending', { count });
    return count > 0
      ? [...read, { ...village, key: `${group.villageId}:pending`, at: null, detail, note: origin(null), warning }]
      : read;
  });
  return byTime(rows);
}

/** The jobs are kept while the bot stands still; nobody counts down to them. */
function willDodge(status: DefenceStatus): boolean {
  return ['active', 'scheduled'].includes(getDodgeState(status));
}

export function projectUpcomingDodgeRows(defence: DefenceStatus): ListRow[] {
  const { autoDodge, attackGroups, villages } = defence;
  const { enabled, nearestJob: nearest } = autoDodge;
  if (!enabled) return [];
  const jobs = attackGroups.villages
    .flatMap((group) =>
      group.attacks.flatMap((attack, position) => {
        // An attack without a job ends up with a null `dispatchAt` and is skipped.
        const { status = '', dispatchAt = null } = attack.dodgeJob ?? {};
        const key = keyOf(group, attack, position);
        return dispatchAt === null
          ? []
          : { key, attackKey: attack.attackKey, status, dispatchAt, ...describeVillage(group, villages) };
      }),
    )
    .filter(({ status }) => UPCOMING.includes(status));
  // An incomplete scan leaves no attack to hang a job on.
  const isListed = jobs.some((job) => job.attackKey === nearest?.attackKey || job.dispatchAt === nearest?.dispatchAt);
  // 'waiting' is not among the upcoming statuses, so the nearest job would be lost without this
  // translation.
  const status = nearest?.status === 'waiting' ? 'scheduled' : nearest?.status;
  // Added only if no listed job has its attack key or its dispatch time, so that the same dodge
  // doesn't appear twice.
  if (nearest && status && !isListed && UPCOMING.includes(status)) {
    // The nearest job is given no coordinates here, so its row shows the placeholder for them.
    const village = { villageId: nearest.villageDid, villageName: nearest.villageName, villageCoords: null };
    // The dispatch time stands in for a missing attack key, and the 'nearest:' prefix keeps the
    // row's key apart from those made by `keyOf`.
    const attackKey = nearest.attackKey ?? String(nearest.dispatchAt);
    jobs.push({ ...nearest, status, attackKey, key: `nearest:${attackKey}`, ...describeVillage(village, villages) });
  }
  // While the bot won't dodge, the countdown is null but the planned clock time stays in `detail`,
  // cut from the local time as in 14:05:09. All rows then tie in the sort and keep the order in
  // which they were gathered.
  return byTime(
    jobs.map(({ key, villageName, coords, capital, dispatchAt: at, status }) => ({
      key,
      villageName,
      coords,
      capital,
      at: willDodge(defence) ? at : null,
      detail: translate('attackProtection.list.at', { time: new Date(at).toTimeString().slice(0, 8) }),
      note: tellDodge(describeJobStatus(status), isDryMode(autoDodge)),
      warning: null,
    })),
  );
}

export function formatCoordinatePair(coords: { x: number | null; y: number | null } | null): string {
  // Both halves must be finite numbers: x 12 and y -7 give [12 | -7], and 0 is valid, but a pair
  // with one null half counts as nothing.
  return Number.isFinite(coords?.x) && Number.isFinite(coords?.y) ? `[${coords?.x} | ${coords?.y}]` : NOTHING;
}

/** A scan that went wrong says so, whatever attacks are known. */
function describeScan(result: ReturnType<typeof describeLastScanResult>, count: number): Value {
  // The order of the checks is the rule: the attack count is looked at only after a successful
  // scan.
  if (result === 'never') return { text: translate('attackProtection.detection.neverScanned'), tone: 'muted' };
  if (result !== 'success') return { text: translate(`attackProtection.detection.result.${result}`), tone: 'warning' };
  if (count > 0) return { text: translate('attackProtection.card.resultAttacks', { count }), tone: 'danger' };
  return { text: translate('attackProtection.card.resultClear'), tone: 'muted' };
}

function describeVillage(
  {
    villageId,
    villageName,
    villageCoords,
  }: Pick<VillageAttackGroup, 'villageName' | 'villageCoords'> & { villageId: string | null },
  villages: DefenceStatus['villages'],
) {
  // A missing name falls back to the id. A village that isn't in the list is simply not marked as
  // the capital.
  return {
    villageName: villageName || villageId || NOTHING,
    coords: formatCoordinatePair(villageCoords),
    capital: villages.some(({ id, isCapital }) => isCapital && id === villageId),
  };
}

function describeJobStatus(status: string): string {
  // A status without a text of its own gets the text for no job, so a raw code never reaches the
  // page.
  return findText(`attackProtection.dodgeJob.${status}`) ?? translate('attackProtection.dodgeJob.none');
}

function describeState(state: keyof typeof GUARD_STATES): Value {
  return { text: translate(GUARD_STATES[state].key), tone: GUARD_STATES[state].tone };
}

/**
 * When off, the amount and the tone are both ignored.
 */
function count(isOn: boolean, amount: number, tone: Tone = 'default'): Value {
  return isOn ? { text: String(amount), tone } : OFF;
}

/**
 * Position is the last resort: such a key, '12:0' for the first attack on village 12, passes to
 * another attack when the order changes.
 */
function keyOf({ villageId }: VillageAttackGroup, { attackKey, movementId }: GroupedAttack, position: number): string {
  return `${villageId}:${attackKey || movementId || position}`;
}

/**
 * Sorts the given array in place. Null counts as the largest finite number; with Infinity two such
 * rows would subtract to NaN instead of 0.
 */
function byTime(rows: ListRow[]): ListRow[] {
  return rows.sort((a, b) => (a.at ?? Number.MAX_VALUE) - (b.at ?? Number.MAX_VALUE));
}
