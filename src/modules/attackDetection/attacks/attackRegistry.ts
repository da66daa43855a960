/*
 * Keeps the attacks that scans have read in one JSON file, so that they outlast a restart. An
 * operation reads the whole registry through the held file, works on a copy and writes that back,
 * so no entry is changed in place. Raw JSON passes through `readRegistryEntry` on each read, which
 * turns what it can't use into null. Asking for the active attacks also cleans: resolved ones drop
 * out, and the file is written again when anything went.
 */
import { join } from 'node:path';
import type { IncomingAttackRecord } from '../../../game/attackRecord.ts';
import { isRecord } from '../../../utils/readers.ts';
import { createHeldJsonFile } from '../../storage/heldJsonFile.ts';
import { log } from '../log.ts';
import {
  type ActiveAttack,
  activeAttackOf,
  isResolved,
  observedEntry,
  type Registry,
  type RegistryEntry,
  readRegistryEntry,
} from './registryEntry.ts';

/** The attacks that scans have read, across restarts. A full disk neither hides one nor keeps troops at home. */
export type AttackRegistry = {
  /**
   * Does not clean, so landed attacks are still in the answer. With `wasCorrupt` the registry is
   * empty.
   */
  readRegistryFile(): { registry: Registry; wasCorrupt: boolean };
  /** Without the attacks that landed five minutes ago, which leave the file too. */
  loadAndCleanRegistry(options?: { now?: number }): Registry;
  /**
   * Cleans first, so a mere question can write the file.
   */
  getActiveAttacksFromRegistry(now?: number): ActiveAttack[];
  recordAttackObservation(attack: IncomingAttackRecord, options?: { now?: number }): RegistryEntry;
  /** Answers whether the check was still pending. */
  markCancelWindowChecked(attackKey: string): boolean;
  /** Once `capped`, the check is given up and the attack kept. */
  recordCancelWindowRecheckFailure(attackKey: string): { recorded: boolean; attempts: number; capped: boolean };
  /**
   * An unknown key is ignored and nothing is written.
   */
  removeAttackFromRegistry(attackKey: string): void;
  /** For when the computer's clock was set. */
  moveTimes(byMs: number): void;
};

const REGISTRY_FILE_NAME = 'incomingAttacks.json';
const MAX_CANCEL_WINDOW_RECHECK_ATTEMPTS = 3;

export function createAttackRegistry(folder: () => string): AttackRegistry {
  const file = createHeldJsonFile(() => join(folder(), REGISTRY_FILE_NAME), log);
  const write = (registry: Registry) => file.write(registry);

  return {
    readRegistryFile,
    loadAndCleanRegistry,
    getActiveAttacksFromRegistry: (now = Date.now()) =>
      Object.values(loadAndCleanRegistry({ now })).map(activeAttackOf),
    recordAttackObservation(attack, { now = Date.now() } = {}) {
      const { registry } = readRegistryFile();
      // The stored entry goes in as well, because the first sighting and the state of the check
      // must survive a new sighting.
      const entry = observedEntry(attack, registry[attack.attackKey], now);
      write({ ...registry, [attack.attackKey]: entry });
      return entry;
    },
    markCancelWindowChecked: (attackKey) => changePending(attackKey, () => ({ cancelWindowCheck: 'done' })) !== null,
    recordCancelWindowRecheckFailure(attackKey) {
      // With 2 failures stored, the next makes 3; 3 < 3 is false, so the check becomes done and
      // later calls find nothing pending.
      const entry = changePending(attackKey, ({ cancelWindowRecheckAttempts: failed = 0 }) => ({
        cancelWindowRecheckAttempts: failed + 1,
        cancelWindowCheck: failed + 1 < MAX_CANCEL_WINDOW_RECHECK_ATTEMPTS ? 'pending' : 'done',
      }));
      const attempts = entry?.cancelWindowRecheckAttempts ?? 0;
      // Without a pending check the answer is not recorded, 0 attempts and not capped, even if the
      // stored check is done.
      return { recorded: entry !== null, attempts, capped: entry?.cancelWindowCheck === 'done' };
    },
    removeAttackFromRegistry(attackKey) {
      const { [attackKey]: removed, ...rest } = readRegistryFile().registry;
      if (removed) write(rest);
    },
    moveTimes(byMs) {
      // A null time stays null: an unknown arrival can't be shifted.
      const moved = (at: number | null) => at && at + byMs;
      const entries = Object.entries(readRegistryFile().registry).map(([attackKey, entry]) => {
        const { estimatedArrivalAt, firstSeenAt, lastSeenAt } = entry;
        const times = { estimatedArrivalAt: moved(estimatedArrivalAt), firstSeenAt: moved(firstSeenAt) };
        return [attackKey, { ...entry, ...times, lastSeenAt: moved(lastSeenAt) }] as const;
      });
      if (entries.length > 0) write(Object.fromEntries(entries));
    },
  };

  function readRegistryFile() {
    const stored = file.read();
    if (stored.state === 'missing') return { registry: registryOf([]), wasCorrupt: false, storedCount: 0 };
    if (stored.state === 'loaded' && isRecord(stored.value)) {
      const entries = Object.entries(stored.value).map(([key, raw]) => readRegistryEntry(key, raw));
      // Counted before `registryOf` drops the unusable entries, so that the cleaning can tell that
      // the file holds more than the registry.
      return { registry: registryOf(entries), wasCorrupt: false, storedCount: entries.length };
    }
    const reason = stored.state === 'unreadable' ? stored.message : 'registry root is not a plain JSON object';
    console.warn(`⚠️ Incoming-attack registry could not be read (${reason}); continuing with an empty registry.`);
    return { registry: registryOf([]), wasCorrupt: true, storedCount: 0 };
  }

  function loadAndCleanRegistry({ now = Date.now() } = {}): Registry {
    const { registry, wasCorrupt, storedCount } = readRegistryFile();
    // An arrival at 600,000 ms is kept up to 899,999 and dropped at 900,000.
    const kept = Object.values(registry).filter((entry) => !isResolved(entry, now));
    const removed = storedCount - kept.length;
    // A corrupt file counts 0 stored entries, so `removed` alone would leave its content on the
    // disk.
    if (removed > 0 || wasCorrupt) write(registryOf(kept));
    if (removed > 0) console.log(`🗂️ Incoming-attack registry cleanup: removed ${removed} resolved/expired entries.`);
    return registryOf(kept);
  }

  // Null means that the key is unknown or its check is not pending; nothing is written then.
  function changePending(key: string, change: (entry: RegistryEntry) => Partial<RegistryEntry>): RegistryEntry | null {
    const { registry } = readRegistryFile();
    const entry = registry[key];
    if (entry?.cancelWindowCheck !== 'pending') return null;
    const changed = { ...entry, ...change(entry) };
    write({ ...registry, [key]: changed });
    return changed;
  }
}

function registryOf(entries: (RegistryEntry | null)[]): Registry {
  return Object.fromEntries(entries.flatMap((entry) => (entry ? [[entry.attackKey, entry]] : [])));
}
