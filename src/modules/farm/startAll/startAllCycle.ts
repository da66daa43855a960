/*
 * Runs one farm cycle in which a single press starts every list of the account. It checks world,
 * registry and sweep, reads the lists, opens those it could not read fully, updates the target
 * index and the registry, switches off unsafe targets, reads the page again and then presses.
 * Refusals and interruptions are thrown as one error type from any depth and turned into the
 * cycle's result at the top. A dry run leaves before the first switch-off and just moves the
 * cursor.
 */
import { hostOf } from '../../../game/addresses.ts';
import { createLogger } from '../../../logging/logger.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import { toIso } from '../../../utils/isoTime.ts';
import { noteFarmListStarted } from '../farmActivity.ts';
import type { FarmCyclePlan } from '../farmCyclePlan.ts';
import {
  buildFarmYieldResult,
  type FarmCycleResult,
  type FarmObstacle,
  type SentFarmList,
} from '../farmCycleResult.ts';
import type { FarmListKey } from '../farmListIdentity.ts';
import type { FarmSweep } from '../farmListPage.ts';
import type { FarmPage } from '../farmPage.ts';
import type { FarmListsView } from '../page/farmLists.page.ts';
import {
  classifyStartAllPage,
  isListReadInFull,
  listsToExpandForReading,
  type StartAllListState,
  type StartAllPageState,
  type UnsafeRow,
} from '../page/startAllPage.ts';
import { type DeactivatedTarget, type DeactivatedTargets, findOutdatedTargets } from './deactivatedTargets.ts';
import type { FarmListTargetIndex } from './farmListTargetIndex.ts';

export type StartAllDeps = {
  farmPage: FarmPage;
  deactivatedTargets: DeactivatedTargets;
  targetIndex: Pick<FarmListTargetIndex, 'recordFarmListTargets'>;
  /** The selected game world's. */
  getWorldHost: () => string | null;
  now?: () => number;
};

/** Sends all lists of the account by the game's own button, once no unsafe target is active any more. */
export type RunStartAllCycle = (
  page: GamePage,
  plan: FarmCyclePlan,
  lists: { sweep: FarmSweep; skipListKeys: ReadonlySet<FarmListKey> },
) => Promise<FarmCycleResult>;

/**
 * Both come from the same read, and their lists are matched by position later, so they must be
 * passed on together.
 */
type SeenLists = { view: FarmListsView; state: StartAllPageState };

/**
 * The reasons a cycle can give for not sending; refuse may append a detail after a colon.
 */
const START_ALL_NOT_SENT = Object.freeze({
  PARTLY_SENT: 'partly-sent-lists',
  NOT_CLEAN: 'list-not-clean',
  WORLD_UNKNOWN: 'world-unknown',
  WORLD_MISMATCH: 'world-mismatch',
  REGISTRY_UNREADABLE: 'registry-unreadable',
  REGISTRY_WRITE_FAILED: 'registry-write-failed',
  STATE_UNREADABLE: 'page-state-unreadable',
  NO_LISTS: 'no-farm-lists',
  LIST_LIMIT: 'farm-list-limit',
  ROW_IDENTITY: 'unsafe-row-identity-unreadable',
  ROWS_INCOMPLETE: 'collapsed-list-rows-incomplete',
  LAST_RAID_UNREADABLE: 'last-raid-unreadable',
  TICKS_PRESENT: 'ticks-present',
  BUTTON_MISSING: 'start-all-button-missing',
  BUTTON_NOT_UNIQUE: 'start-all-button-not-unique',
  BUTTON_DISABLED: 'start-all-button-disabled',
  BUTTON_NOT_VISIBLE: 'start-all-button-not-visible',
  BUTTON_OUTSIDE_VIEWPORT: 'start-all-button-outside-viewport',
  DEACTIVATION_FAILED: 'deactivation-failed',
  UNSAFE_REMAIN: 'unsafe-rows-remain',
  PAGE_CHANGED: 'page-changed',
  PRESS_NOT_DISPATCHED: 'start-all-press-not-dispatched',
} as const);

/** What no later try gets over by itself. */
const OBSTACLES: Readonly<Record<string, FarmObstacle>> = {
  [START_ALL_NOT_SENT.LIST_LIMIT]: 'tooManyLists',
  [START_ALL_NOT_SENT.REGISTRY_UNREADABLE]: 'switchedOffUnreadable',
  [START_ALL_NOT_SENT.NO_LISTS]: 'noLists',
};

