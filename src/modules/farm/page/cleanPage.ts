/*
 * Clears ticks from the farm lists before a cycle and takes the cycle's own ticks off again before
 * the page is released. The sweep walks the lists in page order and sorts their keys into two
 * sets, clean and blocked, which the returned gate consults when asked about a start. The release
 * tries the given lists one by one and remembers the keys it could not verify in a set that lives
 * as long as the created object, so that a later sweep can report them. A key leaves that set once
 * either method has proven its list clean.
 */
import { createLogger } from '../../../logging/logger.ts';
import type { ElementHandle, GamePage } from '../../../utils/gamePage.ts';
import type { FarmListKey } from '../farmListIdentity.ts';
import type {
  FarmInterruption,
  FarmStartGate,
  FarmSweep,
  ReleaseResult,
  ShouldInterrupt,
  TickedFarmList,
} from '../farmListPage.ts';
import { readFarmList, resolveFarmListWrapperByKey } from './farmLists.ts';
import { CLEAN_PAGE_FAILURE, type CleanResult, clearFarmListTicks } from './listTicks.ts';
import { FARM_LIST_WRAPPER_SELECTOR } from './selectors.ts';

/** Why a cycle gives the page back. */
export type ReleaseReason = FarmInterruption | 'cycle-end' | 'error';

/**
 * Keeps the one rule of the farm-list page: a list is started only when this cycle has proven it free of ticks it did not
 * set, and the page is given back only without the cycle's own. None of this throws.
 */
export type CleanPage = {
  /** Clears every list before a cycle and tells which may be started. */
  sweepFarmListsClean(page: GamePage, options?: { shouldInterrupt?: ShouldInterrupt }): Promise<FarmSweep>;
  /** Removes a cycle's ticks from the lists it did not send; nothing interrupts this. */
  untickListsBeforeRelease(
    page: GamePage,
    entries: Iterable<TickedFarmList>,
    options?: { reason?: ReleaseReason },
  ): Promise<ReleaseResult>;
  /** The lists that were given back with ticks nobody could disprove; the next sweep clears them first. */
  getListKeysLeftUncleanAtRelease(): FarmListKey[];
};

const log = createLogger('FARM', '🌾');

