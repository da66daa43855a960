/*
 * Turns the live status into the readings of the header: session, resources of one village, and
 * account. Each reading goes through a helper that fits its source, and these end in the same
 * shape of value, staleness and tooltip lines. Missing data becomes a null value with a reason
 * instead of a zero or a guess. Labels stay translation keys, while amounts, durations and times
 * are already formatted.
 */
import type { LiveStatus } from '../../../src/control/status/liveStatus.ts';
import type { AccountOverviewSnapshot } from '../../../src/modules/villageStatistics/accountOverview.ts';
import type { ResourceKey } from '../../../src/utils/resources.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import type { Line } from '../../i18n/translate.ts';
import { formatDateTime, formatDurationMs, formatLiveAmount, isNumber } from '../../parts/format.ts';
import { getLiveVillageSnapshot } from '../../parts/liveVillage.ts';

/** One reading of the header: what it shows, null where nothing is known, and what its tooltip says. */
type LiveStat = { value: string | Line | null; isStale: boolean; about: Line[] };

/**
 * A record over the full key union, so the compiler asks for a reading for each new key.
 */
export type LiveStats = Readonly<Record<LiveStatKey, LiveStat>>;

export type LiveStatKey = SessionKey | ResourceKey | AccountKey;
type SessionKey = 'session' | 'onlineToday' | 'timeLeft';
type AccountKey = 'gold' | 'silver' | 'goldClub' | 'plus' | 'tribe';

/**
 * Any of the three may be null; the readings that depend on it are then unknown.
 */
export type LiveStatsInput = {
  liveStatus: LiveStatus | null;
  villageId: string | null;
  /** Its statistics open only with Plus. */
  overview: AccountOverviewSnapshot | null;
};

/**
 * Ids that are not listed are shown as a number by `tribeStat`, for example `#5`.
 */
const TRIBE_KEYS: Readonly<Record<number, TextKey>> = {
  1: 'shell.tribe.1',
  2: 'shell.tribe.2',
  3: 'shell.tribe.3',
  6: 'shell.tribe.6',
  7: 'shell.tribe.7',
};

/** The session and the account as a whole, the resources of the selected village. */
export function getLiveStatusHeaderDescriptors({ liveStatus, villageId, overview }: LiveStatsInput): LiveStats {
  const resource = (key: ResourceKey) => resourceStat(liveStatus, villageId, key);
  // `goldClub` takes nothing from the input and is reported as unproven in every case.
  return {
    ...sessionStats(liveStatus?.session),
    wood: resource('wood'),
    clay: resource('clay'),
    iron: resource('iron'),
    crop: resource('crop'),
    gold: amountStat(liveStatus?.account.gold),
    silver: amountStat(liveStatus?.account.silver),
    goldClub: unknown('shell.account.goldClubUnproven'),
    plus: plusStat(liveStatus, overview),
    tribe: tribeStat(liveStatus?.account.tribe),
  };
}

/**
 * Without a session the three readings are unknown with no further reason. With one, a missing
 * time left also says whether breaks are off or the time is just not known.
 */
function sessionStats(session: LiveStatus['session'] | undefined): Record<SessionKey, LiveStat> {
  if (!session) return { session: unknown(), onlineToday: unknown(), timeLeft: unknown() };
  const { state, onlineTodayMs, longBreakEnabled, timeLeft } = session;
  const noTimeLeft = longBreakEnabled ? 'shell.session.timeLeftUnknown' : 'shell.session.breaksDisabled';
  // The same number can mean two things: what remains of a running break, or the time until the
  // next one. The tooltip tells which.
  const leftUntil =
    timeLeft?.kind === 'break-remaining' ? 'shell.session.breakRemainingHelp' : 'shell.session.untilBreakHelp';
  // The online time is compared with null, so 0 ms is shown as a duration and not as unknown.
  return {
    session: known({ key: `shell.session.${state}` }, { key: 'shell.session.help' }),
    onlineToday:
      onlineTodayMs === null
        ? unknown()
        : known(formatDurationMs(onlineTodayMs), { key: 'shell.session.onlineTodayHelp' }),
    timeLeft: timeLeft ? known(formatDurationMs(timeLeft.ms), { key: leftUntil }) : unknown(noTimeLeft),
  };
}