const log = createLogger('FARM', '🌾');

/** Ends a cycle from any depth: nothing is tried twice, and after a doubt nothing more is touched. */
class StartAllEnd extends Error {
  readonly result: FarmCycleResult;

  /**
   * The message serves only as error text; the caller gets the result object.
   */
  constructor(result: FarmCycleResult) {
    super(result.reason ?? 'interrupted');
    this.result = result;
  }
}

export function createStartAllCycle({
  farmPage,
  deactivatedTargets,
  targetIndex,
  getWorldHost,
  now = Date.now,
}: StartAllDeps): RunStartAllCycle {
  return async function runStartAllCycle(page, plan, { sweep, skipListKeys }) {
    const { config, isDryRun, farmListCount, shouldInterrupt } = plan;
    /** The lists as they were first seen: on a page that shows others now, nothing is proven any more. */
    let firstKeys: string | null = null;
    // Stays 0 until the first read, so an interruption before that would report no lists.
    let totalLists = 0;
    try {
      // The await is needed: without it a rejection of run would leave this function without
      // passing the catch.
      return await run();
    } catch (error) {
      if (error instanceof StartAllEnd) return error.result;
      // Anything but a deliberate end is a real error and goes on to the caller.
      throw error;
    }

    async function run(): Promise<FarmCycleResult> {
      // The press starts all lists at once, so a list that is to be skipped cannot be left out of
      // it.
      if (skipListKeys.size > 0) refuse(START_ALL_NOT_SENT.PARTLY_SENT);
      const host = getWorldHost();
      if (!host) refuse(START_ALL_NOT_SENT.WORLD_UNKNOWN);
      // Records are filed under the host, so a page of another world would put its targets into
      // the wrong file.
      if (hostOf(page.url()) !== host) refuse(START_ALL_NOT_SENT.WORLD_MISMATCH);
      // Loaded before any target is touched, because a target switched off later has to be
      // recorded in this registry.
      const registry = deactivatedTargets.loadDeactivatedTargets(host);
      if (!registry.ok) refuse(START_ALL_NOT_SENT.REGISTRY_UNREADABLE, registry.error);

      const first = await readLists();
      totalLists = first.state.lists.length;
      if (totalLists === 0) refuse(START_ALL_NOT_SENT.NO_LISTS);
      const isClean = first.state.lists.every(({ key }) => sweep.gate.isStartAllowed(key));
      // The sweep must have cleared exactly what is on the page: a sweep that found 2 lists where
      // 1 is shown is refused, even if that one is allowed.
      if (!isClean || sweep.gate.blockedKeys.size > 0 || sweep.listCount !== totalLists)
        refuse(START_ALL_NOT_SENT.NOT_CLEAN);
      // The button cannot start a part of the lists, so a limit below their number refuses the
      // press instead of trimming it. A limit of 0 with one list gives "farm-list-limit: 0 < 1".
      if (farmListCount < totalLists) refuse(START_ALL_NOT_SENT.LIST_LIMIT, `${farmListCount} < ${totalLists}`);

      const whole = await openUnreadLists(first);
      // Index and registry take over what was read before readiness is checked, so they are
      // brought up to date even in a cycle that then refuses.
      targetIndex.recordFarmListTargets(host, whole.view);
      forgetOutdatedTargets(host, whole.state, registry.entries);
      // Checked before any switching off, so that no target is switched off for a press that is
      // already ruled out. Unsafe targets are still allowed here.
      requireReady(whole);
      const unsafeLists = whole.state.lists.filter(({ unsafeRows }) => unsafeRows.length > 0);
      log.info(
        `Start all | Lists: ${totalLists} | Unsafe active targets: ${whole.state.unsafeCount} ` +
          `in ${unsafeLists.length} list(s)`,
      );
      if (isDryRun) return practise(unsafeLists);

      // One after the other, since all of them work on the same page.
      for (const list of unsafeLists) await switchOffUnsafeTargets(host, list);
      // The earlier read is out of date after the switching off, so the press rests on a new one,
      // and this time no unsafe target may be left.
      const last = await readLists();
      requireReady(last, { withoutUnsafe: true });
      return press(last);
    }

    async function readLists(): Promise<SeenLists> {
      const view = await farmPage.readFarmLists(page);
      if (!view) refuse(START_ALL_NOT_SENT.STATE_UNREADABLE);
      // Joined in page order, so a list that is added, removed or moved changes the text as much
      // as a renamed key.
      const keys = view.lists.map(({ key }) => key).join('|');
      // Set by the first read only; each later read is compared with it.
      firstKeys ??= keys;
      if (keys !== firstKeys) refuse(START_ALL_NOT_SENT.PAGE_CHANGED);
      // Classified anew on each read, with the settings of this cycle.
      return { view, state: classifyStartAllPage(view, config) };
    }

    async function openUnreadLists(seen: SeenLists): Promise<SeenLists> {
      const unread = listsToExpandForReading(seen.state);
      // If every list could be read as it stood, the first read is used again.
      if (unread.length === 0) return seen;
      for (const list of unread) {
        // Asked before each list, so a stop does not have to wait until all are open.
        checkpoint();
        const wrapper = await findList(list, START_ALL_NOT_SENT.STATE_UNREADABLE);
        log.info(`Start all | Expanding ${titleOf(list)} to read it (${whyUnread(list)}).`);
        await expandList(list, wrapper);
      }
      // One read after all are open, because the rows come from a view of the whole page.
      const opened = await readLists();
      // A list may still be named for expanding although it was read in full; only those that were
      // not refuse the cycle. A status of "0/3" with two rows is such a case.
      const left = listsToExpandForReading(opened.state).filter((list) => !isListReadInFull(list));
      if (left.length > 0) refuse(START_ALL_NOT_SENT.ROWS_INCOMPLETE, left.map(({ key }) => key).join(', '));
      return opened;
    }

    async function findList({ key }: StartAllListState, refusal: string): Promise<ElementHandle> {
      const wrapper = await farmPage.resolveFarmListWrapperByKey(page, key);
      // refuse never returns, so the result is always an element.
      return wrapper ?? refuse(refusal, `list ${key} not found`);
    }

    async function expandList(list: StartAllListState, wrapper: ElementHandle): Promise<void> {
      await farmPage.expandFarmListIfNeeded(page, wrapper, `Farm List ${titleOf(list)}`, { shouldInterrupt });
      // The expanding itself also gets shouldInterrupt; this turns an interruption during it into
      // the end of the cycle.
      checkpoint();
    }

    function forgetOutdatedTargets(
      host: string,
      state: StartAllPageState,
      entries: readonly DeactivatedTarget[],
    ): void {
      // In a list that was not read completely, a missing row proves nothing, so its stored
      // targets are kept. A list without an id cannot be named here and adds nothing.
      const keepFarmListIds = new Set(
        state.lists.flatMap(({ listId, identityComplete, rowsComplete }) =>
          listId && !(identityComplete && rowsComplete) ? listId : [],
        ),
      );
      const seen = { observedRows: state.observedRows, keepFarmListIds };
      // Counts with the same rule on the entries loaded at the start, and leaves the file as it
      // is.
      if (isDryRun) {
        const count = findOutdatedTargets(entries, seen).length;
        const what = `would drop ${count} target(s) from the deactivated-by-bot list (active again or gone).`;
        if (count > 0) log.info(`Start all dry-run | ${what}`, '🧪');
        return;
      }
      const result = deactivatedTargets.reconcileDeactivatedTargets(host, seen);
      const count = result.removed.length;
      // A failed pruning is only warned about: the outdated entries stay, and the cycle goes on.
      // In that case the removed array is empty, so the line below is not logged.
      if (!result.ok) log.warn(`Start all: deactivated-targets registry not pruned (${result.error}).`);
      if (count > 0) {
        log.info(`Start all: ${count} target(s) dropped from the deactivated-by-bot list (active again or gone).`);
      }
    }

    function requireReady({ view, state }: SeenLists, { withoutUnsafe = false } = {}): void {
      // Comes first, because a target whose last raid could not be read may be unsafe without
      // being counted as such.
      if (state.lastRaidUnreadCount > 0) refuse(START_ALL_NOT_SENT.LAST_RAID_UNREADABLE, state.lastRaidUnreadCount);
      if (withoutUnsafe && state.unsafeCount > 0) refuse(START_ALL_NOT_SENT.UNSAFE_REMAIN, state.unsafeCount);
      // An unsafe target without a readable id cannot be addressed, so it could not be switched
      // off.
      if (state.unidentifiedUnsafeCount > 0) refuse(START_ALL_NOT_SENT.ROW_IDENTITY);
      if (state.tickedCount > 0) refuse(START_ALL_NOT_SENT.TICKS_PRESENT, state.tickedCount);
      // Exactly one button must be there, and these checks use the view that was read with the
      // state, not a new look at the page.
      const [button, ...others] = view.startAllButtons;
      if (!button) refuse(START_ALL_NOT_SENT.BUTTON_MISSING);
      if (others.length > 0) refuse(START_ALL_NOT_SENT.BUTTON_NOT_UNIQUE);
      if (button.disabled) refuse(START_ALL_NOT_SENT.BUTTON_DISABLED);
    }

    async function switchOffUnsafeTargets(host: string, list: StartAllListState): Promise<void> {
      checkpoint();
      // Found once for the list and used for all its rows.
      const wrapper = await findList(list, START_ALL_NOT_SENT.DEACTIVATION_FAILED);
      // The flag comes from the last read of the page.
      if (list.collapsed) await expandList(list, wrapper);
      for (const row of list.unsafeRows) {
        checkpoint();
        const { slotId, listId: farmListId, targetName, coordinates, reason } = row;
        const result = await farmPage.deactivateFarmTarget(page, wrapper, { slotId, label: labelOf(list, row) });
        if (!result.success) {
          // A blocked page is the more telling reason, so it goes before the failure of the single
          // row.
          if (result.pageBlocked) refuse(result.pageBlocked);
          refuse(START_ALL_NOT_SENT.DEACTIVATION_FAILED, result.reason);
        }
        // A row that was already off was not switched off here, so it is not entered as the bot's
        // doing.
        if (!result.alreadyDisabled) {
          const deactivatedAt = toIso(now());
          const target = { slotId, farmListId, listName: list.name, targetName, coordinates, reason, deactivatedAt };
          // Recorded right after each row, so an interruption between two rows leaves the earlier
          // ones on record.
          const recorded = deactivatedTargets.recordDeactivatedTarget(host, target);
          if (!recorded.ok) refuse(START_ALL_NOT_SENT.REGISTRY_WRITE_FAILED, recorded.error);
        }
        // Looked at after the recording, so a target that was switched off is entered even if the
        // page is blocked now.
        if (result.pageBlocked) refuse(result.pageBlocked);
      }
    }

    async function press({ view, state }: SeenLists): Promise<FarmCycleResult> {
      // Done before the button is looked up, since something lying over the page could cover it.
      const block = await farmPage.clearTransientFarmBlockers(page);
      if (block.blocked) refuse(block.reason);
      const { button, reason } = await farmPage.resolveStartAllButton(page);
      if (!button) refuse(reason);
      const at = await farmPage.resolveStartAllPressPoint(page, button);
      if (!at.point) refuse(START_ALL_NOT_SENT.BUTTON_OUTSIDE_VIEWPORT, at.reason);
      // The last point at which any interruption, not only a stop, still ends the cycle without a
      // press.
      checkpoint();

      log.info('Start all: clicking "Start all farm lists".');
      // Set up before the press, so that an answer coming right after it is not missed; the
      // returned function is asked later.
      const wasTurnedAway = await farmPage.watchStartAnswer(page);
      // From here just a stop holds the press back; other interruptions wait until the cycle is
      // over.
      const evidence = await farmPage.pressStartAll(page, button, at.point, () => shouldInterrupt() !== 'stop');
      const { dispatchAttempted, dispatchConfirmed, errorPhase, preVerify } = evidence;
      if (!dispatchAttempted) {
        // A stop can be what held the press back, and then the cycle ends as interrupted rather
        // than as refused.
        checkpoint();
        // A failed hit test gives its own reason, as in "hit-test other-button-at-point";
        // otherwise the phase in which the press failed is named.
        const why = preVerify?.ok === false ? `hit-test ${preVerify.reason ?? 'failed'}` : (errorPhase ?? 'unknown');
        refuse(START_ALL_NOT_SENT.PRESS_NOT_DISPATCHED, why);
      }
      // The press did go out here, but an answer that turns it away means that no list was
      // started.
      if (await wasTurnedAway())
        refuse(START_ALL_NOT_SENT.PRESS_NOT_DISPATCHED, 'the game turned it away; the session seems lost');
      // From here on the lists count as started: a press that may have reached the game is never repeated.
      if (!dispatchConfirmed) {
        log.warn(`Start all: press not confirmed (${errorPhase ?? 'unknown'}); counted as sent, not retried.`);
      }
      // Lets the page settle before the cycle is handed back.
      await farmPage.waitForFarmListsDomStable(page);
      log.info(`Start all: started ${totalLists} Farm List(s) of all villages.`);
      return {
        action: 'farm_sent',
        count: totalLists,
        mode: 'start-all',
        sentLists: describeStartedLists(view, state),
      };
    }

    /** What a dry run does: says what would be switched off, and only goes to the button. */
    async function practise(unsafeLists: readonly StartAllListState[]): Promise<FarmCycleResult> {
      const say = (text: string) => log.info(`Start all dry-run | ${text}`, '🧪');
      for (const list of unsafeLists) {
        const labels = list.unsafeRows.map((row) => labelOf(list, row));
        say(`${titleOf(list)} would deactivate: ${labels.join('; ')}`);
      }
      const { button, reason } = await farmPage.resolveStartAllButton(page);
      // A dry run refuses for the same button faults as a real one.
      if (!button) refuse(reason);
      try {
        // The reason for a missing point is ignored: with null, the mouse is moved to the button
        // element instead.
        const { point } = await farmPage.resolveStartAllPressPoint(page, button);
        await farmPage.moveToStartAll(page, button, point);
        say('cursor moved to "Start all farm lists"; button intentionally not clicked.');
      } catch (error) {
        // The cursor is only for show, so a failed move leaves the result of the dry run
        // unchanged.
        log.warn(`Start all dry-run | unable to move the cursor to "Start all farm lists": ${safeErrorMessage(error)}`);
      }
      return { action: 'farm_dry_run', count: totalLists, mode: 'start-all' };
    }

    function checkpoint(): void {
      const interrupted = shouldInterrupt();
      if (!interrupted) return;
      const stopped = interrupted === 'stop';
      // Processed lists are always 0, because one press starts all of them and no part can be done
      // before it.
      throw new StartAllEnd(buildFarmYieldResult({ processedLists: 0, totalLists, isDryRun, stopped }));
    }
  };
}

