/*
 * Builds the HTML messages that tell the owner of incoming attacks and of a dodge that failed or
 * stayed uncertain. Both builders lay out a list of lines in which null stands for a line without
 * facts, and join what is left. Times are counted against the now that the caller passes in, so
 * the text depends on the moment of building. Texts from the game pass through the escaping on
 * their way into a line.
 */
import { estimateArrivalAt, type IncomingAttack } from '../../game/attackRecord.ts';
import { formatClockTime } from '../../utils/isoTime.ts';

/**
 * Derived from the table of texts, so a new reason gets its words there and becomes part of this
 * type by itself.
 */
export type DodgeFailureReason = keyof typeof AUTO_DODGE_FAILURE_REASON_TEXT;

/** What the owner is told of a dodge that did not get the troops away, or not for certain. */
export type DodgeFailureDetails = {
  reason: DodgeFailureReason;
  villageName: string | null;
  villageId: string | null;
  attackArrivalAt: number | null;
  exactArrivalTime: string | null;
  detail: string | null;
  isDryRun?: boolean;
};

export type AlertedAttack = Pick<
  IncomingAttack,
  | 'targetVillageName'
  | 'targetVillageDid'
  | 'targetVillageCoords'
  | 'exactArrivalTime'
  | 'secondsUntilArrival'
  | 'detectedAt'
>;

/**
 * Each pair is taken apart by position: Ukrainian first, English second.
 */
const AUTO_DODGE_FAILURE_REASON_TEXT = {
  login: ['не вдалося увійти в гру', 'login failed'],
  late: ['запізнення: атака надто близько', 'too late'],
  'no-troops': ['немає військ для відправки', 'no troops'],
  dom: ['помилка сторінки або навігації', 'page/navigation failure'],
  refused: ['відмовлено (виконання не дозволено або модуль вимкнено)', 'refused (execution not allowed or module off)'],
  'no-target': [
    'для цього села не задано цілі — задайте її або відведіть війська вручну',
    'no target is set for this village; set one, or dodge by hand',
  ],
  'outcome-unknown': [
    'перезапуск після підтвердження відправки: невідомо, чи війська вийшли; ухилення не повторюється',
    'restart after the send was confirmed: unknown whether troops left; the dodge is not repeated',
  ],
  'page-covered': [
    'гра показала вікно перевірки — війська не відправлено, відведіть їх вручну',
    'the game shows a verification window; nothing was sent, dodge by hand',
  ],
  'troops-stayed': [
    'гра не прийняла відправку — війська вдома, відведіть їх вручну',
    'the game did not take the send; the troops are at home, dodge by hand',
  ],
  'departure-unproven': [
    'відправку підтверджено, але невідомо, чи війська вийшли; ухилення не повторюється',
    'the send was confirmed, but it is unknown whether troops left; the dodge is not repeated',
  ],
  'troops-left-behind': [
    'частина військ залишилася вдома, відведіть їх вручну',
    'some unit types stayed at home, dodge them by hand',
  ],
  'not-on-this-device': [
    'цей пристрій не відводить військ — відведіть їх вручну або запустіть бота на комп’ютері',
    'this device does not dodge; dodge by hand, or let the bot play on a computer',
  ],
  'unexpected-error': ['неочікувана помилка', 'unexpected error'],
} as const;

/**
 * Counted in code points and cut before the escaping, so that neither an emoji nor an entity such
 * as &amp; is split. The escaped text can therefore be longer than 200.
 */
const LONGEST_DETAIL = 200;