function resourceStat(liveStatus: LiveStatus | null, villageId: string | null, key: ResourceKey): LiveStat {
  const village = getLiveVillageSnapshot(liveStatus, villageId);
  const amount = village?.resources[key];
  // Without a village or a number for this resource there is no reading, and the capacity and
  // production are dropped with it.
  if (!village || !isNumber(amount)) return unknown();
  const isCrop = key === 'crop';
  // Crop is measured against the granary, the other three resources against the warehouse.
  const capacity = isCrop ? village.capacity.granary : village.capacity.warehouse;
  const capacityKey = isCrop ? 'shell.resources.granaryCapacity' : 'shell.resources.warehouseCapacity';
  // A capacity or production that is not a number simply adds no line.
  const about = [
    ...amountLine(capacityKey, capacity),
    ...amountLine('shell.resources.production', village.production[key]),
  ];
  // The whole village serves as the source here, so its resources share one time and one
  // staleness.
  return observed(formatLiveAmount(amount), village, about);
}

/**
 * Gold and silver have the same shape, so the type of `gold` serves for both.
 */
function amountStat(entry: LiveStatus['account']['gold'] | undefined): LiveStat {
  return isNumber(entry?.value) ? observed(formatLiveAmount(entry.value), entry) : unknown();
}

/** That it is not seen never says that there is none. */
function plusStat(liveStatus: LiveStatus | null, overview: AccountOverviewSnapshot | null): LiveStat {
  const seen = liveStatus?.account.plusActive;
  const evidence: Line = { key: 'shell.account.plusEvidence' };
  const active: Line = { key: 'shell.account.plusActive' };
  // Both false and null fall through here, since neither is taken as proof that Plus is missing.
  if (seen?.value) return { value: active, isStale: seen.stale, about: [...observedLine(seen.observedAt), evidence] };
  // The second proof: statistics that are available. It needs a live status as well, so without
  // one the header shows no Plus even when the overview could prove it. The time shown is then
  // that of the overview.
  if (liveStatus && overview?.capabilities.villageStatistics.state === 'available') {
    return { value: active, isStale: false, about: [...observedLine(overview.observedAt), evidence] };
  }
  return unknown('shell.account.plusUnproven');
}

/**
 * No entry and an entry without a value are both unknown. The name in the entry is not used; the
 * id alone picks the text.
 */
function tribeStat(entry: LiveStatus['account']['tribe'] | undefined): LiveStat {
  if (!entry?.value) return unknown();
  const { id } = entry.value;
  const key = TRIBE_KEYS[id];
  return { value: key ? { key } : `#${id}`, isStale: entry.stale, about: observedLine(entry.observedAt) };
}

/**
 * For values read from the game at some time. The tooltip keeps a fixed order: the details given,
 * then the time, then the note on staleness.
 */
function observed(
  value: string,
  { observedAt, stale }: { observedAt: string | null; stale: boolean },
  about: Line[] = [],
): LiveStat {
  const staleNote: Line[] = stale ? [{ key: 'shell.stat.staleNote' }] : [];
  return { value, isStale: stale, about: [...about, ...observedLine(observedAt), ...staleNote] };
}

/**
 * For values that carry no time of observation and so are never stale.
 */
function known(value: string | Line, ...about: Line[]): LiveStat {
  return { value, isStale: false, about };
}

/**
 * The general line comes first and the reason, if there is one, second.
 */
function unknown(reason?: TextKey): LiveStat {
  const about: Line[] = [{ key: 'shell.stat.unavailable' }];
  return { value: null, isStale: false, about: reason ? [...about, { key: reason }] : about };
}

/**
 * An empty list when there is no time, so callers can spread it without a check.
 */
function observedLine(observedAt: string | null): Line[] {
  return observedAt ? [{ key: 'shell.stat.observedAt', values: { time: formatDateTime(new Date(observedAt)) } }] : [];
}

/**
 * Gives one line or none, in the same way; null and undefined add nothing.
 */
function amountLine(key: TextKey, amount: number | null | undefined): Line[] {
  return isNumber(amount) ? [{ key, values: { value: formatLiveAmount(amount) } }] : [];
}