export function createCleanPage(): CleanPage {
  const leftUnclean = new Set<FarmListKey>();

  return {
    getListKeysLeftUncleanAtRelease: () => [...leftUnclean],

    async sweepFarmListsClean(page, { shouldInterrupt = () => null } = {}) {
      const cleanKeys = new Set<FarmListKey>();
      const blockedKeys = new Set<FarmListKey>();
      // Made before the loop and tied to the live sets, so an early return still hands out a gate
      // that knows the lists proven so far; a list not yet reached stays forbidden.
      const gate = createStartGate(cleanKeys, blockedKeys);
      const wrappers = await page.$$(FARM_LIST_WRAPPER_SELECTOR).catch(() => null);
      if (!wrappers) {
        log.warn('Clean page | Farm Lists could not be read; no list is started this cycle.');
        return { interrupted: null, gate, listCount: 0 };
      }
      const listCount = wrappers.length;
      if (leftUnclean.size > 0) {
        log.info(
          `Clean page | Re-checking ${leftUnclean.size} list(s) left unverified when the page was last released: ` +
            `${[...leftUnclean].join(', ')}.`,
        );
      }

      let strayTicks = 0;
      for (const [position, wrapper] of wrappers.entries()) {
        const interrupted = shouldInterrupt();
        if (interrupted) return { interrupted, gate, listCount };
        const list = await readFarmList(wrapper);
        const key = list?.key || null;
        const identity = key ?? `#${position + 1}`;
        const listLabel = list?.name ? `Farm List "${list.name}" (${identity})` : `Farm List ${identity}`;
        if (!key) {
          log.warn(`Clean page | ${listLabel}: identity unreadable; Start is not pressed on it this cycle.`);
          continue;
        }

        const result = await clearFarmListTicks(page, wrapper, { listLabel, shouldInterrupt, seen: list });
        if (result.clean) {
          cleanKeys.add(key);
          leftUnclean.delete(key);
          // Counts only the ticks of lists that ended clean; what was cleared from a list that
          // then failed is not in the total.
          strayTicks += result.cleared;
          if (result.empty) log.info(`Clean page | ${listLabel}: empty list (0 targets); nothing to tick or start.`);
          if (result.cleared) log.info(`Clean page | ${listLabel}: cleared ${result.cleared} stray tick(s).`);
          continue;
        }
        // An interruption may be what kept the list from being cleared, since the same check was
        // handed to the clearing. It is asked again first, so that the sweep ends there without
        // blocking the list.
        const interruptedNow = shouldInterrupt();
        if (interruptedNow) return { interrupted: interruptedNow, gate, listCount };
        blockedKeys.add(key);
        log.warn(
          `Clean page | ${listLabel}: ticks could not be read or cleared (${result.reason}); ` +
            'Start is not pressed on this list this cycle.',
        );
      }
      log.info(
        `Clean page | Lists checked: ${listCount} | Clean: ${cleanKeys.size} | Blocked: ${blockedKeys.size} | ` +
          `Stray ticks cleared: ${strayTicks}`,
      );
      return { interrupted: null, gate, listCount };
    },

    async untickListsBeforeRelease(page, entries, { reason = 'yield' } = {}) {
      const uncleanKeys: string[] = [];
      let unticked = 0;
      for (const entry of entries) {
        const { key = null, label = key ? `Farm List ${key}` : 'Farm List' } = entry;
        const result = await untick(page, entry, label);
        if (result.clean) {
          if (key) leftUnclean.delete(key);
          // Counts lists, not ticks: five ticks taken from one list add 1.
          if (result.cleared > 0) unticked += 1;
          continue;
        }
        // A list without a key is reported by its label but cannot be remembered, as there is no
        // key for the next sweep to match.
        uncleanKeys.push(key ?? label);
        if (key) leftUnclean.add(key);
        log.warn(
          `Clean page | ${label}: this cycle's ticks could not be verified as removed before releasing the page ` +
            `(${result.reason}); the next cycle clears it before any Start.`,
        );
      }
      if (unticked > 0) {
        log.info(`Clean page | Unticked ${unticked} unsent list(s) before releasing the page (${reason}).`);
      }
      return { clean: uncleanKeys.length === 0, uncleanKeys };
    },
  };
}

/** A list that the page drew anew in the middle of it is looked up and cleared once more. */
async function untick(page: GamePage, entry: TickedFarmList, listLabel: string): Promise<CleanResult> {
  const result = await untickOnce(page, entry, listLabel);
  // Needs a key, because an entry with only a container offers no way to look up a fresh element.
  // What the first try had cleared is not carried over into the second result.
  const wasRedrawn = entry.key && result.reason === CLEAN_PAGE_FAILURE.UNREADABLE;
  return wasRedrawn ? untickOnce(page, entry, listLabel) : result;
}

async function untickOnce(page: GamePage, { key, container }: TickedFarmList, listLabel: string): Promise<CleanResult> {
  // The key wins over the stored container, and a key that finds nothing does not fall back to it.
  const list: ElementHandle | null = key ? await resolveFarmListWrapperByKey(page, key) : (container ?? null);
  if (!list) return { clean: false, reason: CLEAN_PAGE_FAILURE.LIST_NOT_FOUND, cleared: 0 };
  return clearFarmListTicks(page, list, { listLabel });
}

function createStartGate(cleanKeys: ReadonlySet<FarmListKey>, blockedKeys: ReadonlySet<FarmListKey>): FarmStartGate {
  return Object.freeze({
    cleanKeys,
    blockedKeys,
    // A list must be proven clean, so one that was not swept is refused. Blocked outweighs clean:
    // if two lists shared a key and only one came clean, neither could be started.
    isStartAllowed: (key: FarmListKey | null) => key !== null && cleanKeys.has(key) && !blockedKeys.has(key),
  });
}
