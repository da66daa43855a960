/*
 * Turns the raw construction list of a page into a snapshot with entries, warnings and a
 * completeness flag. The reading happens in the page; building the snapshot is a separate step
 * without page access, so data gathered in another way can go through it too. Items are parsed one
 * by one, and their problems are pooled into the warnings. A list that cannot be judged at all
 * gives an unknown count instead of zero.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { GameBuildQueueEntry, GameBuildQueueSnapshot, GameBuildQueueWarning } from '../village/gameBuildQueue.ts';
import {
  computeTravianBuildQueueDomResult,
  DRAWN_VIEWS,
  type GameBuildQueueDomResult,
  type GameBuildQueueRawItem,
  TRAVIAN_BUILD_QUEUE_SELECTOR,
} from './gameQueue.page.ts';
import { collapsedText, wholeNumberOf } from './pageText.ts';

/** Without its id, name or level an entry spoils the queue (`issues`); without its timer it does not. */
type ParsedEntry = {
  record: GameBuildQueueEntry;
  issues: GameBuildQueueWarning[];
  unknownIssues: GameBuildQueueWarning[];
};

const CANCEL_CALL = 'showCancelBuildingDialog(';

/** Reads the queue of whatever page is loaded; never fails. */
export function getTravianBuildQueue(page: GamePage): Promise<GameBuildQueueSnapshot> {
  // The catch stands after the snapshot step, so an exception while parsing also ends as a failed
  // read.
  return page
    .$$eval(TRAVIAN_BUILD_QUEUE_SELECTOR, computeTravianBuildQueueDomResult, DRAWN_VIEWS)
    .then(buildTravianBuildQueueSnapshot)
    .catch(() => unreadQueue('travian-build-queue-read-failed'));
}

export function buildTravianBuildQueueSnapshot(dom: GameBuildQueueDomResult): GameBuildQueueSnapshot {
  // A drawn view without a container passes both checks. It has no items, so the result is a
  // complete queue with a count of 0.
  if (!dom.containerPresent && !dom.pageReady) return unreadQueue('travian-build-queue-page-not-ready');
  if (dom.containerPresent && !dom.ulPresent) return unreadQueue('travian-build-queue-structure-malformed');
  const parsed = dom.items.map(parseTravianBuildQueueEntry);
  // Entries with issues stay in the list and in the count; only `complete` turns false. The set
  // keeps a warning shared by several entries from being repeated.
  return {
    entries: parsed.map(({ record }) => record),
    activeCount: parsed.length,
    complete: parsed.every(({ issues }) => issues.length === 0),
    warnings: [...new Set(parsed.flatMap(({ issues, unknownIssues }) => [...issues, ...unknownIssues]))],
  };
}

/** The level in a text such as "Level 5", in any language; null for none, 0, or a text with two numbers. */
export function parseTravianBuildQueueLevel(lvlText: string | null): number | null {
  return onlyAmountIn(lvlText) || null;
}

function parseTravianBuildQueueEntry(item: GameBuildQueueRawItem): ParsedEntry {
  const eventId = parseTravianBuildQueueEventId(item.onclickAttr);
  const buildingName = collapsedText(item.nameText);
  const targetLevel = parseTravianBuildQueueLevel(item.lvlText);
  const timer = parseTravianBuildQueueTimer(item);
  const issues: GameBuildQueueWarning[] = [];
  if (eventId === null) issues.push('travian-build-queue-event-id-invalid');
  if (buildingName === null) issues.push('travian-build-queue-name-invalid');
  if (targetLevel === null) issues.push('travian-build-queue-level-invalid');
  // Fields that could not be read are null here, so a consumer must check `complete` before
  // relying on id, name or level.
  const record = {
    position: item.position,
    eventId,
    queueEntryId: eventId === null ? null : String(eventId),
    buildingName,
    targetLevel,
    remainingSeconds: typeof timer === 'number' ? timer : null,
    timerCounting: item.timerCounting === 'down',
    displayTime: collapsedText(item.timerText),
  };
  return { record, issues, unknownIssues: typeof timer === 'number' ? [] : [timer] };
}

/**
 * Accepts only a handler that starts with the cancel call and contains it once.
 * `showCancelBuildingDialog(123, ...)` splits into an empty start and "123, ...", which gives 123.
 * A missing attribute leaves `before` undefined and gives null.
 */
function parseTravianBuildQueueEventId(onclick: string | null): number | null {
  const [before, call = '', ...further] = onclick?.split(CANCEL_CALL) ?? [];
  if (before?.trim() !== '' || further.length > 0) return null;
  // The comma is required, so the digits must be the whole first argument. An id of 0 becomes
  // null.
  return wholeNumberOf(/^\s*(\d+)\s*,/.exec(call)?.[1]) || null;
}

/** The seconds left, or why they are unknown. */
function parseTravianBuildQueueTimer(item: GameBuildQueueRawItem): number | GameBuildQueueWarning {
  // Absent attributes are dropped before parsing. An undefined first value therefore means that
  // there was no attribute at all, and null means one that is not a whole number.
  const given = [item.timerDataValueAttr, item.timerValueAttr].filter((text) => text !== null).map(wholeNumberOf);
  const [seconds] = given;
  if (seconds === undefined) return 'travian-build-queue-timer-missing';
  if (seconds === null || given.includes(null)) return 'travian-build-queue-timer-invalid';
  // "90" in both attributes, or in just one, gives 90; "90" and "80" give a mismatch. 0 is a valid
  // result, which is why callers test the type and not the truth of the value.
  return given.every((other) => other === seconds) ? seconds : 'travian-build-queue-timer-mismatch';
}

/**
 * The null count means unknown and must not be read as an empty queue.
 */
function unreadQueue(warning: GameBuildQueueWarning): GameBuildQueueSnapshot {
  return { entries: [], activeCount: null, complete: false, warnings: [warning] };
}