/** Notes in the owner's journal that one press has started all lists, and answers them. */
function describeStartedLists(view: FarmListsView, { lists }: StartAllPageState): SentFarmList[] {
  // Called only after the press, since it writes to the journal while it builds the answer.
  return lists.map(({ listId, name, rowsComplete }, index) => {
    noteFarmListStarted({ listId, name });
    // State and view list the same lists in the same order, so the position finds the rows.
    const active = view.lists[index]?.rows.filter((row) => row.active).length ?? null;
    // With rows missing, the number of active ones would be too low, so it is given as unknown.
    return { name, targets: rowsComplete ? active : null };
  });
}

/**
 * Logs the reason and ends the cycle by throwing. The return type never lets the compiler treat a
 * checked value as present after the call. A detail of 0 is still shown, and a code without an
 * obstacle leaves that field undefined.
 */
function refuse(code: string, detail?: string | number): never {
  const reason = detail === undefined ? code : `${code}: ${detail}`;
  log.info(`Start all: not sent this cycle (${reason}).`);
  throw new StartAllEnd({ notSent: true, reason, obstacle: OBSTACLES[code], mode: 'start-all' });
}

/**
 * Tells for the log why a list must be opened, with missing rows first: two of three give "rows
 * 2/3", and an unknown total shows as "?".
 */
function whyUnread({ rowsComplete, lastRaidReadable, rowCount, targetTotal }: StartAllListState): string {
  if (!rowsComplete) return `rows ${rowCount}/${targetTotal ?? '?'}`;
  return lastRaidReadable ? 'unsafe target without row identity' : 'last raid not readable while collapsed';
}

function titleOf({ name, key }: StartAllListState): string {
  return `"${name ?? key}"`;
}

/**
 * Slot 2 of the list Near, without a target name, red and at x -12 and y 7, reads: "Near" slot 2
 * (-12|7) [red].
 */
function labelOf(list: StartAllListState, { targetName, slotId, coordinates, reason }: UnsafeRow): string {
  const place = coordinates ? `(${coordinates.x}|${coordinates.y})` : '(?|?)';
  return `${titleOf(list)} ${targetName ?? `slot ${slotId}`} ${place} [${reason}]`;
}