/** Whatever comes from the game or the settings passes this before it enters a message. */
export function escapeHtml(value: string | number | null | undefined): string {
  // The ampersand has to go first: replaced last, it would turn the &lt; made from a < into
  // &amp;lt;. Null and undefined become empty text, while 0 stays '0'. Single quotes are left
  // alone, so attributes that hold such a value need double quotes.
  return String(value ?? '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}

/** The new attacks on one village, with the time left now: the message may have waited for others. */
export function buildVillageAttackBatchMessage(
  attacks: readonly AlertedAttack[],
  { gameWorldUrl, now }: { gameWorldUrl: string | null; now: number },
): string {
  // The village is described by the first attack alone, so the caller must pass attacks on one
  // village. An empty list does not throw; it yields an unknown village and a count of 0.
  const { targetVillageName = null, targetVillageDid = null, targetVillageCoords } = attacks[0] ?? {};
  // Coordinates are compared with null further down, not tested for truth, because 0 is a valid
  // coordinate.
  const { x = null, y = null } = targetVillageCoords ?? {};
  // Without a link the escaping gives empty text, and the line is left out.
  const link = escapeHtml(buildRallyPointLink(gameWorldUrl, targetVillageDid));
  return joinLines([
    `🚨 <b>Вхідні атаки — ${nameOf(targetVillageName)}</b>`,
    '',
    villageLine(targetVillageName, targetVillageDid),
    x === null || y === null ? null : `📍 <b>Координати:</b> (${x}|${y})`,
    link ? `🔗 <b>Rally Point:</b> <a href="${link}">${link}</a>` : null,
    `⚔️ <b>Нових атак:</b> ${attacks.length}`,
    '',
    ...attacks.map((attack, index) => `${index + 1}. ${describeArrival(attack, now)}`),
  ]);
}

export function buildAutoDodgeFailureMessage(details: DodgeFailureDetails, { now }: { now: number }): string {
  const { reason, villageName, villageId, attackArrivalAt, exactArrivalTime, detail, isDryRun } = details;
  const [ukrainian, english] = AUTO_DODGE_FAILURE_REASON_TEXT[reason];
  // The game's own time goes first, and an empty one falls through to the estimate. A missing
  // estimate reads as unknown.
  const arrival = exactArrivalTime || (attackArrivalAt === null ? 'невідомо' : formatClockTime(attackArrivalAt));
  // Depends on the estimate only, so an exact time without one is shown with no countdown. The
  // difference is in milliseconds: 125000 gives 125 seconds, written as 2 хв 5 сек.
  const countdown = attackArrivalAt === null ? '' : ` (через ${formatCountdownUk((attackArrivalAt - now) / 1_000)})`;
  // For these two reasons the troops may have left after all, so the heading says unknown instead
  // of failed.
  return joinLines([
    reason === 'outcome-unknown' || reason === 'departure-unproven'
      ? '⚠️ <b>Автододж: результат невідомий</b> (AutoDodge outcome unknown)'
      : '⚠️ <b>Автододж не виконано</b> (AutoDodge failed)',
    '',
    villageLine(villageName, villageId),
    `⏰ <b>Прибуття атаки:</b> ${escapeHtml(arrival)}${countdown}`,
    `❗ <b>Причина:</b> ${escapeHtml(ukrainian)} (${escapeHtml(english)})`,
    isDryRun ? '🧪 Пробний режим: війська не відправляються (dry run: no troops are sent)' : null,
    detail ? `ℹ️ <code>${escapeHtml([...detail].slice(0, LONGEST_DETAIL).join(''))}</code>` : null,
  ]);
}

function buildRallyPointLink(gameWorldUrl: string | null, villageId: string | null): string | null {
  const id = villageId?.trim();
  // Slashes at the end of the address are dropped so that just one precedes build.php. An id of
  // nothing but spaces counts as missing and gives no link.
  return gameWorldUrl && id ? `${gameWorldUrl.replace(/\/+$/, '')}/build.php?gid=16&tt=1&newdid=${id}` : null;
}

function describeArrival(attack: AlertedAttack, now: number): string {
  const arrivalAt = estimateArrivalAt(attack);
  const countdown = arrivalAt === null ? '' : `через ${formatCountdownUk((arrivalAt - now) / 1_000)}`;
  // Empty parts are dropped before joining, so the dash appears only between an exact time and a
  // countdown; with neither, the text says that the arrival is unknown.
  return [escapeHtml(attack.exactArrivalTime), countdown].filter(Boolean).join(' — ') || 'час прибуття невідомий';
}

function villageLine(name: string | null, id: string | null): string {
  return `🏘 <b>Село:</b> ${nameOf(name)}${id?.trim() ? ` [${escapeHtml(id)}]` : ''}`;
}

function nameOf(name: string | null): string {
  // The fallback also covers an empty name, not just null.
  return escapeHtml(name) || 'Unknown';
}

function formatCountdownUk(seconds: number): string {
  // Rounded before it is split, so the seconds never read 60: 119.6 becomes 120 and gives 2 хв 0
  // сек. A time already past shows as zero.
  const whole = Math.max(0, Math.round(seconds));
  return `${Math.floor(whole / 60)} хв ${whole % 60} сек`;
}

function joinLines(lines: (string | null)[]): string {
  // Only null is dropped; an empty string stays and makes the blank line between parts of a
  // message.
  return lines.filter((line) => line !== null).join('\n');
}
