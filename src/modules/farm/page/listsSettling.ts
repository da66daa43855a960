/*
 * Waits for the farm lists of a page to settle, both while they are being drawn and after one has
 * been started. The first wait compares the number of lists between looks. The second compares the
 * start buttons with a snapshot that the caller must take before the press, and ends when they are
 * back, stop changing, cannot be read or the caller interrupts. Neither insists on success: the
 * result says how the wait ended.
 */
import { createLogger } from '../../../logging/logger.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { pollUntil } from '../../../utils/pollUntil.ts';
import { type FarmListKey, farmListKey } from '../farmListIdentity.ts';
import type { ShouldInterrupt, StartButtonStates, StartRecovery } from '../farmListPage.ts';
import { FARM_LIST_WRAPPER_SELECTOR } from './selectors.ts';
import { readListStarts } from './startButtons.ts';

/**
 * Only 'resting' keeps the wait going; each other value ends it.
 */
type StartsSeen = 'recovered' | 'resting' | 'settled' | 'unreadable' | Pick<StartRecovery, 'interrupted'>;

const START_RECOVERY_TIMEOUT_MS = 4_000;
const START_RECOVERY_SETTLE_MS = 1_500;
const START_RECOVERY_POLL_MS = [300, 500] as const;

const POLL_SPREAD_MS = 100;

const log = createLogger('FARM', '🌾');

/** Waits until two looks in a row find the same number of lists. */
export async function waitForFarmListsDomStable(
  page: GamePage,
  { timeoutMs = 4_000, pollIntervalMs = 200 }: { timeoutMs?: number; pollIntervalMs?: number } = {},
): Promise<{ stable: boolean; count: number | null }> {
  const lists = page.locator(FARM_LIST_WRAPPER_SELECTOR);
  let before: number | null = null;
  const look = async () => {
    const count = await lists.count().catch(() => null);
    // A count of 0 or a failed count never passes as stable. Counts of 3, 5 and 5 are stable at
    // the third look.
    const stable = Boolean(count) && count === before;
    before = count;
    return { stable, count };
  };
  return pollUntil(look, ({ stable }) => stable, {
    timeoutMs,
    pauseMs: [pollIntervalMs, pollIntervalMs + POLL_SPREAD_MS],
  });
}

/** Which lists' start buttons are enabled now; null when the page cannot be read. */
export async function snapshotStartButtonStates(page: GamePage): Promise<StartButtonStates | null> {
  return readListStarts(page).then(
    (starts) => new Map(starts.map(({ listId, canStart }, position) => [farmListKey({ listId, position }), canStart])),
    () => null,
  );
}

/** After a press the other lists' start buttons rest for a while: lets those that were enabled come back. */
export async function waitForStartButtonsToRecover(
  page: GamePage,
  before: StartButtonStates | null,
  {
    pressedKey = null,
    timeoutMs = START_RECOVERY_TIMEOUT_MS,
    settleMs = START_RECOVERY_SETTLE_MS,
    shouldInterrupt = () => null,
  }: {
    pressedKey?: FarmListKey | null;
    timeoutMs?: number;
    settleMs?: number;
    shouldInterrupt?: ShouldInterrupt;
  } = {},
): Promise<StartRecovery> {
  // Without a snapshot there is nothing to compare with, so this answers at once without looking
  // at the page.
  if (!before?.size) return { recovered: true, waited: false, pending: [], interrupted: null };
  const startedAt = performance.now();
  // Buttons that were disabled before the press are not waited for, nor is that of the pressed
  // list.
  const awaited = [...before.keys()].filter((key) => before.get(key) && key !== pressedKey);
  let pending: FarmListKey[] = [];
  let looks = 0;
  let signature: string | null = null;
  let changedAt: number | null = null;

  const outcome = await pollUntil(look, (seen) => seen !== 'resting', { timeoutMs, pauseMs: START_RECOVERY_POLL_MS });
  const waited = looks > 1;
  const seconds = ((performance.now() - startedAt) / 1_000).toFixed(1);
  if (outcome === 'recovered' && waited) {
    log.info(`Start buttons of the other lists are enabled again ${seconds} s after the press.`);
  } else if (outcome === 'resting' || outcome === 'settled') {
    log.warn(
      `${pending.length} Start button(s) enabled before the press are still disabled ${seconds} s after it ` +
        `(${pending.join(', ')}); continuing, they are read as they are.`,
    );
  }
  const interrupted = typeof outcome === 'object' ? outcome.interrupted : null;
  return { recovered: outcome === 'recovered', waited, pending, interrupted };

  async function look(): Promise<StartsSeen> {
    looks += 1;
    const now = await snapshotStartButtonStates(page);
    if (!now) return 'unreadable';
    // A list that has left the page gives undefined, not false, and so does not hold up the wait.
    pending = awaited.filter((key) => now.get(key) === false);
    if (pending.length === 0) return 'recovered';

    const seen = [...now].map(([key, isEnabled]) => `${key}:${Number(isEnabled)}`).join('|');
    if (signature !== null && seen !== signature) changedAt = performance.now();
    signature = seen;
    // The settle time runs only from a first change. With the last change at 1.0 s, the wait ends
    // at the first look from 2.5 s on; with no change at all it lasts until the timeout.
    if (changedAt !== null && performance.now() - changedAt >= settleMs) return 'settled';
    const interrupted = shouldInterrupt();
    return interrupted ? { interrupted } : 'resting';
  }
}
